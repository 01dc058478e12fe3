#include <gtest/gtest.h>

#include "engine/graphics/Texture.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/foundation/scene/GraphicsExtensions.h"
#include "game/foundation/scene/RectExtensions.h"
#include "game/foundation/scene/SceneObjectExtension.h"
#include "game/foundation/scene/SpriteRendererExtension.h"
#include "game/foundation/scene/TaskExtension.h"
#include "game/foundation/scene/TransformExtension.h"

namespace Corvex::Extension {
namespace {

using Engine::SceneObject;
using Engine::Transform;
using Engine::Vector2;
using Engine::Vector3;

TEST(SceneHelpers, ChildrenAreFoundDepthFirstAndCanBeReplaced) {
    SceneObject& root = SceneObject::Create("A");
    SceneObject& first = SceneObjectExtension::AddChild(root, "B");
    SceneObject& deep = SceneObjectExtension::AddChild(first, "C");
    SceneObject& shallow = SceneObjectExtension::AddChild(root, "C");
    EXPECT_EQ(SceneObjectExtension::GetChild(root, "C", true), &deep);
    EXPECT_EQ(SceneObjectExtension::GetChild(root, "C"), &shallow);
    EXPECT_EQ(SceneObjectExtension::GetParent(deep, "A"), &root);
    EXPECT_FALSE(SceneObjectExtension::GetParent(deep, "C"));
    EXPECT_EQ(TransformExtension::GetScenePath(deep.GetTransform()), "A/B/C");

    SceneObject& fresh = SceneObjectExtension::CreateOrClearChild(root, "C");
    EXPECT_EQ(SceneObjectExtension::GetChildren(root), (std::vector<Engine::Handle<SceneObject>>{first, fresh}));
    SceneObjectExtension::DestroyChildren(root);
    EXPECT_EQ(root.GetChildren().size(), 2);
    Engine::World::Get().Step(0.1);
    EXPECT_EQ(root.GetChildren().size(), 0);
}

TEST(SceneHelpers, SingleCoordinatesCanBeChanged) {
    Transform& t = SceneObject::Create("A").GetTransform();
    t.SetLocalPosition({1, 2, 3});
    TransformExtension::SetX(t, 5);
    TransformExtension::SetLocalYZ(t, Vector3(9, 8, 7));
    TransformExtension::AddLocalZ(t, Vector3(9, 9, 1));
    EXPECT_EQ(t.GetPosition(), Vector3(5, 8, 8));
    TransformExtension::SetLocalScaleY(t, 3);
    EXPECT_EQ(t.GetLocalScale(), Vector3(1, 3, 1));
}

TEST(SceneHelpers, RectanglesThatOnlyTouchDontOverlap) {
    Transform& a = SceneObject::Create("A").GetTransform();
    Transform& b = SceneObject::Create("B").GetTransform();
    a.SetSize({2, 2});
    b.SetSize({1, 1});
    b.SetLocalScale({-2, 2, 1});
    b.SetPosition({2, 0, 0});
    EXPECT_FALSE(RectTransformExtensions::Overlaps(a, b, true));
    b.SetPosition({1.9f, 0, 0});
    EXPECT_TRUE(RectTransformExtensions::Overlaps(a, b, true));
    RectTransformExtensions::SetAnchors(a, {1, 2, 3, 4});
    EXPECT_EQ(a.GetOffsetMin(), Vector2(1, 2));
    EXPECT_EQ(a.GetOffsetMax(), Vector2(-3, -4));
    EXPECT_EQ(RectExtensions::ClosestPoint({{0, 0}, {2, 1}}, {3, 0.5f}), Vector2(2, 0.5f));
}

TEST(SceneHelpers, SpriteCanFillBoundsOrBePlacedByItsPivot) {
    auto& renderer = SceneObject::Create("Picture").AddComponent<Engine::SpriteRenderer>();
    Transform& t = renderer.GetTransform();
    renderer.SetSprite(Texture2DExtensions::ToSprite(std::make_shared<Engine::Texture>(100, 50)));
    SpriteRendererExtension::SetBounds(renderer, {0, 0}, {2, 1});
    EXPECT_EQ(t.GetPosition(), Vector3(1, 0.5f, 0));
    EXPECT_EQ(t.GetLocalScale(), Vector3(2, 2, 0));
    SpriteRendererExtension::SetLocalPositionWithPivot(renderer, {0, 0, 1}, 0, 1);
    EXPECT_EQ(t.GetLocalPosition(), Vector3(1, -0.5f, 1));
    EXPECT_EQ(Texture2DExtensions::ToSprite(nullptr), nullptr);

    const Engine::Color color = ColorExtension::HexToColor(0xFF000080);
    EXPECT_EQ(color, (Engine::Color{1, 0, 0, 128 / 255.0f}));
    EXPECT_TRUE(ColorExtension::Approximately(color, {0.9999999f, 0, 0, color.a}));
    EXPECT_FALSE(ColorExtension::Approximately(color, {1, 1e-6f, 0, color.a}));
}

TEST(SceneHelpers, TaskSucceedsOnceItHasEndedWithoutAnError) {
    std::promise<int> good, bad;
    const std::shared_future<int> one = good.get_future(), other = bad.get_future();
    EXPECT_FALSE(TaskExtension::IsCompletedSuccessfully(one));
    good.set_value(1);
    bad.set_exception(std::make_exception_ptr(std::runtime_error("")));
    EXPECT_TRUE(TaskExtension::IsCompletedSuccessfully(one));
    EXPECT_FALSE(TaskExtension::IsCompletedSuccessfully(other));
}

TEST(SceneHelpers, TextToUIConvertsAllTextsExceptIgnoredOnes) {
    SceneObject& root = SceneObject::Instantiate(*Engine::Templates::Parse(R"(
        <object name="Root">
            <TextToUI replacementRoots="." replacementFont="Headline" objectNamesToIgnore="Logo"/>
            <object name="Title" active="false"><Text fontSize="12.5" alignment="Left"/></object>
            <object name="MyLogo"><Text fontSize="12.5" alignment="Left"/></object>
        </object>)"));
    EXPECT_TRUE(root.SendMessage("ConvertAll"));
    const auto title = root.Find("Title")->GetComponent<Engine::Text>();
    EXPECT_EQ(title->GetFontSize(), 12);
    EXPECT_EQ(title->GetFont(), "Headline");
    EXPECT_EQ(title->alignment, Engine::TextAlignment::Center);
    EXPECT_EQ(root.Find("MyLogo")->GetComponent<Engine::Text>()->GetFontSize(), 12.5f);
}

}  // namespace
}  // namespace Corvex::Extension
