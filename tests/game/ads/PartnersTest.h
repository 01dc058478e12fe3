#pragma once

#include <functional>

#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/ads/consent/ConsentTroubles.h"
#include "game/ads/network/AdTroubles.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/Services.h"

namespace Corvex {

// The game's managers with all partners within the program, in which time passes as fast as frames do.
class PartnersTest : public testing::Test {
protected:
    PartnersTest() {
        Engine::Clock::Stop();
        Engine::Log::SetPrinting(false);
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    }
    ~PartnersTest() override {
        AdTroubles::Get() = {};
        ConsentTroubles::Get() = {};
        Engine::World::Reset();
    }

    // A start of the program.
    static void Start() {
        Engine::World::Reset();
        Services::Install();
        DataFramework::GetInstance()->Init();
    }
    static void Pass(double seconds) {
        for (double time = 0; time < seconds; time += 0.05) Engine::World::Get().Step(0.05);
    }
    static bool StepUntil(const std::function<bool()>& isDone, double atMost = 60) {
        for (double time = 0; time < atMost && !isDone(); time += 0.05) Engine::World::Get().Step(0.05);
        return isDone();
    }

    static bool IsShown(std::string_view path) {
        const auto object = Engine::World::Get().Find(path);
        return object && object->IsActive();
    }
    static void Tap(std::string_view path) {
        const auto object = Engine::World::Get().Find(path);
        ASSERT_TRUE(object && object->IsActive()) << path;
        const Engine::Transform& place = object->GetTransform();
        const auto center = place.TransformPoint(Engine::Vector3(place.GetRect().GetCenter(), 0));
        Engine::Input::Tap(Engine::Vector2(center) * 100.0f + Engine::Canvas::referenceSize / 2.0f);
        Pass(0.15);
    }

    static UserDataBehaviour& GetPlayer() { return *DataFramework::Get<UserDataBehaviour>(); }
};

}  // namespace Corvex
