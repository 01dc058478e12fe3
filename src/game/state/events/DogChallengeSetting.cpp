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

int DrawDistance(const DogChallenge& event) {
    return Engine::Random::Range(event.levelOffsetMin, event.levelOffsetMax);
}

// Moves the dog if its level is one of the first two after a gate.
int KeepFromGates(int levelIndex) {
    switch ((levelIndex + 1) % StandardCity::levelsPerGate) {
        case 1: return levelIndex - 1;
        case 2: return levelIndex + 1;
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
    return IsPlaced() && GetLevel() <= GetUserProgress().GetMax() && !GetUserProgress().IsInSubstituteCity();
}

std::string DogChallengeSetting::GetRewardBundleId() const {
    const DogChallenge* event = GetCurrentConfig();
    return event && !event->GetRewardBundleId().empty() ? event->GetRewardBundleId() : cachedBundleId.GetValue();
}

// The goods and `rewarded` are saved at the same time, so the reward can't be granted twice.
std::optional<Bundle> DogChallengeSetting::GrantReward() {
    if (!IsReached() || GetRewarded()) return {};
    std::optional<Bundle> reward = GetUserProgress().GetConfiguration().GetBundleById(GetRewardBundleId());
    if (!reward) return {};
    BundleContents::RandomizeGoods(*reward, GetPlayer(), 0);
    GetPlayer().GetConsumables().GrantUnseen({ItemAction::Bonus, ItemReceivedReason::Dog, ItemReceivedReasonGroup::Dog}, *reward);
    SetRewarded(true);
    return reward;
}

// --- Start and end

bool DogChallengeSetting::CanShowConfigurable(const CorvexConfigurable& event) {
    const int drawn = DrawDistance(GetOwn(event));
    const bool isInOwnCity = !GetUserProgress().GetEOCWorld().GetUnlocked() && !GetUserProgress().IsInSubstituteCity();
    if (!isInOwnCity || drawn + GetUserProgress().GetMaxLevel() + 1 > StandardCity::levels) return false;
    distance.SetValue(drawn);
    return EventSetting::CanShowConfigurable(event);
}

void DogChallengeSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Activate(event, placement, reason);
    const DogChallenge& dog = GetOwn(event);
    if (!distance.IsModified()) distance.SetValue(DrawDistance(dog));
    SetLevel({GetUserProgress().GetMaxWorld(), KeepFromGates(GetUserProgress().GetMaxLevel() + distance.GetValue())});
    Assert::IsFalse(GetRewarded(), "!Rewarded");
    cachedBundleId.SetValue(dog.GetRewardBundleId());
    FirePlaced();
    dogChallengeChanged();
}

void DogChallengeSetting::FirePlaced() const {
    const std::string& screen = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName();
    AnalyticsDogData data;
    data.SetCurrentScreen(screen).SetLevelDistance(levelIndex.GetValue() - GetUserProgress().GetMaxLevel());
    if (screen == "ZuzivazScene") {
        const auto played = GetPlayer().GetNonPersistent().GetSelectedWorldLevelIndex();
        data.SetCurrentPlayingAbsLevel(GetUserProgress().GetConfiguration().GetAbsoluteLevelIndex(played) + 1);
    }
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDogPlaced(std::move(data));
}

// Players who have reached the dog in time get the gift, even if the map hasn't shown it.
void DogChallengeSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    LateGifts& late = GetUserProgress().GetLateGifts();
    if (const auto reward = GrantReward()) {
        late.Add(*reward, GiftType::Dog);
    } else if (IsReached() && !GetRewarded()) {
        late.Owe({GetRewardBundleId(), GiftType::Dog, ItemReceivedReason::Dog, ItemReceivedReasonGroup::Dog});
        SetRewarded(true);   // prevents a second gift if the event resumes
    }
    EventSetting::Deactivate(event, placement, reason);
    dogChallengeChanged();
}

void DogChallengeSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);
    dogChallengeChanged();
}

bool DogChallengeSetting::CanDisableConfigurable(const CorvexConfigurable& event) const {
    return (IsReached() && GetRewarded()) || EventSetting::CanDisableConfigurable(event);
}

// This is called before the next level is unlocked. So the player has reached the dog if the distance is 1.
void DogChallengeSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    const DogChallenge* event = GetCurrentConfig();
    if (leaveType != LeaveLevelType::Win || !IsConfigurableActive() || !event) return;
    AdditionalData data;
    data["eventProgression.dogChallenge.reached"] = GetAbsoluteDistance() <= 1;
    UpdateEventState(*event, {}, "LevelWon", data);
}

}  // namespace Corvex
