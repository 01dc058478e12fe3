#include "Named.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/effects/StampEffect.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandQueue;
using CommandLibrary::Commands;

TEST_F(MapTest, QueueContinuesAfterAStepThatFailsOrTimesOut) {
    bool isOver = false;
    const CommandQueue queue;
    queue.Enqueue(WithTimeout("First", []() -> CommandDelegate { throw std::runtime_error("on purpose"); }),
                  WithTimeout("Second", [] { return Commands::Do([] { throw std::runtime_error("on purpose"); }); }),
                  WithTimeout("Third", [] { return Commands::WaitWhile([] { return true; }); }, 1),
                  Commands::Do([&] { isOver = true; }));
    queue.Update(0.5);
    EXPECT_FALSE(isOver);
    queue.Update(0.6);
    EXPECT_TRUE(isOver);
    EXPECT_EQ(errors, (std::vector<std::string>{"First failed: on purpose", "Second failed: on purpose", "Third didn't end"}));
    errors.clear();
}

TEST_F(MapTest, NewLevelLooksLockedUntilTheAvatarArrives) {
    Reach({0, 5});
    OpenMap();
    map->GetComponent<LevelEntry>()->levelIndex = 4;
    map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
    const auto opened = map->GetButton(5)->GetObject().Find("Open");
    StepUntil([&] { return !opened->IsActive(); });
    StepUntil([&] { return opened->IsActive(); });
    EXPECT_EQ(GetAvatarPlace(), 5);
}

TEST_F(MapTest, StarSoundPlaysWhenTheStarLands) {
    Reach({0, 5});
    OpenMap();
    GetProgress().GetLevel({0, 4}).Won(1000, 1, 5, false);
    Step(0.1);
    map->GetComponent<LevelEntry>()->levelIndex = 4;
    map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true, .starCountNew = 1}, LeaveLevelType::Win);
    const auto star = map->GetButton(4)->GetStarImages().front();
    GetProgress().SetMaxEngagedLevel(31);   // an unrelated change must not show the star early
    Step(0.1);
    EXPECT_FALSE(star->IsActive());
    StepUntil([] { return AudioController::GetInstance().GetCurrentSoundEffect() == SoundEffectType::GetStar; });
    EXPECT_TRUE(star->IsActive());
}

TEST_F(MapTest, RatingPopupOpensAfterOneWinButNotTheNext) {
    Reach({0, 30});
    GetPlayer().GetSettings().SetPushPermissionLevelReached(true);
    TakeDailyGift();
    OpenMap();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    const auto comeBack = [this] {
        map->GetComponent<LevelEntry>()->levelIndex = 29;
        map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
    };
    const auto isOpen = [](const char* popup) {
        return [popup] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == popup; };
    };
    comeBack();
    StepUntil(isOpen("PopupRateMe"));
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil(isOpen("PopupPlay"));
    WaitForMap();
    comeBack();
    StepUntil(isOpen("PopupPlay"));
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    errors.clear();   // ignores errors about the network
}

TEST_F(MapTest, TapSkipsTheAnimationsAfterALevel) {
    Reach({0, 5});
    OpenMap();
    TapLevel(5);
    PlayToWin();
    LeaveWonLevel();
    StepUntil([this] { return map->GetComponent<MapVisits>()->IsInView() && !Popup::PopupManager::GetInstance().IsCovered(); });
    Step(0.5);
    EXPECT_TRUE(map->IsLocked());
    TapOn(*map);
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; }, 1.5);
    EXPECT_EQ(Engine::Clock::GetScale(), 1);
    EXPECT_EQ(GetAvatarPlace(), 6);
    const auto isShown = [](const auto& star) { return star->IsActive(); };
    EXPECT_EQ(std::ranges::count_if(map->GetButton(5)->GetStarImages(), isShown), GetProgress().GetLevel({0, 5}).GetStarCount());
}

TEST_F(MapTest, ANewLandmarkIsStampedOnTheSign) {
    const auto sign = Engine::SceneObject::Instantiate("LisbonSign").GetComponent<CitySign>();
    sign->Init(0, 0);
    GetProgress().GetWorld(0).GetLandmarks()[2].SetClaimed(true);
    Zuzivaz::StampEffectData data;
    data.signTemplate = sign;
    data.landmarkIndex = 2;
    auto& popup = Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::StampEffect>(Popup::OpenFlags::None, data);
    GetProgress().SetMaxEngagedLevel(31);   // an unrelated change must not show the stamp early
    Step(0.8);
    const auto stamp = popup.GetComponentInChildren<CitySign>()->GetObject().Find("Stamps/3/On");
    EXPECT_FALSE(stamp->IsActive());
    StepUntil([&] { return stamp->IsActive(); });
    StepUntil([] { return !Popup::PopupManager::GetInstance().HasOpenPopup(); });   // the popup closes by itself
}

// Lets one step fail when the player returns from a level.
class BrokenReturn : public LevelReturn {
public:
    enum class Failure { Throws, RefusesToBegin, NeverAnswers };

    std::vector<std::string> steps;
    std::string broken;
    Failure failure = Failure::Throws;

protected:
    CommandLibrary::CommandDelegate Begin(const char* name, const CommandLibrary::CommandFactory& step) override {
        steps.emplace_back(name);
        if (name != broken) return step();
        if (failure == Failure::RefusesToBegin) throw std::runtime_error("on purpose");
        return Break(failure);
    }

private:
    static Steps Break(Failure failure) {
        if (failure == Failure::Throws) throw std::runtime_error("on purpose");
        co_yield Commands::WaitWhile([] { return true; });
    }
};

// The gold counter leaves out the landmark's gold until the gift is shown.
TEST_F(MapTest, LandmarkGoldIsCountedEvenIfItCantBeShown) {
    Reach({0, 10});
    OpenMap();
    BrokenReturn& back = map->GetObject().AddComponent<BrokenReturn>();
    back.broken = "Landmark";
    const int gold = GetPlayer().GetConsumables().GetGold();
    back.ApplyProgress({.hasLandmarkProgress = true}, {});
    WaitForMap();
    EXPECT_GT(GetPlayer().GetConsumables().GetGold(), gold);
    EXPECT_EQ(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::Gold), 0);
    errors.clear();
}

class BrokenStepTest : public MapTest, public testing::WithParamInterface<Named<BrokenReturn::Failure>> {};

TEST_P(BrokenStepTest, FailedStepLeavesTheMapUsableAndKeepsRewards) {
    const auto step = [](const auto& isReached) {   // uses long frames, which saves time
        for (int i = 0; i < 1500 && !isReached(); ++i) Engine::World::Get().Step(0.1);
        EXPECT_TRUE(isReached());
    };
    Reach({0, 5});
    OpenMap();
    BrokenReturn& back = map->GetObject().AddComponent<BrokenReturn>();
    back.failure = GetParam();
    const auto comeBack = [&](const std::string& broken) {
        SCOPED_TRACE(broken);
        back.broken = broken;
        map->GetComponent<LevelEntry>()->levelIndex = 4;
        GetProgress().GetLevel({0, 4}).Won(1000, 3, 5, false);
        back.ApplyProgress({.newLevelUnlocked = true, .starCountNew = 3}, LeaveLevelType::Win);
        step([this] { return !map->IsLocked(); });
        WaitForMap();
        EXPECT_EQ(GetAvatarPlace(), 5);
        EXPECT_TRUE(map->GetButton(5)->GetObject().Find("Open")->IsActive());
        EXPECT_TRUE(std::ranges::all_of(map->GetButton(4)->GetStarImages(), [](auto& star) { return star->IsActive(); }));
    };
    comeBack("");
    EXPECT_GT(back.steps.size(), 10u);
    for (const std::string& name : std::vector(back.steps)) comeBack(name);
    errors.clear();
    TapLevel(5);
}
INSTANTIATE_TEST_SUITE_P(When, BrokenStepTest,
                         testing::Values(BrokenReturn::Failure::Throws, BrokenReturn::Failure::RefusesToBegin,
                                         BrokenReturn::Failure::NeverAnswers));

// Removes an object that the return from a level needs.
class BrokenMapTest : public MapTest, public testing::WithParamInterface<const char*> {};

TEST_P(BrokenMapTest, MapUnlocksEvenIfAnObjectIsMissing) {
    Reach({0, 5});
    OpenMap();
    map->GetObject().Find(GetParam())->Destroy();
    Step();
    map->GetComponent<LevelEntry>()->levelIndex = 4;
    map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true, .starCountNew = 3}, LeaveLevelType::Win);
    EXPECT_TRUE(map->IsLocked());
    StepUntil([this] { return !map->IsLocked(); }, 60);
    TapLevel(5);
    errors.clear();   // ignores errors about the missing object
}
INSTANTIATE_TEST_SUITE_P(Without, BrokenMapTest,
                         testing::Values("Star", "Controls/Left/Ticket", "Controls/Right/Landmark", "Controls/Play"));

}  // namespace Corvex
