#include "engine/core/Clock.h"
#include "game/Prices.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/dog/CatchTheDog.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/DogChallengeSetting.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using CommandLibrary::Commands;
using Popup::PopupManager;

// A dog waits ahead of a player at level 31.
class DogTest : public MapTest {
protected:
    void Begin() {
        Reach({0, 30});
        OpenMap();
        GetProgress().SetMaxEngagedLevel(31);   // events can begin from this level on
        const auto events = DataFramework::Get<EventManager>();
        Commands::RunOn(events->TryActivateEvent(GetDog(), Placements::None), *events);
        Step(0.1);
        ASSERT_TRUE(GetDog().IsPlaced());
    }
    static void RemoveGiftFromConfiguration() {
        std::erase_if(GetConfiguration().bundles, [](const Bundle& each) { return each.id == GetDog().GetRewardBundleId(); });
        GetConfiguration().PrepareData();
    }
    static DogChallengeSetting& GetDog() { return GetProgress().GetEvent<DogChallengeSetting>(); }
    int GetDogPlace() const {   // level index of the dog's button, or -1 if there is no dog
        const auto dog = map->GetComponentInChildren<CatchTheDog>();
        if (!dog) return -1;
        return dog->GetTransform().GetParent()->GetComponent<LevelButton>()->GetData()->worldLevelIndex.levelIndex;
    }
};

TEST_F(DogTest, DogWaitsAheadAndGivesItsGiftWhenReached) {
    Begin();
    const int place = GetDog().GetLevel().levelIndex;
    EXPECT_GE(place, 33);
    EXPECT_LE(place, 36);
    EXPECT_EQ(GetDogPlace(), place);
    EXPECT_FALSE(GetDog().IsReached());

    const int gold = GetPlayer().GetConsumables().GetGold(), gift = GetGoldIn("strayDog");
    GetProgress().SetMaxLevel(place);
    GetProgress().UnlockProgressUpToMaxLevel();
    EXPECT_TRUE(GetDog().IsReached());
    Commands::RunOn(map->GetComponent<DogOnMap>()->ClaimReachedDog(Attention::IfPlayerIsFree()), *map);
    Step(0.1);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + gift);   // the gold is granted before the gift is shown
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupDog"; });
    Commands::RunOn(map->GetComponent<DogOnMap>()->ClaimReachedDog(Attention::IfPlayerIsFree()), *map);
    Step(3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + gift);   // the gold isn't granted twice
    EXPECT_EQ(GetShownGold(), gold) << "the gift box isn't open yet";
}

TEST_F(DogTest, SpeechBubbleHidesNeitherNumbersNorAvatar) {
    Begin();
    const auto dog = map->GetComponentInChildren<CatchTheDog>();
    const Engine::Transform& bubble = dog->GetObject().Find("Bubble/Time")->GetTransform();
    const auto isHidden = [&bubble](const Engine::Transform& thing, Engine::Vector2 size) {
        const auto distance = glm::abs(bubble.InverseTransformPoint(thing.GetPosition()));
        const auto overlap = (bubble.GetSize() + size) / 2.0f - Engine::Vector2(distance);
        return overlap.x > 0 && overlap.y > 0;
    };
    for (int place = 2; place < 60; ++place) {
        if (place % 20 < 2) continue;   // the dog never sits beside a gate
        Commands::RunOn(dog->MoveTo(*map, place, true), *dog);
        for (const auto& level : map->GetLevelButtons()) {
            const Engine::Transform& number = level->GetObject().Find("Locked/Number")->GetTransform();
            EXPECT_FALSE(isHidden(number, number.GetSize())) << level->GetObject().GetParent()->GetName() << ", dog at " << place;
        }
        const Engine::Transform& avatar = map->GetButton(place - 1)->GetObject().Find("Avatar/Touch/Figure")->GetTransform();
        EXPECT_FALSE(isHidden(avatar, avatar.GetSize() / 2.0f)) << "avatar, dog at " << place;   // the bubble may touch its hat
    }
}

TEST_F(DogTest, DogsGiftIsGrantedOnceItsBundleIsBackInTheConfiguration) {
    Begin();
    GetProgress().SetMaxLevel(GetDog().GetLevel().levelIndex);
    const auto bundles = GetConfiguration().bundles;
    RemoveGiftFromConfiguration();
    EXPECT_FALSE(GetDog().GrantReward());
    GetConfiguration().bundles = bundles;
    GetConfiguration().PrepareData();
    EXPECT_TRUE(GetDog().GrantReward());
    EXPECT_FALSE(GetDog().GrantReward());
}

// The dog's level isn't synced.
TEST_F(DogTest, NewDogAppearsIfTheEventHasBegunOnAnotherPhone) {
    Begin();
    GetDog().SetLevel({});
    const auto events = DataFramework::Get<EventManager>();
    Commands::RunOn(events->TryActivateEvent(GetDog(), Placements::None), *events);
    Step(0.1);
    EXPECT_TRUE(GetDog().IsPlaced());
    EXPECT_EQ(GetDogPlace(), GetDog().GetLevel().levelIndex);
}

TEST_F(DogTest, DogLeavesTheMapWhenItsTimeIsOver) {
    Begin();
    EXPECT_GE(GetDogPlace(), 0);
    Engine::Clock::Advance(7 * 24 * 3600);
    Step(0.5);
    EXPECT_EQ(GetDogPlace(), -1);
    EXPECT_FALSE(GetDog().IsConfigurableActive());
}

TEST_F(DogTest, ReachedDogGivesItsGiftEvenIfItsTimeIsOver) {
    Begin();
    const int gold = GetPlayer().GetConsumables().GetGold(), gift = GetGoldIn("strayDog");
    GetProgress().SetMaxLevel(GetDog().GetLevel().levelIndex);
    Engine::Clock::Advance(7 * 24 * 3600);
    EXPECT_FALSE(GetDog().TryValidate());
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + gift);
}

}  // namespace Corvex
