#pragma once

#include "game/state/PlayerTest.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

// A player, and a configuration with bundles in four price tiers.
class LiveOpsTest : public PlayerTest {
protected:
    LiveOpsTest() {
        for (const int tier : {5, 10, 15, 20}) {
            const std::string id = "tier" + std::to_string(tier);
            GetConfiguration().products.push_back({id, {.storeId = id, .tier = tier}});
            Bundle& bundle = GetConfiguration().bundles.emplace_back();
            bundle.id = bundle.productId = id;
        }
        GetConfiguration().PrepareData();
    }

    static void Wait(std::chrono::seconds time) { Engine::Clock::Stop(Engine::Clock::GetUtc() + time); }
    template <class T>
    static T Read(const char* text) { return Engine::FromJson<T>(Engine::Json::parse(text)); }

    UserSettings& settings = hub->GetSettings();
};

}  // namespace Corvex
