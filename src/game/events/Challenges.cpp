#include "game/events/Challenges.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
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

// Some daily tasks ask the player to win blue stars, which they only get during a tournament. Returns true if the tournament runs
// for most of the day, so that the player has enough time for such a task.
bool HasBlueStarsToday() {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar);
    const Engine::UtcTime start = tournament.GetStartDate(), end = tournament.GetEndDate(), now = Engine::Clock::GetUtc();
    // If there is no tournament, its dates have their default values.
    const bool hasTournament = start != TournamentData().GetStartDate() && end != TournamentData().GetEndDate();
    if (!hasTournament) return false;
    const bool hasStartedOrStartsSoon = start <= now + std::chrono::hours(4);
    const bool lastsLongEnough = end >= now + std::chrono::hours(20);
    return hasStartedOrStartsSoon && lastsLongEnough;
}

// Some daily tasks ask the player to win a number of stars in the levels of the cities. Returns true if there are still more stars
// to win than the hardest of these tasks needs.
bool HasEnoughStarsLeft(const DynamicChallenge& task) {
    const int cityCount = static_cast<int>(GetConfiguration().GetCities(/*releasedContentOnly=*/true).size());
    const int starsLeft = cityCount * starsOfCity - GetPlayer().GetProgress().GetStarCount();
    const int starsForHardestTask = task.goals.back();
    return starsLeft > starsForHardestTask;   // not `>=`, because a task never needs the very last star
}

// Each day, the player gets new tasks, for example to win some levels. Returns true if they can complete this task today.
bool IsCurrentlyPossible(const DynamicChallenge& task) {
    UserProgress& progress = GetPlayer().GetProgress();
    const ChallengeType type = GetType(task);
    const bool isComplete = type != ChallengeType::None && task.goals.size() >= difficulties;
    if (!isComplete) return false;   // the configuration is faulty
    const bool isLevelReached = progress.GetMax() >= GetLevel(task);   // each task has a level that unlocks it
    if (!isLevelReached) return false;
    // For a task with certain tiles, the player has to choose levels with these tiles. They can't do that in the Lantern Festival.
    const bool isInLanternFestival = progress.GetEOCWorld().GetUnlocked();
    if (AsksForTiles(task) && isInLanternFestival) return false;
    if (type == ChallengeType::Stars) return HasEnoughStarsLeft(task);
    if (type == ChallengeType::BlueStars) return HasBlueStarsToday();
    return true;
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

// Runs when the game starts. Loads the player's daily tasks, and prepares everything that can change them later.
Engine::Routine Challenges::BeginWhenPlayerIsLoaded() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    dailyChallenges.clear();
    for (int difficulty = 0; difficulty < difficulties; ++difficulty) {
        dailyChallenges.push_back(std::make_shared<Challenge>(difficulty));
    }
    CountSpentGoods();
    GetPlayer().GetProgress().MaxLevelChanged().Add(this, &Challenges::OnMaxLevelChanged);   // a certain level unlocks the tasks
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &Challenges::ActivateTimedEvents);
    GetPlayer().GetCloudSync().serverProgressApplied.Add(this, &Challenges::OnServerProgressApplied);
    ActivateTimedEvents();
    co_await Engine::NextFrame{};   // analytics starts after the player was loaded, and would miss the new tasks
    isPlayerLoaded = true;
    StartOrRenewTasks();
}

// Some daily tasks ask the player to spend gold, boosters or power-ups. From now on, counts these goods whenever they change.
void Challenges::CountSpentGoods() {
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
}

void Challenges::OnMaxLevelChanged(Setting<>&) {
    ActivateTimedEvents();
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

// Each day, the player has three tasks: an easy one (difficulty 0), a harder one and a hard one. Replaces one of them with a random
// task. If none is possible, the player has fewer tasks for now.
void Challenges::ReplaceTask(int difficulty) {
    Challenge& task = *dailyChallenges[difficulty];
    const std::vector<const DynamicChallenge*> candidates = FindPossibleTasks(difficulty);
    if (candidates.empty()) {
        task.GetSetting().Reset();   // removes the old task
        return;
    }
    const DynamicChallenge& newTask = *candidates[Engine::Random::Range(0, static_cast<int>(candidates.size()))];
    const int goal = newTask.goals[difficulty];   // for example, how many levels the player has to win
    task.Init(GetType(newTask), goal);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireChallengeStarted(ToRecord(task));
}

// The player has three daily tasks, one of each difficulty. Returns the tasks that can replace the one of this difficulty. They
// must be different from the other two.
std::vector<const DynamicChallenge*> Challenges::FindPossibleTasks(int difficulty) const {
    std::vector<const DynamicChallenge*> tasks;
    for (const DynamicChallenge& task : GetConfiguration().GetDynamicChallenges()) {
        const bool isTaken = std::ranges::any_of(dailyChallenges, [&](const auto& other) {
            return other->GetDifficulty() != difficulty && other->GetType() == GetType(task);
        });
        if (!isTaken && IsCurrentlyPossible(task)) tasks.push_back(&task);
    }
    return tasks;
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
    IncreaseProgress(type, spent);
    ApplyDailyChallengeProgress();   // saves the new progress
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
    // Some rewards are filled with random goods. Gifts with souvenirs get fewer of these goods, but this reward has no souvenirs.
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
