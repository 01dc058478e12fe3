#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupManager;

constexpr int goldAtTheStart = 100;

// One run of the game. The player wins, loses and opens the lighthouse popup at random.
class Climber {
public:
    explicit Climber(int seed) : random(seed) {
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        DataFramework::GetInstance()->Init();
        while (!GetPlayer().IsInitialized()) Engine::World::Get().Step(0.02);
        if (GetLighthouse().IsActive()) return;
        GetPlayer().GetProgress().SetMaxLevel(40);
        GetPlayer().GetConsumables().SetGold(goldAtTheStart);
        const auto manager = DataFramework::Get<EventManager>();
        const auto event = manager->GetEvent<StreakEvent>([](auto&) { return true; });
        manager->ActivateEvent(GetLighthouse(), *event, Placements::DebugMenu, "", true);
        GetPlayer().SaveNow();
    }

    void Play() {
        LevelData level;
        level.worldLevelIndex = {0, 40};
        UserProgress& progress = GetPlayer().GetProgress();
        progress.HandleLevelStart({}, level);
        const auto end = random() % 4 ? LeaveLevelType::Win : LeaveLevelType::Lose;
        progress.HandleLevelQuit(end, {}, level);
        GetPlayer().SaveNow();
    }
    void LookAtLighthouse(int frames) {   // opens the lighthouse popup, and taps on gifts
        if (!PopupManager::GetInstance().HasOpenPopup()) PopupManager::GetInstance().ShowPopup<PopupStreakEvent>();
        for (int i = 0; i < frames; ++i) {
            const bool isGift = PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect";
            if (isGift && i % 20 == 0) Engine::Input::Tap(Engine::Canvas::referenceSize / 2.f);
            Engine::World::Get().Step(1.0 / 20);
        }
    }
    int Draw(int below) { return static_cast<int>(random() % below); }

    // Returns true if the gold of each reached checkpoint was granted exactly once.
    static bool IsPaid() {
        int gold = goldAtTheStart;
        for (const auto& checkPoint : GetLighthouse().GetCheckPoints()) {
            if (checkPoint.bundleId.empty() || !GetLighthouse().IsRewardClaimed(checkPoint.nodeId)) continue;
            const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
            gold += configuration->GetBundleById(checkPoint.bundleId)->goods.at(GoodType::Gold);
        }
        return GetPlayer().GetConsumables().GetGold() == gold;
    }
    static bool HasClaimedAll() {
        return std::ranges::all_of(GetLighthouse().GetCheckPoints(), [](const auto& checkPoint) {
            return checkPoint.bundleId.empty() || GetLighthouse().IsRewardClaimed(checkPoint.nodeId);
        });
    }

private:
    static StreakEventSetting& GetLighthouse() { return GetPlayer().GetProgress().GetEvent<StreakEventSetting>(); }

    std::mt19937 random;
};

// A simple model of how players earn and lose storm boosters.
struct Storms {
    int wins = 0, step = 0;
    bool isActive = false, isRepeated = false;

    void Play(char end, const SuperBooster& event) {
        if (end != 'W') return Lose(event);
        if (!isActive) isActive = ++wins == GetGoal(event);
    }
    int GetGoal(const SuperBooster& event) const {
        return isRepeated ? event.infiniteActivations[step % event.infiniteActivations.size()] : event.activationVsLevels[step];
    }
    void Lose(const SuperBooster& event) {
        if (!std::exchange(isActive, false)) return;
        wins = 0;
        if (++step < std::ssize(event.activationVsLevels) || isRepeated) return;
        isRepeated = true;
        step = 0;
    }
    bool operator==(const Storms&) const = default;
};

// One run of the game by a player who collects storm boosters. The file `diary` has a letter for each level: W for won, L for lost,
// K if the game was killed during the level. The diary may be one level ahead of the saved game.
class StormChaser {
public:
    StormChaser() {
        DataFramework::GetInstance()->Init();
        while (!GetPlayer().IsInitialized()) Engine::World::Get().Step(0.02);
        if (GetBooster().IsActive()) return;
        GetPlayer().GetProgress().SetMaxLevel(40);
        const auto manager = DataFramework::Get<EventManager>();
        const auto event = manager->GetEvent<SuperBooster>([](auto& each) { return each.boosterType == "Storm"; });
        manager->ActivateEvent(GetBooster(), *event, Placements::DebugMenu, "", true);
        GetPlayer().SaveNow();
    }

    // Returns true if the state of the game matches the diary. The last level may have ended as planned, been interrupted, or not
    // been saved at all.
    bool ReadDiary() {
        std::string levels;
        std::getline(std::ifstream(diary), levels);
        const char last = levels.empty() ? 0 : levels.back();
        if (last) levels.pop_back();
        for (const std::string& end : {std::string(last != 0, last), std::string("K"), std::string()}) {
            if (Replay(levels + end) != GetState()) continue;
            played = levels + end;
            return GetPlayer().GetConsumables().IsStormBoosterActive() == GetBooster().GetBoosterActivated();
        }
        return false;
    }
    void Play(char end) {
        std::ofstream(diary) << (played += end);
        GetBooster().DrawDifficultyModifier();
        GetPlayer().SaveNow();
        GetPlayer().GetProgress().HandleLevelQuit(end == 'W' ? LeaveLevelType::Win : LeaveLevelType::Lose, {}, LevelData());
    }

private:
    static SuperBoosterSetting& GetBooster() { return GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>(); }
    static Storms Replay(const std::string& levels) {
        Storms storms;
        for (const char end : levels) storms.Play(end, *GetBooster().GetCurrentConfig());
        return storms;
    }
    static Storms GetState() {
        Storms state{GetBooster().GetCurrentWins(), GetBooster().GetActivationIndex(), GetBooster().GetBoosterActivated()};
        state.isRepeated = GetBooster().GetJsonDataLocally().value("repeatConfig", false);
        return state;
    }

    const std::filesystem::path diary = Engine::Files::GetDataFolder() / "diary.txt";
    std::string played;
};

}  // namespace

TEST(KilledClimber, EachRewardOfTheLighthouseIsGrantedOnce) {
    for (int life = 0; life < 12; ++life) {
        EXPECT_TRUE(RunUntilKilled([life] {
            Climber climber(life);
            if (!climber.IsPaid()) return;
            for (int i = 0; i < 4; ++i) climber.Play();
            climber.LookAtLighthouse(climber.Draw(600));
            raise(SIGKILL);
        })) << "life " << life;
    }
    EXPECT_TRUE(RunInChildProcess([] {
        Climber climber(0);
        for (int i = 0; i < 60; ++i) climber.Play();
        climber.LookAtLighthouse(2000);
        return climber.IsPaid() && climber.HasClaimedAll();
    }));
}

TEST(KilledStormChaser, EarnedStormBoostersSurviveAKill) {
    std::mt19937 random(5);
    for (int life = 0; life < 16; ++life) {
        const int levels = 1 + static_cast<int>(random() % 7), frames = static_cast<int>(random() % 4);
        const bool loses = life % 3 == 2;
        EXPECT_TRUE(RunUntilKilled([&] {
            StormChaser chaser;
            if (!chaser.ReadDiary()) return;
            for (int i = 0; i < levels; ++i) chaser.Play('W');
            if (loses) chaser.Play('L');
            for (int i = 0; i < frames; ++i) Engine::World::Get().Step(0.2);
            raise(SIGKILL);
        })) << "life " << life;
    }
}

}  // namespace Corvex::Zuzivaz
