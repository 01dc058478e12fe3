#include <sys/wait.h>

#include <csignal>
#include <random>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupManager;

constexpr int goldAtTheStart = 100;

// One run of the game by a player who wins, loses and looks at the lighthouse as chance has it.
class Climber {
public:
    explicit Climber(int seed) : random(seed) {
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        DataFramework::GetInstance()->Init();
        while (!GetPlayer().IsInitialized()) Engine::World::Get().Step(0.02);
        if (GetTower().IsActive()) return;
        GetPlayer().GetProgress().SetMaxLevel(40);
        GetPlayer().GetConsumables().SetGold(goldAtTheStart);
        const auto manager = DataFramework::Get<EventManager>();
        const auto event = manager->GetEvent<StreakEvent>([](auto&) { return true; });
        manager->ActivateEvent(GetTower(), *event, Placements::DebugMenu, "", true);
        GetPlayer().SaveNow();
    }

    void Play() {
        LevelData level;
        level.worldLevelIndex = {0, 40};
        UserProgress& progress = GetPlayer().GetProgress();
        progress.HandleLevelStart({}, level.worldLevelIndex, &level, false);
        const auto end = random() % 4 ? LeaveLevelType::Win : LeaveLevelType::Lose;
        progress.HandleLevelQuit(end, {}, &level, false);
        GetPlayer().SaveNow();
    }
    void LookAtTower(int frames) {   // taps go to whatever gift is there
        if (!PopupManager::GetInstance().HasOpenPu()) PopupManager::GetInstance().ShowPU<PopupStreakEvent>();
        for (int i = 0; i < frames; ++i) {
            const bool isGift = PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect";
            if (isGift && i % 20 == 0) Engine::Input::Tap(Engine::Canvas::referenceSize / 2.f);
            Engine::World::Get().Step(1.0 / 20);
        }
    }
    int Draw(int below) { return static_cast<int>(random() % below); }

    // Whether he has the gold of each checkpoint that he has reached, once.
    static bool IsPaid() {
        int gold = goldAtTheStart;
        for (const auto& checkPoint : GetTower().GetCheckPoints()) {
            if (checkPoint.bundleId.empty() || !GetTower().IsRewardClaimed(checkPoint.nodeId)) continue;
            const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
            gold += configuration->GetBundleById(checkPoint.bundleId)->goods.at(GoodType::Gold);
        }
        return GetPlayer().GetConsumables().GetGold() == gold;
    }
    static bool HasClaimedAll() {
        return std::ranges::all_of(GetTower().GetCheckPoints(), [](const auto& checkPoint) {
            return checkPoint.bundleId.empty() || GetTower().IsRewardClaimed(checkPoint.nodeId);
        });
    }

private:
    static UserDataBehaviour& GetPlayer() { return *DataFramework::Get<UserDataBehaviour>(); }
    static StreakEventSetting& GetTower() { return GetPlayer().GetProgress().GetStreakEventSetting(); }

    std::mt19937 random;
};

int RunApart(const std::function<bool()>& act) {
    const pid_t child = fork();
    if (child == 0) _exit(act() ? 0 : 1);
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

}  // namespace

TEST(KilledClimber, IsGivenEachRewardOnce) {
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("killed-climber-{}", getpid());
    Engine::Files::SetDataFolder(folder);
    for (int life = 0; life < 12; ++life) {
        const int end = RunApart([life] {
            Climber climber(life);
            if (!climber.IsPaid()) return false;
            for (int i = 0; i < 4; ++i) climber.Play();
            climber.LookAtTower(climber.Draw(600));
            raise(SIGKILL);
            return false;
        });
        EXPECT_EQ(end, -SIGKILL) << "life " << life;
    }
    EXPECT_EQ(RunApart([] {
        Climber climber(0);
        for (int i = 0; i < 60; ++i) climber.Play();
        climber.LookAtTower(2000);
        return climber.IsPaid() && climber.HasClaimedAll();
    }), 0);
    std::filesystem::remove_all(folder);
}

}  // namespace Corvex::Zuzivaz
