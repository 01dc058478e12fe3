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
#include "game/words/UsualCity.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;

namespace {

int DrawDistance(const DogChallenge& event) {
    return Engine::Random::Range(event.levelOffsetMin, event.levelOffsetMax);
}

// Not on the two levels behind a gate.
int KeepFromGates(int levelIndex) {
    switch ((levelIndex + 1) % UsualCity::levelsPerGate) {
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
    return IsPlaced() && GetLevel() <= GetUserProgress().GetMax() && !GetUserProgress().IsElsewhere();
}

std::string DogChallengeSetting::GetRewardBundleId() const {
    const DogChallenge* event = GetCurrentConfig();
    return event && !event->GetRewardBundleId().empty() ? event->GetRewardBundleId() : cachedBundleId.GetValue();
}

// Written together with the mark that it was given.
std::optional<Bundle> DogChallengeSetting::GrantReward() {
    if (!IsReached() || GetRewarded()) return {};
    std::optional<Bundle> reward = GetUserProgress().GetConfiguration().GetBundleById(GetRewardBundleId());
    if (!reward) return {};
    BundleContents::RandomizeGoods(*reward, GetPlayer(), 0);
    GetPlayer().GetConsumables().GrantUnseen({ItemAction::Bonus, ItemReceivedReason::Dog, ItemReceivedReasonGroup::Dog}, *reward);
    SetRewarded(true);
    return reward;
}

// --- Coming and going

bool DogChallengeSetting::CanShowConfigurable(const CorvexConfigurable& event) {
    const int drawn = DrawDistance(GetOwn(event));
    const bool isInHisCity = !GetUserProgress().GetEOCWorld().GetUnlocked() && !GetUserProgress().IsElsewhere();
    if (!isInHisCity || drawn + GetUserProgress().GetMaxLevel() + 1 > UsualCity::levels) return false;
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

// Who came in time has his gift, also if the map never came to show it.
void DogChallengeSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    LateGifts& late = GetUserProgress().GetLateGifts();
    if (const auto reward = GrantReward()) {
        late.Add(*reward, GiftType::Dog);
    } else if (IsReached() && !GetRewarded()) {
        late.Owe({GetRewardBundleId(), GiftType::Dog, ItemReceivedReason::Dog, ItemReceivedReasonGroup::Dog});
        SetRewarded(true);   // also should the event go on
    }
    EventSetting::Deactivate(event, placement, reason);
    dogChallengeChanged();
}

void DogChallengeSetting::GoOn(const CorvexConfigurable& event) {
    EventSetting::GoOn(event);
    dogChallengeChanged();
}

bool DogChallengeSetting::CanDisableConfigurable(const CorvexConfigurable& event) const {
    return (IsReached() && GetRewarded()) || EventSetting::CanDisableConfigurable(event);
}

// Levels are counted before the next one unlocks.
void DogChallengeSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    const DogChallenge* event = GetCurrentConfig();
    if (leaveType != LeaveLevelType::Win || !IsConfigurableActive() || !event) return;
    AdditionalData data;
    data["eventProgression.dogChallenge.reached"] = GetAbsoluteDistance() <= 1;
    UpdateEventState(*event, {}, "LevelWon", data);
}

}  // namespace Corvex
