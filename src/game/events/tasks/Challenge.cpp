#include "game/events/tasks/Challenge.h"

#include "engine/core/Enum.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/events/Challenges.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

DailyChallengeSetting& Challenge::GetSetting() const {
    return GetPlayer().GetProgress().GetDailyChallenges()[difficulty];
}

ChallengeType Challenge::GetType() const {
    return Engine::FromName<ChallengeType>(GetSetting().GetType()).value_or(ChallengeType::None);
}
int Challenge::GetGoalAmount() const { return GetSetting().GetGoalAmount(); }
int Challenge::GetCollected() const { return GetSetting().GetCollected(); }
bool Challenge::IsDayOver() const { return GetSetting().GetDepleted(); }
void Challenge::SetDayOver() { GetSetting().SetDepleted(true); }
bool Challenge::GetClaimed() const { return GetSetting().GetClaimed(); }

// Starts a new daily task. A task is depleted when its day is over.
void Challenge::Init(ChallengeType type, int goalAmount) {
    DailyChallengeSetting& setting = GetSetting();
    setting.SetGoalAmount(goalAmount);
    setting.SetType(Engine::ToName(type));
    setting.SetDepleted(false);
    setting.SetClaimed(false);
    setting.SetCollected(0);
    unsavedProgress = 0;
}

// Counts something that the player has done, if this task is about it. ApplyProgress() saves it, usually at the end of a level.
void Challenge::IncreaseProgress(ChallengeType type, int amount) {
    if (type == GetType() && !IsDayOver() && !Challenges::blockDailyChallengeProgress) unsavedProgress += amount;
}

void Challenge::ApplyProgress() {
    if (unsavedProgress != 0 && !IsDayOver()) GetSetting().SetCollected(GetCollected() + unsavedProgress);
    unsavedProgress = 0;
}

void Challenge::TrackCurrentProgress() const {
    if (GetClaimed() || IsDayOver()) return;
    using namespace AnalyticsDataDispatching;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireChallengeProgress(Challenges::ToRecord(*this));
}

}  // namespace Corvex::Zuzivaz
