#pragma once

#include <gtest/gtest.h>

#include "engine/core/AuthoredXml.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"

namespace Corvex {

// The screen has the size of the reference canvas, so that canvas units are equal to pixels. Each frame takes 0.05 seconds.
class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        auto& camera = Engine::SceneObject::Create("Camera");
        camera.SetTag("MainCamera");
        camera.AddComponent<Engine::Camera>();
        canvas = &Engine::SceneObject::Create("Canvas");
        canvas->AddComponent<Engine::Canvas>();
    }

    Engine::SceneObject& Show(const std::string& objects) {
        originals.push_back(Engine::Templates::Parse("<object name='Shown' anchor='all'>" + objects + "</object>"));
        EXPECT_TRUE(Engine::AuthoredXml::GetMistakes().empty()) << Engine::AuthoredXml::GetMistakes().front();
        auto& shown = Engine::SceneObject::Instantiate(*originals.back(), &canvas->GetTransform());
        Frames(2);
        return shown;
    }

    static void Frames(int frames = 1) {
        for (int i = 0; i < frames; ++i) Engine::World::Get().Step(0.05);
    }
    static void Tap(Engine::Vector2 place = center) {
        Engine::Input::Tap(place);
        Frames(3);
    }

    static constexpr Engine::Vector2 center = Engine::Canvas::referenceSize / 2.0f;
    Engine::SceneObject* canvas = nullptr;
    std::vector<std::shared_ptr<Engine::SceneObject>> originals;
};

}  // namespace Corvex
