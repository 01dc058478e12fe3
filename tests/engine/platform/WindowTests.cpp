#include "engine/platform/Window.h"

#include <SDL.h>

#include <gtest/gtest.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/ui/InputField.h"

namespace Engine {
namespace {

class WindowTest : public testing::Test {
protected:
    WindowTest() { World::Reset(); }

    // Runs a window without a display, and performs one step in each frame.
    static void Play(const std::vector<std::function<void()>>& steps) {
        Window window("", "");
        std::size_t next = 0;
        World& world = World::Get();
        const auto player = world.drawPhase.Add([&] { next < steps.size() ? steps[next++]() : world.Quit(); });
        window.Run();
        world.drawPhase.Remove(player);
        EXPECT_EQ(next, steps.size());
    }
    static std::function<void()> Send(SDL_Event event) {
        return [event]() mutable { SDL_PushEvent(&event); };
    }
    static void Wait() {}   // this step does nothing, so that a frame passes
};

}  // namespace

TEST_F(WindowTest, TouchEndsWhenAnotherWindowGetsTheFocus) {
    const SDL_Event press = {.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 100, .y = 100}};
    const SDL_Event leave = {.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}};
    Play({Send(press), Wait, [] { EXPECT_EQ(Input::GetTouches().size(), 1u); },
          Send(leave), Wait, [] { EXPECT_TRUE(Input::GetTouches().empty()); }});
}

TEST_F(WindowTest, TextFieldsCanBeFilledFromTheClipboard) {
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetTag("MainCamera");
    camera.AddComponent<Camera>();
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    const auto original = Templates::Parse(R"(
        <object name="Field" size="300 60"><Image/><InputField label="Label"/>
            <object name="Label" anchor="all"><Text/></object>
        </object>)");
    const auto field = SceneObject::Instantiate(*original, &canvas.GetTransform()).GetComponent<InputField>();
    const auto begin = [&] {
        SDL_SetClipboardText("Ahoy");
        Input::SetSelected(&field->GetObject());
    };
    const SDL_KeyboardEvent key = {.type = SDL_KEYDOWN, .keysym = {SDL_SCANCODE_V, SDLK_v, KMOD_LCTRL}};
    Play({begin, Send({.key = key}), Wait, [&] { EXPECT_EQ(field->GetText(), "Ahoy"); }});
}

TEST_F(WindowTest, KeyboardOfAPhoneOnlyOpensForTextFields) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    SceneObject& field = SceneObject::Create("Field", &canvas);
    field.AddComponent<InputField>();
    Play({[&] { Input::SetSelected(&canvas); }, Wait, [] { EXPECT_FALSE(SDL_IsTextInputActive()); },
          [&] { Input::SetSelected(&field); }, Wait, [] { EXPECT_TRUE(SDL_IsTextInputActive()); }});
}

}  // namespace Engine
