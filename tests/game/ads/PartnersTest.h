#pragma once

#include <functional>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/ads/consent/ConsentTroubles.h"
#include "game/ads/network/AdTroubles.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/Services.h"

namespace Corvex {

// Tests the game with built-in replacements for all partner services. Time only passes with the frames that the test runs.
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

    // Starts the game anew.
    static void Start() {
        Engine::World::Reset();
        Services::Install();
        DataFramework::GetInstance()->Init();
    }
    static void Pass(double seconds) { Play::For(seconds); }
    static bool StepUntil(const std::function<bool()>& isDone, double atMost = 60) { return Play::Happens(isDone, atMost); }
    static bool IsShown(std::string_view path) { return Play::IsShown(path); }
    static void Tap(std::string_view path) {
        Play::Tap(path);
        Pass(0.05);
    }
};

}  // namespace Corvex
