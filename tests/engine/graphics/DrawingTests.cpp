#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/DisplayList.h"
#include "engine/graphics/DynamicAtlas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"

namespace Engine {
namespace {

class Drawing : public testing::Test {
protected:
    Drawing() {
        Screen::SetSize(Canvas::referenceSize);
        camera.SetTag("MainCamera");
        camera.AddComponent<Camera>();
    }

    static SceneObject& Show(const std::string& text) { return SceneObject::Instantiate(*Templates::Parse(text)); }
    static std::string GetOrder() {
        std::string order;
        for (const auto& item : DisplayList::Refresh().GetItems()) order += item.graphic->GetName();
        return order;
    }

    SceneObject& camera = (World::Reset(), SceneObject::Create("Camera"));
};

TEST_F(Drawing, InterfaceAndWorldAreSortedTogether) {
    SceneObject& root = Show(R"(
        <object>
            <object name="a"><SpriteRenderer sortingOrder="100"/></object>
            <object name="b"><SpriteRenderer/></object>
            <object name="Board"><SortingGroup sortingOrder="50"/>
                <object name="c"><SpriteRenderer sortingOrder="900"/></object>
                <object name="d"><SpriteRenderer/></object>
                <object name="s"><SpriteRenderer sortingOrder="10" standsOutsideGroup="true"/></object>
            </object>
            <object name="Popup"><Canvas sortingOrder="70"/>
                <object name="e"><Image/></object>
                <object name="Raised"><Canvas sortingOrder="200"/><object name="f"><Image/></object></object>
                <object name="g"><Image/></object>
            </object>
            <object name="h"><SpriteRenderer sortingLayer="Background" sortingOrder="5000"/></object>
            <object name="i"><SpriteRenderer sortingLayer="Top"/></object>
        </object>)");
    EXPECT_EQ(GetOrder(), "hbsdcefgai");
    root.Find("Popup/Raised")->GetComponent<Canvas>()->overridesSorting = true;
    EXPECT_EQ(GetOrder(), "hbsdcegafi");
    root.Find("Board")->GetComponent<SortingGroup>()->sortingLayer = GetSortingLayer("Top");
    root.Find("Popup/g")->GetTransform().SetAsFirstSibling();
    root.Find("a")->GetComponent<SpriteRenderer>()->SetEnabled(false);
    EXPECT_EQ(GetOrder(), "hbsgefidc");
}

TEST_F(Drawing, CanvasFillsTheCameraViewAtAnyAspectAndZoom) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    struct Case {
        Vector2 screen;
        float zoom;
        Vector2 expected;
    };
    for (const auto& [screen, zoom, expected] : std::vector<Case>{{{750, 1334}, 6.67f, {750, 1334}},
                                                                  {{1080, 2400}, 6.67f, {750, 1666.667f}},
                                                                  {{1536, 2048}, 3, {1000.5f, 1334}}}) {
        Screen::SetSize(screen);
        camera.GetComponent<Camera>()->orthographicSize = zoom;
        camera.GetTransform().SetPosition({3, 4, -10});
        World::Get().Step(0.1);
        const Transform& rectangle = canvas.GetTransform();
        EXPECT_LT(glm::distance(rectangle.GetSize(), expected), 0.01f);
        const Vector3 corner = rectangle.TransformPoint({rectangle.GetRect().GetMax(), 0});
        EXPECT_LT(glm::distance(Camera::GetMain()->WorldToScreen(corner), screen), 0.1f);
        EXPECT_LT(glm::distance(Vector2(Camera::GetMain()->ScreenToWorld(screen)), Vector2(corner)), 0.01f);
    }
}

// Buttons in a row alternate between two textures: one for their pictures, and one for their texts.
TEST_F(Drawing, AlternatingTexturesAreBatchedUnlessTheyOverlap) {
    const SpriteRef art = Sprite::Make(std::make_shared<Texture>(64, 64)),
                    text = Sprite::Make(std::make_shared<Texture>(64, 64));
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    const auto add = [&](float x, const SpriteRef& sprite) {
        SceneObject& object = SceneObject::Create("Picture", &canvas);
        object.GetTransform().SetSizeDelta({60, 60});
        object.GetTransform().SetAnchoredPosition({x, 0});
        object.AddComponent<Image>().SetSprite(sprite);
        return &object;
    };
    for (int i = -2; i <= 2; ++i) add(100.0f * i, art), add(100.0f * i, text);
    EXPECT_EQ(Renderer::Prepare(), 2);
    SceneObject* above = add(20, art);   // this picture overlaps a text
    EXPECT_EQ(Renderer::Prepare(), 3);
    above->GetTransform().SetAnchoredPosition({2000, 0});
    EXPECT_EQ(Renderer::Prepare(), 2);
}

// Letters can reach beyond the rectangle of their text. So text may be visible although its rectangle is off-screen.
TEST_F(Drawing, TextIsDrawnIfItsLettersReachTheScreen) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    SceneObject& object = SceneObject::Create("Text", &canvas);
    object.GetTransform().SetSizeDelta({100, 40});
    Text& text = object.AddComponent<Text>();
    text.SetText("A long way over the sea, and further, to the last of the islands");
    struct Case {
        Vector2 place;
        bool wraps, isSeen;
    };
    for (const auto& [place, wraps, isSeen] : {Case{{0, 0}, true, true},
                                               {{-700, 0}, true, false},
                                               {{-700, 0}, false, true},
                                               {{0, 900}, false, false},
                                               {{0, 900}, true, true}}) {
        object.GetTransform().SetAnchoredPosition(place);
        text.wraps = wraps;
        EXPECT_EQ(Renderer::Prepare() > 0, isSeen) << place.x << ' ' << place.y << ' ' << wraps;
    }
}

TEST_F(Drawing, TransparentTextHasNoVisibleUnderline) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    const auto empty = Screen::ReadPixels();
    Text& text = SceneObject::Create("Text", &canvas).AddComponent<Text>();
    text.SetText("<u>Harbor</u>");
    EXPECT_FALSE(Screen::ReadPixels() == empty);
    text.SetText("<alpha=#00><u>Harbor</u></alpha>");
    EXPECT_TRUE(Screen::ReadPixels() == empty);
}

TEST_F(Drawing, MaskClipsItsChildren) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    SceneObject& window = SceneObject::Create("Window", &canvas);
    window.GetTransform().SetSizeDelta({200, 200});
    window.GetTransform().SetEuler({0, 0, 45});
    window.AddComponent<Mask>();
    SceneObject& row = SceneObject::Create("Row", &window);
    row.GetTransform().SetSizeDelta({50, 50});
    row.AddComponent<Image>().SetColor({1, 0, 0, 1});
    const auto isRed = [](int x, int y) { return Screen::ReadPixels()[4 * (y * 750 + x)] == 255; };

    EXPECT_TRUE(isRed(375, 667));
    row.GetTransform().SetAnchoredPosition({110, 0});   // moves the row partly out of the mask
    EXPECT_TRUE(isRed(375 + 66, 667 - 66));
    EXPECT_FALSE(isRed(375 + 75, 667 - 75));
    row.GetTransform().SetAnchoredPosition({130, 0});
    EXPECT_EQ(Renderer::Prepare(), 0);
}

TEST_F(Drawing, ParticlesHaveTheScaleOfTheirEmitter) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    World::Get().Step(0.01);
    ParticleEmitter& emitter = SceneObject::Create("Sparks", &canvas).AddComponent<ParticleEmitter>();
    emitter.speed = {0, 0};
    emitter.size = {100, 100};
    emitter.startColor = {1, 0, 0, 1};
    emitter.Emit(1);
    const auto isRed = [](int x, int y) { return Screen::ReadPixels()[4 * (y * 750 + x)] == 255; };
    EXPECT_TRUE(isRed(375 + 48, 667));
    EXPECT_FALSE(isRed(375 + 52, 667));
}

// The map of a city, for example, is created with its particles before it gets its place on the canvas.
TEST_F(Drawing, FirstParticlesOfANewObjectHaveTheSizeOfItsCanvas) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    World::Get().Step(0.01);
    SceneObject& sparks = SceneObject::Create("Sparks");
    sparks.SetActive(false);
    ParticleEmitter& emitter = sparks.AddComponent<ParticleEmitter>();
    emitter.playsOnEnable = true;
    emitter.rate = 0;
    emitter.burst = 1;
    emitter.speed = {0, 0};
    emitter.size = {100, 100};
    emitter.startColor = emitter.endColor = {1, 0, 0, 1};
    sparks.SetActive(true);
    sparks.GetTransform().SetParent(&canvas.GetTransform(), /*keepWorldPlace=*/false);
    World::Get().Step(0.01);
    const auto isRed = [](int x, int y) { return Screen::ReadPixels()[4 * (y * 750 + x)] == 255; };
    EXPECT_TRUE(isRed(375 + 48, 667));
    EXPECT_FALSE(isRed(375 + 52, 667));
}

TEST_F(Drawing, CameraDrawsOnlyInsideItsRectAndClipPlanes) {
    SceneObject& wall = SceneObject::Create("Wall");
    wall.GetTransform().SetSize({100, 100});
    wall.AddComponent<Image>().SetColor({1, 0, 0, 1});
    const auto eye = camera.GetComponent<Camera>();
    eye->rect = {{0, 0.5f}, {0.4f, 0.5f}};
    const auto isRed = [](int x, int y) { return Screen::ReadPixels()[4 * (y * 750 + x)] == 255; };
    EXPECT_TRUE(isRed(298, 665));
    EXPECT_FALSE(isRed(302, 665));
    EXPECT_FALSE(isRed(298, 669));
    for (const auto& [near, far] : {std::pair(1.f, 9.f), std::pair(-9.f, -1.f)}) {
        eye->nearClipPlane = near;
        eye->farClipPlane = far;
        EXPECT_EQ(Renderer::Prepare(), 0);
    }
}

TEST_F(Drawing, CameraViewShowsThePictureOfAnotherCamera) {
    Show(R"(
        <object>
            <object name="Far" position="100 0"><Camera orthographicSize="1"/></object>
            <object name="Thing" position="100 0.5" size="4 1" color="#00ff00"><Image/></object>
            <object name="Canvas"><Canvas/>
                <object name="View" position="0 300" size="200 200"><CameraView camera="/Far"/></object>
            </object>
        </object>)");
    World::Get().Step(0.1);
    const auto pixels = Screen::ReadPixels();
    const auto isGreen = [&](int x, int y) { return pixels[4 * (y * 750 + x) + 1] == 255; };
    EXPECT_TRUE(isGreen(375, 667 - 300 - 50));   // the upper half
    EXPECT_FALSE(isGreen(375, 667 - 300 + 50));
}

TEST_F(Drawing, LargePngsAreScaledDownAndDamagedOnesRejected) {
    const auto path = std::filesystem::temp_directory_path() / fmt::format("drawing-{}.png", getpid());
    const auto make = [&](Vector2 size) {
        Screen::SetSize(size);
        EXPECT_TRUE(Screen::Save(path.string()));
        std::ifstream file(path, std::ios::binary);
        const std::string png(std::istreambuf_iterator<char>(file), {});
        std::filesystem::remove(path);
        return png;
    };
    const SpriteRef large = Sprite::ReadPng(make({2000, 1000}));
    EXPECT_EQ(large->size, Vector2(2000, 1000));
    EXPECT_EQ(large->area.size * large->texture->GetSize(), Vector2(500, 250)) << "large photos must be scaled down to save memory";

    std::string png = make({40, 30});
    EXPECT_EQ(Sprite::ReadPng(png)->size, Vector2(40, 30));
    EXPECT_FALSE(Sprite::ReadPng(png.substr(0, 40)));
    png[16] = 0x7f;   // a width of more than 2 billion pixels
    EXPECT_FALSE(Sprite::ReadPng(png));
}

TEST_F(Drawing, EveryShaderCompilesWithAndWithoutAMask) {
    std::vector<std::string> errors;
    const int listener = Log::AddListener([&](auto& message, auto&, LogType) { errors.push_back(message); });
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    for (const bool isMasked : {false, true}) {
        SceneObject& frame = SceneObject::Create("Frame", &canvas);
        frame.GetTransform().SetSizeDelta({100, 100});
        frame.AddComponent<Image>().SetSprite(Sprite::GetPlain());
        frame.AddComponent<Mask>().usesPicture = isMasked;
        for (const std::string_view shader : Shader::GetNames()) {
            SceneObject& object = SceneObject::Create("Picture", &frame);
            object.GetTransform().SetSizeDelta({100, 100});
            object.AddComponent<Image>().GetOwnMaterial().SetShader(shader);
        }
    }
    Screen::ReadPixels();
    Log::RemoveListener(listener);
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Drawing, SharedMaterialIsCopiedEvenIfItReplacesAnOwnOne) {
    Image& image = SceneObject::Create("Picture").AddComponent<Image>();
    image.GetOwnMaterial();
    image.SetMaterial(nullptr);
    const auto shared = std::make_shared<Material>();   // may get the address of the graphic's own material, which is gone
    image.SetMaterial(shared);
    EXPECT_NE(&image.GetOwnMaterial(), shared.get());
}

TEST(DynamicAtlas, PicturesNeverOverlapAndFreedSpaceIsReused) {
    std::mt19937 chance(1);
    std::vector<std::pair<std::shared_ptr<DynamicAtlas::Place>, Vector2>> places;
    std::set<Texture*> textures;
    for (int round = 0; round < 3000; ++round) {
        const int width = 1 + chance() % 400, height = 8 + chance() % 60;
        if (places.size() > 40) places.erase(places.begin() + chance() % places.size());
        const auto place = DynamicAtlas::Get().Add(width, height);
        textures.insert(place->texture.get());
        for (auto& [other, size] : places) {
            const bool isApart = place->texture != other->texture || place->x + width <= other->x ||
                                 other->x + size.x <= place->x || place->y + height <= other->y ||
                                 other->y + size.y <= place->y;
            ASSERT_TRUE(isApart);
        }
        places.emplace_back(place, Vector2(width, height));
    }
    EXPECT_EQ(textures.size(), 1);
}

TEST_F(Drawing, StaticScenesAreNotRepaintedAndDriftingOnesEverySecondFrame) {
    SceneObject& root = Show(R"(
        <object><Canvas/>
            <object name="Boat" size="50 50"><Drifting/><object name="Sail" size="20 20"><Image/></object></object>
            <object name="Tile" size="50 50" position="200 0"><Image/></object>
        </object>)");
    Texture screen(static_cast<int>(Canvas::referenceSize.x), static_cast<int>(Canvas::referenceSize.y));
    const auto paint = [&](std::string_view moving) {
        std::string painted;
        for (int i = 0; i < 4; ++i) {
            if (!moving.empty()) root.Find(moving)->GetTransform().SetAnchoredPosition({10 * i, 0});
            painted += Renderer::Draw(&screen, Painting::SaveEnergy) ? 'x' : '-';
        }
        return painted;
    };
    paint("");   // the renderer always draws the first frames completely
    EXPECT_EQ(paint(""), "----");
    root.Find("Boat")->GetTransform().SetAnchoredPosition({0, 100});
    Renderer::Draw(&screen, Painting::ChangedAreas);
    EXPECT_EQ(paint("Boat"), "-x-x");
    EXPECT_EQ(paint("Tile"), "xxxx");
}

}  // namespace
}  // namespace Engine
