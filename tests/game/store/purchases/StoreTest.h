#pragma once

#include <functional>
#include <string>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/World.h"
#include "game/Prices.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"
#include "services/Services.h"
#include "services/store/SimulatedStore.h"

namespace Corvex {

// Tests the game with its built-in store. Time only passes with the frames that the test runs.
class StoreTest : public testing::Test {
protected:
    StoreTest() {
        Engine::Log::SetPrinting(false);
        Engine::Clock::Stop();
    }
    ~StoreTest() override {
        StoreTroubles::Get() = {};
        Engine::World::Reset();
        IStore::instance.reset();
    }

    // Starts the game anew.
    void Start() {
        Engine::World::Reset();
        Services::Install();
        StoreTroubles::Get().answerAfter = 0;
        DataFramework::GetInstance()->Init();
        handler = DataFramework::Get<IAPHandler>();
        handler->purchaseSucceeded.Add([this](const Bundle& bundle) { results += "+" + bundle.id + " "; });
        handler->purchaseFailed.Add([this](const Bundle* bundle) { results += "-" + (bundle ? bundle->id : "?") + " "; });
        ASSERT_TRUE(StepUntil([] { return IAPHandler::IsInitialized() && GetPlayer().IsInitialized(); }));
        Pass(5);   // lets the store report open purchases
    }
    void Buy(const std::string& bundleId) {
        handler->BuyProductID(bundleId);
        Pass(5);
    }

    static void Pass(int frames) {
        for (int i = 0; i < frames; ++i) Engine::World::Get().Step(0.02);
    }
    static void WaitInTheGame(double seconds) {   // the game runs meanwhile, because the store doesn't cover it
        constexpr double frame = 0.25;
        for (; seconds > 0; seconds -= frame) Engine::World::Get().Step(frame);
    }
    static bool StepUntil(const std::function<bool()>& isDone) {
        for (int i = 0; i < 600 && !isDone(); ++i) Pass(1);
        return isDone();
    }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }
    static const Services::SimulatedStore& GetStore() {
        return dynamic_cast<const Services::SimulatedStore&>(*IStore::instance);
    }

    const int tier2 = GetGoldIn("goldTier2"), tier5 = GetGoldIn("goldTier5");
    Engine::Handle<IAPHandler> handler;
    // The result of each purchase: "+ID " with the ID of the bundle if it has succeeded, and "-ID " if it has failed.
    std::string results;
};

}  // namespace Corvex
