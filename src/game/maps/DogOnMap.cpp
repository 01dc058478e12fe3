#include "game/maps/DogOnMap.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/events/EventManager.h"
#include "game/events/offers/OfferContainer.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapScroll.h"
#include "game/maps/dog/CatchTheDog.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupDog.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/DogChallengeSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(DogOnMap)

namespace {

constexpr double minScrollSeconds = 0.5;

// Tells analytics that the player has got the reward of the dog challenge.
void ReportReward(DogChallengeSetting& setting) {
    const DogChallenge* event = setting.GetCurrentConfig();
    if (!event) return;
    EventSetting::AdditionalData data;
    data["eventProgression.dogChallenge.rewarded"] = true;
    setting.ReportProgress(*event, /*placement=*/{}, "RewardCollected", data);
}

}  // namespace

void DogOnMap::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, catchTheDogTemplate, catchTheDogButton); }

DogChallengeSetting& DogOnMap::GetSetting() { return GetPlayer().GetProgress().GetEvent<DogChallengeSetting>(); }
LevelMapBehaviour& DogOnMap::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

void DogOnMap::OnCreate() {
    catchTheDogButton->SetActive(false);
    GetMap().levelMapReady.Add(this, &DogOnMap::Refresh);
    GetSetting().dogChallengeChanged.Add(this, &DogOnMap::Refresh);
}

void DogOnMap::OnDestroy() {
    if (DataFramework::IsNotNull()) GetSetting().dogChallengeChanged.Remove(this, &DogOnMap::Refresh);
}

// --- Position

Engine::Handle<Engine::SceneObject> DogOnMap::GetDog() const {
    return dog ? Engine::Handle<Engine::SceneObject>(dog->GetObject()) : nullptr;
}

void DogOnMap::Refresh() {
    if (GetObject().IsActive() && !rewarding.IsHeld()) Commands::RunOn(Place(), *this);
}

// Removes the dog that sits on the map during the dog challenge, and the button that shows how much time is left to reach it.
void DogOnMap::Remove() {
    catchTheDogButton->SetActive(false);
    if (dog) dog->GetObject().Destroy();
    dog = nullptr;   // Destroy() only takes effect at the end of the frame
}

// Returns true if the dog of the dog challenge sits at a level of the city that the map shows.
bool DogOnMap::IsDogHere() const {
    return GetMap().IsLevelMapReady() && !GetMap().IsLanternFestival() && GetSetting().IsPlaced() &&
           GetSetting().GetCurrentConfig() && GetSetting().GetLevel().worldIndex == GetMap().GetCityId();
}

// In the dog challenge, a dog sits at a level that the player has to reach in time. Shows the dog at its level. Removes it from the
// map if there is no challenge, or if the level is in another city.
CommandEnumerator DogOnMap::Place() {
    MoveDogOutOfShortCity();
    if (!IsDogHere()) {
        Remove();
        co_return;
    }
    co_yield PlaceAt(GetSetting().GetLevel().levelIndex);
}

// In the dog challenge, a dog sits some levels ahead of the player. Its level was chosen as if all cities had 60 levels. If this
// city is shorter, and lacks the level, the dog moves to the next city.
void DogOnMap::MoveDogOutOfShortCity() {
    const int levelCount = static_cast<int>(GetMap().GetLevelButtons().size());
    const WorldLevelIndex level = GetSetting().GetLevel();
    const bool isBehindLastLevel = levelCount > 0 && level.levelIndex >= levelCount;
    if (!IsDogHere() || !isBehindLastLevel) return;
    const int levelInNextCity = level.levelIndex % levelCount;   // so low that a city of the same length has this level
    GetSetting().SetLevel({level.worldIndex + 1, levelInNextCity});
}

// In the dog challenge, a dog sits at a level that the player has to reach in time. Shows the dog at a level of this city. If it is
// already on the map, it jumps there. Also shows a button with the remaining time at the side of the map, if there is room for it.
CommandEnumerator DogOnMap::PlaceAt(int levelIndex) {
    if (!GetMap().GetButton(levelIndex)) co_return Remove();   // the city has no such level
    const bool isNew = !dog;
    if (isNew) {
        dog = Engine::SceneObject::Instantiate(catchTheDogTemplate, &GetMap().GetCityMap()->GetTransform());
        dog->GetObject().SetActive(true);
        dog->timeOver.Add(this, &DogOnMap::OnTimeOver);
    }
    catchTheDogButton->SetActive(HasRoomForButton());
    co_yield dog->MoveTo(GetMap(), levelIndex, /*force=*/isNew);   // a new dog appears at the level without jumping
}

// Returns false if two offers are at the side of the map, because they leave no room for the dog's button.
bool DogOnMap::HasRoomForButton() const {
    const auto offers = GetMap().GetComponentsInChildren<OfferContainer>(/*withInactive=*/true);
    return std::ranges::count_if(offers, [](const auto& offer) { return offer->IsActivated(); }) != 2;
}

// Called in every frame after the time to reach the dog is over. TryValidate() ends the challenge. After that, other events
// can appear on the map.
void DogOnMap::OnTimeOver() {
    const auto& map = PopupManager::GetInstance().GetLevelMap();   // null while the game starts
    if (!GetSetting().TryValidate() && map) map->TryShowEvents(/*force=*/true);
}

CommandEnumerator DogOnMap::FocusLevel(Attention attention, int levelIndex, double seconds) {
    MapScroll& scroll = *GetComponent<MapScroll>();
    return scroll.FocusViewInTime(std::move(attention), scroll.GetOffset(levelIndex), seconds);
}

CommandEnumerator DogOnMap::ShowDog(Attention attention) {
    return GetComponent<MapScroll>()->FocusView(std::move(attention), GetSetting().GetLevel().levelIndex);
}

// --- Reward

// In the dog challenge, a dog waits at a later level on the map. If the player has reached that level, gives them the dog's gift.
// After that, the next challenge may begin, and the dog runs to another level. The map scrolls along with the dog, but stops if the
// player turns to something else, because `attention` is over then.
CommandEnumerator DogOnMap::ClaimReachedDog(Attention attention) {
    DogChallengeSetting& setting = GetSetting();
    if (!setting.IsReached() || setting.GetRewarded()) co_return;
    const CommandLibrary::Token rewardInProgress = rewarding.Hold();   // keeps Refresh() from moving the dog meanwhile
    const std::optional<Bundle> reward = setting.GrantReward();
    if (!reward) co_return;   // the configuration lacks the gift; the player gets it another time
    co_yield ShowReward(*reward);
    ReportReward(setting);
    co_yield DataFramework::Get<EventManager>()->TryActivateEvent(setting);   // may begin the next challenge
    co_yield ShowNextDog(attention);
}

// The player has reached the dog on the map. Shows its message, and then its gift, which the player already has.
CommandEnumerator DogOnMap::ShowReward(Bundle reward) {
    const int playerLevel = GetPlayer().GetProgress().GetMaxLevel();
    if (dog) co_yield PlaceAt(playerLevel);   // the player may have gone further than the dog
    co_yield Commands::WaitForSeconds(0.2);
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupDog>();
    Zuzivaz::GiftEffectData gift;
    gift.gift = {.goods = std::move(reward), .giftType = GiftType::Dog};
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(gift);
}

// In the dog challenge, a dog waits at a level on the map. Called after the player has reached it and got their reward. If the next
// challenge has already started, the dog runs to its new level. The map scrolls there with the dog, and then back to the player's
// level. `attention` ends when the player does something else, and the map stops scrolling then.
CommandEnumerator DogOnMap::ShowNextDog(Attention attention) {
    // False if no challenge has started, if the dog's new level is in another city, or if there was no dog on the map so far.
    const bool canRunToNewLevel = dog && IsDogHere();
    if (!canRunToNewLevel) {
        co_yield Place();   // removes the old dog, or shows a new one without running
        co_return;
    }
    const int newLevel = GetSetting().GetLevel().levelIndex;
    const double seconds = std::max(dog->GetMoveToTime(newLevel), minScrollSeconds);
    co_yield Commands::Parallel(Place(), FocusLevel(attention, newLevel, seconds));   // Place() lets the dog run
    co_yield Commands::WaitForSeconds(1);   // lets the player see where the dog is
    co_yield FocusLevel(attention, GetPlayer().GetProgress().GetMaxLevel(), seconds);
}

}  // namespace Corvex
