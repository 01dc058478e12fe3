#include <gmock/gmock.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/scene/World.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/references/CameraExtensions.h"
#include "game/foundation/commands/references/LayoutElementExtensions.h"
#include "game/foundation/commands/references/MaterialExtensions.h"
#include "game/foundation/commands/references/RectTransformExtensions.h"
#include "game/foundation/commands/references/SceneObjectExtensions.h"
#include "game/foundation/commands/references/TransformExtensions.h"

namespace CommandLibrary {
namespace {

using Engine::SceneObject;
using Engine::Transform;

class SceneTween : public testing::Test {
protected:
    SceneObject& parent = SceneObject::Create("Parent");
    SceneObject& child = SceneObject::Create("Child", &parent);
    Transform& transform = child.GetTransform();

    SceneTween() {
        parent.GetTransform().SetLocalPosition({10, 0, 0});
        parent.GetTransform().SetLocalRotation(Engine::FromEuler({0, 0, 90}));
    }

    static void Run(const CommandDelegate& command, std::vector<double> frames = {1}) {
        for (double time : frames) command(time);
    }
};

void ExpectNear(Vector3 a, Vector3 b) { EXPECT_LT(glm::distance(a, b), 1e-4f) << a.x << " " << a.y << " " << a.z; }
void ExpectNear(Quaternion a, Quaternion b) { EXPECT_NEAR(std::abs(glm::dot(a, b)), 1, 1e-5); }

TEST_F(SceneTween, ObjectsMoveInWorldOrLocalSpace) {
    Run(Commands::MoveTo(child, {1, 2, 3}, 1));
    ExpectNear(transform.GetPosition(), {1, 2, 3});
    Run(Commands::MoveTo(transform, {1, 2, 3}, 1, {}, true));
    ExpectNear(transform.GetPosition(), {8, 1, 3});
    Run(Commands::Parallel(Commands::MoveBy(child, {1, 0, 0}, 1), Commands::MoveBy(&child, {0, 5, 0}, 0.5)), {0.4, 1});
    ExpectNear(transform.GetPosition(), {9, 6, 3});

    const CommandDelegate curve = Commands::MoveToSeparateEase(child, Vector3(1, 2, 0), 1, {}, Ease::InQuad());
    Run(curve, {0.5});
    ExpectNear(transform.GetPosition(), {5, 5, 3});
    Run(curve, {0.5});
    ExpectNear(transform.GetPosition(), {1, 2, 3});
}

TEST_F(SceneTween, ObjectsCanBeRotatedAndScaled) {
    Run(Commands::RotateToZ(child, 30, 1));
    ExpectNear(transform.GetRotation(), Engine::FromEuler({0, 0, 30}));
    Run(Commands::RotateBy(child, Engine::FromEuler({90, 0, 0}), 1), {0.3, 0.7});
    ExpectNear(transform.GetRotation(), Engine::FromEuler({0, 0, 30}) * Engine::FromEuler({90, 0, 0}));
    Run(Commands::ScaleTo(child, {1, 2, 1}, 1));
    Run(Commands::ScaleBy(child, 2, 1), {0.3, 0.7});
    ExpectNear(transform.GetLocalScale(), {2, 4, 2});
}

TEST_F(SceneTween, TweenThrowsIfItsObjectWasDestroyed) {
    const CommandDelegate move = Commands::MoveTo(child, {1, 2, 3}, 1);
    parent.DestroyImmediately();
    EXPECT_THROW(Run(move), Engine::MissingReferenceError);
    EXPECT_THROW(Commands::MoveTo(Handle<SceneObject>(), {1, 2, 3}, 1), std::invalid_argument);
}

TEST_F(SceneTween, AnythingWithAColorCanBeFadedAndTinted) {
    auto& image = child.AddComponent<Engine::Image>();
    auto& group = parent.AddComponent<Engine::CanvasGroup>();
    Run(Commands::TintTo(image, {1, 0, 0, 1}, 1, Ease::OutBack()), {0.8});
    EXPECT_EQ(image.GetColor(), (Color{1, 0, 0, 1}));   // the ease overshoots, but the color doesn't
    Run(Commands::AlphaTo(image, 0, 1), {0.25});
    EXPECT_EQ(image.GetColor(), (Color{1, 0, 0, 0.75f}));
    Run(Commands::AlphaTo(group, 0.5f, 1));
    EXPECT_EQ(group.alpha, 0.5f);
    Run(Commands::AlphaTo(child, 0.25f, 1));
    EXPECT_EQ(image.GetMaterial()->GetTint(), (Color{1, 1, 1, 0.25f}));
    EXPECT_EQ(image.GetAlpha(), 0.75f);
    Run(Commands::TintBy(image, {-0.5f, 0.5f, 0, 0}, 1), {0.5, 0.5});
    EXPECT_EQ(image.GetColor(), (Color{0.5f, 0.5f, 0, 0.75f}));
    EXPECT_THROW(Commands::AlphaTo(parent, 0, 1), std::invalid_argument);   // the parent has no graphic

    const Ref<ByteColor> bytes = Ref<ByteColor>::Create({0, 10, 255, 255});
    Run(Commands::TintTo(bytes, {255, 11, 0, 255}, 1), {0.5});
    EXPECT_EQ(bytes.GetValue(), (ByteColor{127, 10, 127, 255}));
    Run(Commands::AlphaTo(bytes, 0, 1), {0.5});
    EXPECT_EQ(bytes.GetValue(), (ByteColor{127, 10, 127, 127}));
}

TEST_F(SceneTween, ReferenceChangesOnlyItsOwnProperty) {
    parent.GetTransform().SetSize({300, 200});
    transform.SetAnchors({0, 0}, {1, 1});
    RectTransformExtensions::ToSizeRef(transform).SetValue({100, 50});
    EXPECT_EQ(transform.GetSize(), Vector2(100, 50));
    const std::pair<Ref<Vector2>, Vector2> corners[] = {
        {RectTransformExtensions::ToBottomLeftRef(transform), {-80, -65}},
        {RectTransformExtensions::ToTopRightRef(transform), {80, 65}},
    };
    for (const auto& [corner, place] : corners) {
        corner.SetValue({20, 10});
        EXPECT_EQ(corner.GetValue(), Vector2(20, 10));
        EXPECT_EQ(Vector2(transform.GetLocalPosition()), place);
        EXPECT_EQ(transform.GetSize(), Vector2(100, 50));
    }

    TransformExtensions::ToPositionXRef(transform).SetValue(3);
    ExpectNear(transform.GetPosition(), {3, 80, 0});
    LayoutElementExtensions::ToMinHeightRef(child.AddComponent<Engine::LayoutElement>()).SetValue(5);
    EXPECT_EQ(child.GetComponent<Engine::LayoutElement>()->minSize, Vector2(-1, 5));
}

TEST_F(SceneTween, MissingMaterialPropertyThrows) {
    const auto shine = std::make_shared<Engine::Material>(*Engine::Material::Find("Shine"));
    const int width = Engine::GetShaderPropertyId("_Width"), length = Engine::GetShaderPropertyId("_Length");
    MaterialExtensions::ToFloatPropertyRef(shine, width).SetValue(0.5f);
    EXPECT_EQ(MaterialExtensions::ToFloatPropertyRef(shine, "_Width").GetValue(), 0.5f);
    const std::pair<MaterialProperty, std::string> missing[] = {
        {"_Length", "Material doesn't have property named _Length"},
        {length, fmt::format("Material doesn't have property with ID {}", length)},
        {-1, "Material doesn't have property with ID -1"},
    };
    for (const auto& [property, error] : missing) {
        EXPECT_THAT([&] { MaterialExtensions::ToFloatPropertyRef(shine, property); },
                    testing::ThrowsMessage<std::logic_error>(error));
    }
}

TEST_F(SceneTween, CameraDrawsInItsRectangle) {
    using Extensions = CameraExtensions;
    Engine::Screen::SetSize({800, 400});
    auto& camera = Engine::SceneObject::Create("Camera").AddComponent<Engine::Camera>();
    Extensions::ToPixelRectRef(camera).SetValue({{400, 0}, {400, 400}});
    EXPECT_EQ(Extensions::ToRectRef(camera).GetValue(), Rect({0.5f, 0}, {0.5f, 1}));
    EXPECT_EQ(Extensions::ToAspectRef(camera).GetValue(), 1);
    EXPECT_EQ(camera.WorldToScreen({0, 0, 0}), Vector2(600, 200));
    ExpectNear(camera.ScreenToWorld({800, 400}), {camera.orthographicSize, camera.orthographicSize, 0});
    Extensions::ToAspectRef(camera).SetValue(2);
    ExpectNear(camera.ScreenToWorld({800, 400}), {2 * camera.orthographicSize, camera.orthographicSize, 0});
    Extensions::ToFarClipPlaneRef(camera).SetValue(5);
    EXPECT_EQ(camera.farClipPlane, 5);
}

TEST_F(SceneTween, ObjectRunsItsOwnQueues) {
    std::string story;
    const auto note = [&](const char* text) { return Commands::Do([&story, text] { story += text; }); };
    const CommandQueue queue = SceneObjectExtensions::Queue(child);
    SceneObjectExtensions::Schedule(child, note("a"), Commands::WaitForSeconds(0.2), note("b"));
    Engine::World::Get().Step(0.1);
    EXPECT_EQ(story, "a");
    queue.Enqueue(note("c"), Commands::Do([&] { SceneObjectExtensions::RemoveQueue(child, queue); }));
    Engine::World::Get().Step(0.1);
    queue.Enqueue(note("d"));
    Engine::World::Get().Step(0.1);
    EXPECT_EQ(story, "acb");
}

TEST(Effects, CameraShakeSwingsAndComesToRest) {
    auto& camera = SceneObject::Create("Camera").AddComponent<Engine::Camera>();
    camera.orthographicSize = 5;
    const CommandDelegate shake = Commands::ShakeCam(camera, 2);
    std::vector<float> sizes;
    for (double frames : {1, 2, 2, 2, 2, 3, 3, 3, 3, 3, 3}) {
        double time = frames / 60;
        shake(time);
        sizes.push_back(camera.orthographicSize);
    }
    EXPECT_THAT(sizes, testing::Pointwise(testing::FloatNear(0.01f),
                                          {2.5, 7.5, 2.8, 5.9, 4.2, 5.4, 4.75, 5.1, 4.9, 5.05, 5.0}));
}

TEST(Effects, ShakeStaysInItsRangeAndEndsWhereItBegan) {
    const Ref<Vector2> place = Ref<Vector2>::Create({3, 4});
    const CommandDelegate shake = Commands::Shake(place, {2, 1}, 0.5);
    const Ref<Quaternion> turn = Ref<Quaternion>::Create(Engine::FromEuler({0, 0, 30}));
    const CommandDelegate turnShake = Commands::Shake(turn, 10, 0.5);
    bool isDone = false, hasMoved = false;
    while (!isDone) {
        double time = 0.01, turnTime = 0.01;
        isDone = shake(time);
        EXPECT_LE(glm::length((place.GetValue() - Vector2(3, 4)) / Vector2(2, 1)), 1.0001f);
        hasMoved |= place.GetValue() != Vector2(3, 4);
        turnShake(turnTime);
        EXPECT_GE(glm::dot(turn.GetValue(), Engine::FromEuler({0, 0, 30})), std::cos(glm::radians(5.01f)));
    }
    EXPECT_TRUE(hasMoved);
    EXPECT_EQ(place.GetValue(), Vector2(3, 4));
    EXPECT_THROW(Commands::Shake(place, 1, 0), std::out_of_range);
    EXPECT_THROW(Commands::Shake(turn, 180.5f, 1), std::out_of_range);
}

TEST(Effects, WobbleFadesAndSquashKeepsTheArea) {
    const Ref<float> value = Ref<float>::Create(7);
    const auto watch = [](const CommandDelegate& command, double time, const auto& reference) {
        command(time);
        return reference.GetValue();
    };
    const CommandDelegate wobble = Commands::Wobble(value, 1, 1);
    EXPECT_NEAR(watch(wobble, 1.0 / 12, value), 7.6813f, 1e-3);
    EXPECT_EQ(watch(wobble, 1, value), 7);
    EXPECT_EQ(watch(Commands::Wobble(value, 0, 1), 0.1, value), 7);

    const Ref<Vector3> scale = Ref<Vector3>::Create({1, 1, 1});
    const CommandDelegate squash = Commands::ScaleSquashAndStretchTo(scale, {2, 2, 2}, 0.3f, 1);
    const Vector3 squashed = watch(squash, 0.3, scale);
    EXPECT_GT(std::abs(squashed.x - 2), 0.05f);
    EXPECT_NEAR(squashed.x, squashed.z, 1e-4);
    EXPECT_NEAR(squashed.x * squashed.y, 4, 1e-3);
    ExpectNear(watch(squash, 1, scale), {2, 2, 2});
}

TEST(Effects, ObjectsCanPopInAndMoveAlongCurves) {
    SceneObject& object = SceneObject::Create("Star");
    Transform& transform = object.GetTransform();
    object.SetActive(false);
    const auto run = [](const CommandDelegate& command, double time) { return command(time); };
    const CommandDelegate appear = Commands::Appear(object);
    run(appear, 0);
    EXPECT_TRUE(object.IsActive());
    ExpectNear(transform.GetLocalScale(), {0, 0, 0});
    EXPECT_TRUE(run(appear, 0.5));
    ExpectNear(transform.GetLocalScale(), {1, 1, 1});

    const CommandDelegate vanish = Commands::Vanish(object, /*seconds=*/1, /*scale=*/2, Ease::Linear());
    run(vanish, 0.5);
    ExpectNear(transform.GetLocalScale(), {1, 1, 1});
    EXPECT_TRUE(run(vanish, 0.5));
    ExpectNear(transform.GetLocalScale(), {0, 0, 0});
    EXPECT_TRUE(object.IsActive());

    const CommandDelegate travel = Commands::MoveAlongBezier(object, {0, 8, 0}, {8, 8, 0}, {8, 0, 0}, 1);
    run(travel, 0.5);
    ExpectNear(transform.GetPosition(), {4, 6, 0});
    run(travel, 0.5);
    ExpectNear(transform.GetPosition(), {8, 0, 0});

    const CommandDelegate arc = Commands::MoveByRewardArc(object, {4, 2, 5}, 1);
    run(arc, 0.5);
    ExpectNear(transform.GetPosition(), {8.5f, 1, 0});

    const CommandDelegate wobble = Commands::RotationWobble(object, 10, 3, 2);
    for (float angle : {10, -10, 10, 0}) {
        run(wobble, 0.5);
        ExpectNear(transform.GetRotation(), Engine::FromEuler({0, 0, angle}));
    }
}

}  // namespace
}  // namespace CommandLibrary
