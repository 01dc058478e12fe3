#include "game/events/Challenges.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/liveops/TournamentData.h"
#include "game/events/DailyReset.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/DogChallengeSetting.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/CloudSync.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using CommandLibrary::Commands;

REGISTER_COMPONENT(Challenges)

namespace {

constexpr int difficulties = 3;   // the player has one task of each
constexpr int starsOfCity = 180;

ChallengeType GetType(const DynamicChallenge& goal) {
    return Engine::FromName<ChallengeType>(goal.challengeType).value_or(ChallengeType::None);
}
WorldLevelIndex GetLevel(const DynamicChallenge& goal) { return {goal.minWorld - 1, goal.minLevel - 1}; }

// Returns true for tasks that need levels with certain tiles. Players can choose such levels in cities, but not in the Lantern
// Festival after the last city.
bool AsksForTiles(const DynamicChallenge& goal) {
    const ChallengeType type = GetType(goal);
    return type == ChallengeType::Teddies || type == ChallengeType::Trunks || type == ChallengeType::GoldTiles;
}

// Whether players can get a daily task for the blue star tournament. The tournament must be running, or start within the next
// 4 hours, and must not end in the next 20 hours. So it runs for at least 16 of these 20 hours. If there is no tournament, its
// dates have their default values.
bool HasBlueStarsToday() {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar);
    const Engine::UtcTime start = tournament.GetStartDate(), end = tournament.GetEndDate(), now = Engine::Clock::GetUtc();
    if (start == TournamentData().GetStartDate() || end == TournamentData().GetEndDate()) return false;
    return start <= now + std::chrono::hours(4) && end >= now + std::chrono::hours(20);
}

// Returns true if the player has reached the task's level, and can complete the task today.
bool IsCurrentlyPossible(const DynamicChallenge& task) {
    UserProgress& progress = GetPlayer().GetProgress();
    const ChallengeType type = GetType(task);
    if (type == ChallengeType::None || task.goals.size() < difficulties) return false;   // there must be a goal for each difficulty
    if (progress.GetMax() < GetLevel(task)) return false;
    const bool isInLanternFestival = progress.GetEOCWorld().GetUnlocked();
    if (AsksForTiles(task) && isInLanternFestival) return false;   // the player can't choose levels with these tiles there
    if (type == ChallengeType::Stars) {
        const int allStars = starsOfCity * static_cast<int>(GetConfiguration().GetCities(/*releasedContentOnly=*/true).size());
        const int starsLeft = allStars - progress.GetStarCount();
        const int starsForHardestTask = task.goals.back();
        const bool hasStarsToSpare = starsLeft > starsForHardestTask;   // a rule of the game: tasks never need the last star
        return hasStarsToSpare;
    }
    return type != ChallengeType::BlueStars || HasBlueStarsToday();
}

LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }

}  // namespace

// --- Start

// Returns the level that unlocks the daily tasks: the configured level, or the lowest level that any task requires.
WorldLevelIndex Challenges::GetMinLevel() {
    const auto world = FindConfigValue(&ConfigurationDelta::challengesMinWorld);
    const auto level = FindConfigValue(&ConfigurationDelta::challengesMinLevel);
    if (world && level) return {*world - 1, *level - 1};   // the configuration counts from 1
    std::optional<WorldLevelIndex> lowest;
    for (const DynamicChallenge& goal : GetConfiguration().GetDynamicChallenges()) {
        if (!lowest || GetLevel(goal) < *lowest) lowest = GetLevel(goal);
    }
    return lowest.value_or(WorldLevelIndex());
}

int Challenges::GetMinDailyChallengesAbsLevelIndex() { return GetConfiguration().GetAbsoluteLevelIndex(GetMinLevel()); }

bool Challenges::IsMinDailyChallengesLevelReached() { return GetPlayer().GetProgress().GetMax() >= GetMinLevel(); }

// Creates the daily tasks, and from then on counts what the player spends, because some tasks ask for that.
Engine::Routine Challenges::BeginWhenPlayerIsLoaded() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    dailyChallenges.clear();
    for (int difficulty = 0; difficulty < difficulties; ++difficulty) {
        dailyChallenges.push_back(std::make_shared<Challenge>(difficulty));
    }
    UserConsumables& goods = GetPlayer().GetConsumables();
    lastGold = goods.GetGold();
    lastBoosters = goods.GetTotalBoostCount();
    lastPowerUps = goods.GetTotalPowerUpCount();
    goods.GoldChanged().Add(*this, [this](Setting<>&) {
        CountSpent(ChallengeType::UseGold, lastGold, GetPlayer().GetConsumables().GetGold());
    });
    goods.boostChanged.Add(*this, [this](Setting<>&) {
        CountSpent(ChallengeType::UseBoost, lastBoosters, GetPlayer().GetConsumables().GetTotalBoostCount());
    });
    goods.powerUpChanged.Add(*this, [this](Setting<>&) {
        CountSpent(ChallengeType::UsePowerUp, lastPowerUps, GetPlayer().GetConsumables().GetTotalPowerUpCount());
    });
    GetPlayer().GetProgress().MaxLevelChanged().Add(this, &Challenges::OnMaxLevelChanged);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &Challenges::ActivateTimedEvents);
    GetPlayer().GetCloudSync().serverProgressApplied.Add(this, &Challenges::OnServerProgressApplied);
    ActivateTimedEvents();
    co_await Engine::NextFrame{};   // analytics starts after the player was loaded, and would miss the new tasks
    isPlayerLoaded = true;
    StartOrRenewTasks();
}

void Challenges::OnMaxLevelChanged(Setting<>&) {
    ActivateTimedEvents();
    if (!startedDailies) StartRoutine(BeginAfterLevel());
}

// Starts the daily tasks when the player has left the level that unlocks them. Progress in that level doesn't count for the tasks.
Engine::Routine Challenges::BeginAfterLevel() {
    co_await Engine::While{[] { return DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene"; }};
    if (!startedDailies) StartOrRenewTasks();
}

void Challenges::OnFocus(bool hasFocus) {
    if (hasFocus && GetPlayer().IsInitialized()) ActivateTimedEvents();
}

void Challenges::ActivateTimedEvents() {
    const auto events = DataFramework::Get<EventManager>();
    Commands::RunOn(events->TryActivateEvent(GetPlayer().GetProgress().GetEvent<DogChallengeSetting>()), *this);
    Commands::RunOn(events->TryActivateEvent(GetWheel()), *this);
}

void Challenges::OnServerProgressApplied() {
    StartOrRenewTasks();
    GetWheel().UpdateSpinLeftToday();
}

// --- Daily reset

void Challenges::OnUpdate() {
    if (startedDailies && GetPlayer().GetProgress().GetDailyChallengeSecondsLeft() <= 0) StartOrRenewTasks();
    if (isPlayerLoaded && GetWheel().IsConfigurableActive()) GetWheel().UpdateDailySpin();
}

// Gives the player daily tasks, if they have reached the level that unlocks them. Each day, new tasks replace the old ones.
void Challenges::StartOrRenewTasks() {
    if (!IsMinDailyChallengesLevelReached()) return;
    startedDailies = true;
    UserProgress& progress = GetPlayer().GetProgress();
    const bool isDayOver = progress.GetDailyChallengeSecondsLeft() <= 0;
    if (isDayOver) progress.SetDailyChallengeSecondsLeft(GetSecondsToReset());
    UpdateDailyChallenges(isDayOver);
}

// The player has three daily tasks. Replaces those that are over, and those that are missing because there was no suitable task
// before. Completed tasks stay until the player has claimed their reward.
void Challenges::UpdateDailyChallenges(bool isDayOver) {
    for (const auto& task : dailyChallenges) {
        if (isDayOver) task->SetDayOver();
        const bool isRewardWaiting = task->IsReached() && !task->GetClaimed();
        const bool isOver = task->IsDayOver() && !isRewardWaiting;
        const bool isMissing = task->GetType() == ChallengeType::None;
        if (isOver || isMissing) ReplaceTask(task->GetDifficulty());
    }
    dailyChallengesChanged();
}

// The player has three tasks: an easy one (difficulty 0), a harder one and a hard one. Replaces one of them with a random task of a
// type that the others don't have. If there is no such task, the place stays empty for now.
void Challenges::ReplaceTask(int difficulty) {
    std::vector<const DynamicChallenge*> candidates;
    for (const DynamicChallenge& goal : GetConfiguration().GetDynamicChallenges()) {
        const bool isTaken = std::ranges::any_of(dailyChallenges, [&](const auto& other) {
            return other->GetDifficulty() != difficulty && other->GetType() == GetType(goal);
        });
        if (!isTaken && IsCurrentlyPossible(goal)) candidates.push_back(&goal);
    }
    if (candidates.empty()) {
        dailyChallenges[difficulty]->GetSetting().Reset();
        return;
    }
    const DynamicChallenge& goal = *candidates[Engine::Random::Range(0, static_cast<int>(candidates.size()))];
    dailyChallenges[difficulty]->Init(GetType(goal), goal.goals[difficulty]);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireChallengeStarted(ToRecord(*dailyChallenges[difficulty]));
}

// --- Progress

void Challenges::IncreaseProgress(ChallengeType type, int amount) {
    for (const auto& challenge : dailyChallenges) challenge->IncreaseProgress(type, amount);
    if (type == ChallengeType::BlueStars && amount > 0) IncreaseSpinWheelStars(amount);
}

void Challenges::IncreaseSpinWheelStars(int amount) {
    if (GetWheel().IsActive()) GetWheel().SetStarsForSpinCollected(GetWheel().GetStarsForSpinCollected() + amount);
}

void Challenges::ApplyDailyChallengeProgress() {
    for (const auto& challenge : dailyChallenges) challenge->ApplyProgress();
}

void Challenges::TrackDailyChallengeProgresses() const {
    for (const auto& challenge : dailyChallenges) challenge->TrackCurrentProgress();
}

// Some of the player's daily tasks are to spend gold, boosters or power-ups. Called when the player has more or less of these goods
// than before. If they have less, that counts for the tasks of this type.
void Challenges::CountSpent(ChallengeType type, int& lastAmount, int amount) {
    const int spent = lastAmount - amount;
    lastAmount = amount;
    if (spent <= 0) return;   // the player has received goods
    // If the player's progress from another device replaces the progress on this one, goods can disappear without being spent.
    const bool isStateReplaced = GetPlayer().GetCloudSync().isTakingOver;
    if (isStateReplaced) return;
    IncreaseProgress(type, spent);
    ApplyDailyChallengeProgress();
    onProgressBySpending();   // updates the button for the daily tasks
}

bool Challenges::HasDailyChallenges() const {
    return std::ranges::any_of(dailyChallenges, [](auto& each) { return each->GetType() != ChallengeType::None; });
}

int Challenges::GetClaimableDailyChallengeCount() const {
    return static_cast<int>(std::ranges::count_if(dailyChallenges, [](auto& each) { return each->IsClaimable(); }));
}

// Grants and returns the task's reward. The reward and the claimed mark must change in the same frame, so that they are saved
// together.
std::optional<Bundle> Challenges::Claim(Challenge& challenge) {
    const auto& rewardIds = GetConfiguration().ui.challenges.productIds;
    const std::size_t difficulty = challenge.GetDifficulty();
    auto reward = difficulty < rewardIds.size() ? GetConfiguration().GetBundleById(rewardIds[difficulty]) : std::nullopt;
    if (!reward || !challenge.IsClaimable()) return {};
    challenge.GetSetting().SetClaimed(true);
    BundleContents::RandomizeGoods(*reward, GetPlayer(), /*souvenirCount=*/0);
    GetPlayer().GetConsumables().UpdateVirtualGoods(
        {ItemAction::Bonus, ItemReceivedReason::Challenge, ItemReceivedReasonGroup::Challenge}, &*reward);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireChallengeClaimed(ToRecord(challenge));
    UpdateDailyChallenges(/*isDayOver=*/false);
    return reward;
}

AnalyticsChallengeData Challenges::ToRecord(const Challenge& challenge) {
    AnalyticsChallengeData record;
    record.SetType(Engine::ToName(challenge.GetType())).SetLevel(challenge.GetDifficulty());
    record.SetProgress(challenge.GetCollected()).SetGoalAmount(challenge.GetGoalAmount());
    return record;
}

}  // namespace Corvex::Zuzivaz
