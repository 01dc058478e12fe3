#include "game/config/GameConfigBehaviour.h"
#include "game/events/Challenges.h"
#include "game/events/microevents/WatermarkUI.h"
#include "game/events/tasks/InterfaceChallengeButton.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

TEST_F(MapTest, ATaskIsClaimedInTheListOfTheMap) {
    Reach({0, 20});
    OpenMap();
    const auto tasks = DataFramework::Get<Zuzivaz::Challenges>();
    const auto first = tasks->dailyChallenges.front();
    tasks->IncreaseProgress(first->GetType(), first->GetGoalAmount());
    tasks->ApplyDailyChallengeProgress();

    const int gold = GetPlayer().GetConsumables().GetGold();
    TapOn(*map->GetComponentInChildren<InterfaceChallengeButton>());
    Step(1);
    TapPopup("Panel/List/ChallengeItem/Claim");
    StepUntil([&] { return first->GetClaimed(); }, 2);
    EXPECT_GT(GetPlayer().GetConsumables().GetGold(), gold);
}

TEST_F(MapTest, WhatFirefliesWillBringCanBeSeenBefore) {
    Reach({0, 40});
    OpenMap();
    const MicroEvent& fireflies = *std::ranges::find(GetConfiguration().microEvents, "fireflies", &MicroEvent::id);
    MicroEventSetting& setting = GetPlayer().GetSettings().GetMicroEvents()[fireflies];
    setting.MakeAvailable();
    setting.Activate(fireflies, Placements::DebugMenu, "");
    const auto widget = map->GetComponentInChildren<WatermarkUI>();
    widget->UpdateContent();
    Step(1);
    TapOn(*widget->GetObject().Find("Look/Prize")->GetComponent<Engine::Transform>());
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupMicroEventPreview"; });
}

}  // namespace Corvex
