#include "game/state/events/DogChallengeSetting.h"

#include "engine/core/Random.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/LateGifts.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;

namespace {

int ChooseRandomDistance(const DogChallenge& event) {
    return Engine::Random::Range(event.levelOffsetMin, event.levelOffsetMax);
}

// The dog never waits at the first two levels after a gate. If `levelIndex` is one of them, returns the nearest other level.
int KeepAwayFromGates(int levelIndex) {
    const int levelNumber = levelIndex + 1;
    switch (levelNumber % StandardCity::levelsPerGate) {
        case 1: return levelIndex - 1;   // the last level before the gate; exists, because the dog is ahead of the player
        case 2: return levelIndex + 1;   // the third level after the gate
        default: return levelIndex;
    }
}

}  // namespace

DogChallengeSetting::DogChallengeSetting(UserProgress& progress)
    : EventSettingOf(progress, "dogChallenge") {
    AddSettings(worldIndex, levelIndex, distance, rewarded, cachedBundleId);
}

bool DogChallengeSetting::IsPlaced() const {
    return IsConfigurableActive() && (worldIndex.IsModified() || levelIndex.IsModified());
}

void DogChallengeSetting::SetLevel(WorldLevelIndex level) {
    worldIndex.SetValue(level.worldIndex);
    levelIndex.SetValue(level.levelIndex);
}

int DogChallengeSetting::GetAbsoluteDistance() const {
    GameConfigurationWrapper& configuration = GetUserProgress().GetConfiguration();
    return configuration.GetAbsoluteLevelIndex(GetLevel()) - configuration.GetAbsoluteLevelIndex(GetUserProgress().GetMax());
}

bool DogChallengeSetting::IsReached() const {
    return IsPlaced() && GetLevel() <= GetUserProgress().GetMax();
}

std::string DogChallengeSetting::GetRewardBundleId() const {
    const DogChallenge* event = GetCurrentConfig();
    return event && !event->GetRewardBundleId().empty() ? event->GetRewardBundleId() : cachedBundleId.GetValue();
}

// Grants the dog's gift if the player has reached the dog and doesn't have the gift yet. The goods and `rewarded` are saved at the
// same time, so the gift can't be granted twice.
std::optional<Bundle> DogChallengeSetting::GrantReward() {
    if (!IsReached() || GetRewarded()) return {};
    std::optional<Bundle> reward = GetUserProgress().GetConfiguration().GetBundleById(GetRewardBundleId());
    if (!reward) return {};
    BundleContents::RandomizeGoods(*reward, GetPlayer());
    GetPlayer().GetConsumables().GrantUnseen({ItemAction::Bonus, ItemReceivedReason::Dog, ItemReceivedReasonGroup::Dog}, *reward);
    SetRewarded(true);
    return reward;
}

// --- Start and end

// In the dog challenge, a dog sits some levels ahead of the player, who gets a gift for reaching it in time. Returns true if a dog
// may appear now. It must be in the player's city, so this function already chooses how many levels ahead the dog will be.
bool DogChallengeSetting::CheckIfDue(const CorvexConfigurable& event) {
    const int newDistance = ChooseRandomDistance(GetOwn(event));
    const bool hasFinishedAllCities = GetUserProgress().GetEOCWorld().GetUnlocked();
    if (hasFinishedAllCities) return false;   // there are no dogs after the last city, at the Lantern Festival ("EOC")
    const int dogLevelIndex = GetUserProgress().GetMaxLevel() + newDistance;   // both are counted from the start of the city
    const bool isLevelInCity = dogLevelIndex < StandardCity::levels;
    if (!isLevelInCity) return false;
    distance.SetValue(newDistance);   // Activate() places the dog there when the event starts
    return EventSetting::CheckIfDue(event);   // checks the conditions for all events
}

// Places a dog at a level ahead of the player, who gets a gift for reaching it in time.
void DogChallengeSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Activate(event, placement, reason);
    const DogChallenge& dog = GetOwn(event);
    // Usually, CheckIfDue() has already chosen a distance, to check that the city has enough levels left for it.
    if (!distance.IsModified()) distance.SetValue(ChooseRandomDistance(dog));
    const int levelIndex = KeepAwayFromGates(GetUserProgress().GetMaxLevel() + distance.GetValue());   // may change it by one level
    SetLevel({GetUserProgress().GetMaxWorld(), levelIndex});
    Assert::IsFalse(GetRewarded(), "The player already has the new dog's gift");
    cachedBundleId.SetValue(dog.GetRewardBundleId());   // the event may disappear from the calendar before the player gets the gift
    ReportPlacement();
    dogChallengeChanged();
}

// Reports to analytics how far ahead the new dog waits, and what the player is doing when it appears.
void DogChallengeSetting::ReportPlacement() const {
    const std::string& screen = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName();
    AnalyticsDogData data;
    data.SetCurrentScreen(screen).SetLevelDistance(levelIndex.GetValue() - GetUserProgress().GetMaxLevel());
    const bool isPlayingLevel = screen == "ZuzivazScene";
    if (isPlayingLevel) {
        const auto playedLevel = GetPlayer().GetNonPersistent().GetSelectedWorldLevelIndex();
        data.SetCurrentPlayingAbsLevel(GetUserProgress().GetConfiguration().GetAbsoluteLevelIndex(playedLevel) + 1);
    }
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDogPlaced(std::move(data));
}

// Players who have reached the dog in time get the gift, even if the map hasn't shown it.
void DogChallengeSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    const std::optional<Bundle> reward = GrantReward();
    if (reward) GetUserProgress().GetLateGifts().ShowLater(*reward, GiftType::Dog);
    EventSetting::Deactivate(event, placement, reason);
    dogChallengeChanged();
}

// Returns true if the next dog may appear, although the event isn't over yet.
bool DogChallengeSetting::CanDisableConfigurable(const CorvexConfigurable& event) const {
    const bool isDogMissing = IsConfigurableActive() && !IsPlaced();   // the event has begun on another phone
    return isDogMissing || (IsReached() && GetRewarded()) || EventSetting::CanDisableConfigurable(event);
}

// In this event, a dog waits at a level ahead of the player. Reports each won level to analytics, and whether the player has
// reached the dog by winning it.
void DogChallengeSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    const DogChallenge* event = GetCurrentConfig();
    if (leaveType != LeaveLevelType::Win || !IsConfigurableActive() || !event) return;
    // The distance is 1 if the dog waits at the next level. That level will be unlocked after this function.
    const bool isDogReached = GetAbsoluteDistance() <= 1;
    AdditionalData data;
    data["eventProgression.dogChallenge.reached"] = isDogReached;
    ReportProgress(*event, /*placement=*/{}, "LevelWon", data);
}

}  // namespace Corvex
