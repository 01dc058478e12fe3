#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/start/TitleTransition.h"

namespace Corvex {

using Popup::PopupManager;

// Lighthouse and super booster have begun while he was away. Two popups are enough before the map is his: the booster tells
// him after his next level.
TEST_F(MapTest, LetsSomeOfWhatIsNewWait) {
    Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2024) / 3 / 19) + std::chrono::hours(12));
    Reach({0, 44});
    GetProgress().SetMaxEngagedLevel(45);
    std::vector<std::string> popups;
    const auto closePopups = [&] {
        const std::string popup = PopupManager::GetInstance().GetCurrentPopupName();
        if (popup.empty()) return;
        popups.push_back(popup);
        Step(1);
        Engine::Input::PressBack();
        Step(1);
    };
    const auto isFree = [&] {
        closePopups();
        return map && map->IsActivated() && !map->IsInBlockingQueue();
    };
    Engine::World::Get().LoadScene("MenuScene");
    StepUntil([this] { return static_cast<bool>(map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true)); });
    Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
    StepUntil(isFree, 120);
    EXPECT_EQ(popups, (std::vector<std::string>{"PopupStreakEventIntro", "PopupStreakEventInfo", "PopupStreakEvent"}));

    popups.clear();
    map->GetComponent<LevelEntry>()->levelIndex = 43;
    map->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
    StepUntil(isFree, 120);
    EXPECT_NE(std::ranges::find(popups, "SuperBoosterEventPopup"), popups.end());
}

}  // namespace Corvex
