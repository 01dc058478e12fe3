#include "game/state/events/OnboardingPhase2ABTestSetting.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/state/events/DogChallengeSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {
namespace {

// Instead of the first city, players in the test group can have three short cities.
constexpr int shortCityCount = 3, levelsPerShortCity = 20;
constexpr int levelsOfFirstCity = shortCityCount * levelsPerShortCity;
constexpr int additionalCities = shortCityCount - 1;

// Returns true if the configuration has three short cities for the test group. Returns false if the group's first city is only
// shorter. In that case, the later cities have the same IDs for all players.
bool DoesTestSplitFirstCity() {
    auto& content = GetConfiguration().contentContainer;
    return content && content->GetShortCities().size() == content->GetCities().size() + additionalCities;
}

// Moves a setting with everything below it, and resets the original.
void Move(Setting<>& from, Setting<>& to) {
    to.SetFromJsonDataLocally(from.GetJsonDataLocally());
    from.Reset();
}

template <class T>
void MoveAll(SettingsList<T>& from, int first, SettingsList<T>& to, int at, int count) {
    for (int i = 0; i < count && from.Has(first + i); ++i) Move(from[first + i], to[at + i]);
}

// Sends the player's state to the backend, where it replaces the old copy. Without `forceOverride`, the backend would refuse the
// state because it differs from the copy, and the player might have to choose one of the two.
void SaveAndOverwriteBackendCopy() {
    GetPlayer().StartSaving();
    GetPlayer().GetCloudSync().SyncProgress({}, /*force=*/true, /*isThirdPartyLogin=*/false, /*forceOverride=*/true);
}

}  // namespace

OnboardingPhase2ABTestSetting::OnboardingPhase2ABTestSetting(UserProgress& progress) : progress(progress) {
    SetName("onboardingPhase2");
    AddSyncedSettings(isInTestGroup);
    AddSettings(mustMoveResults);
}

// In an A/B test, some players have shorter cities. Returns true if the player has them in this session.
bool OnboardingPhase2ABTestSetting::DecideIfCitiesAreShort() {
    JoinTestGroupIfPossible();
    return hasShortCities;
}

// In an A/B test, some players have shorter cities than others. Adds the player to this group if the configuration says so. Players
// can only join in their first city. Later, the cities would change in the middle of the game.
void OnboardingPhase2ABTestSetting::JoinTestGroupIfPossible() {
    if (isInTestGroup.GetValue()) return;   // the player has already joined
    if (hasShortCities) return;             // the player has left the group, but keeps its cities until the next start of the game
    const bool isInFirstCity = progress.GetMaxWorld() == 0;
    if (!isInFirstCity) return;
    const auto& experiments = DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration();
    if (!experiments.HasOnboardingPhase2Experiment()) return;

    isInTestGroup.SetValue(true);
    hasShortCities = true;
    ClearCachedCities();   // the game reads the list of cities again
}

// In an A/B test, some players have shorter cities. The configuration can move a player to this group later, or out of it. But
// MoveResults() can only move the results of a complete city. So the player must have finished the first city. The results are
// moved at the next start, in Init().
void OnboardingPhase2ABTestSetting::UpdateEventStatus() {
    const auto isMeantForTestGroup = FindConfigValue(&ConfigurationDelta::onbPh2Status);
    if (!isMeantForTestGroup || *isMeantForTestGroup == isInTestGroup.GetValue()) return;
    const bool hasFinishedFirstCity = progress.GetCurrentLevelNumber() > levelsOfFirstCity;
    if (!hasFinishedFirstCity) return;
    isInTestGroup.SetValue(*isMeantForTestGroup);
    mustMoveResults.SetValue(true);
}

// Called when the game starts. An A/B test compares two groups of players, and the test group has shorter cities. A player can be
// moved to the other group during the game, but their cities only change at the next start. This function then moves the player's
// results to the corresponding levels of the new cities.
void OnboardingPhase2ABTestSetting::Init() {
    hasShortCities = isInTestGroup.GetValue();
    if (!mustMoveResults.GetValue()) return;   // the player is still in the same group
    MoveResults();
    mustMoveResults.SetValue(false);
    // The backend's copy still has the results in the old cities. It is replaced a moment later, because the player's state is
    // still being loaded now.
    MainThreadDispatcher::Enqueue(SaveAndOverwriteBackendCopy);
}

void OnboardingPhase2ABTestSetting::ResetOnSync() {
    hasShortCities = isInTestGroup.GetValue();
    mustMoveResults.SetValue(false);
    ClearCachedCities();
}

void OnboardingPhase2ABTestSetting::ClearCachedCities() {
    auto& content = GetConfiguration().contentContainer;
    if (content) content->ClearCachedRunningCities();
}

// --- Levels, souvenirs and gates

// Called when the game starts, if the player was moved to the other group of an A/B test. The test group can have three short
// cities instead of the first city. Moves the player's results to the cities of their new group. All later cities get other
// numbers.
void OnboardingPhase2ABTestSetting::MoveResults() {
    const bool getsShortCities = isInTestGroup.GetValue();
    // All levels of the replaced cities count as won after this function. So only move players who have finished these cities.
    const int replacedCityCount = getsShortCities ? 1 : shortCityCount;
    const bool hasFinishedReplacedCities = progress.GetMaxWorld() >= replacedCityCount;
    // In some configurations, the test group's first city is only shorter. Then the cities keep their numbers.
    if (!hasFinishedReplacedCities || !DoesTestSplitFirstCity()) return;
    if (getsShortCities) {
        SplitFirstCity();
        RenumberCurrentCity(additionalCities);
    } else {
        JoinShortCities();
        RenumberCurrentCity(-additionalCities);
    }
    ClearCachedCities();
    progress.UnlockProgressUpToMaxLevel();
}

// Called when the cities before the player's city were split or joined, which has changed its number by `offset`.
void OnboardingPhase2ABTestSetting::RenumberCurrentCity(int offset) {
    progress.RenumberCity(offset);
    // The dog of the dog challenge waits in the same city, unless the player has already reached it.
    DogChallengeSetting& dog = progress.GetEvent<DogChallengeSetting>();
    if (dog.IsPlaced()) dog.SetLevel({dog.GetLevel().worldIndex + offset, dog.GetLevel().levelIndex});
}

// Distributes the levels and souvenirs of the first city among three cities. The player has finished the first city, so its gates
// are already open. Opens those of the two new cities, too.
void OnboardingPhase2ABTestSetting::SplitFirstCity() {
    MoveCities(/*firstCity=*/1, additionalCities);
    WorldSetting& first = progress.GetWorld(0);
    const int souvenirCount = first.GetCollection().GetCollectables().GetCount();
    for (int part = 1; part < shortCityCount; ++part) {
        WorldSetting& city = progress.GetWorld(part);
        const int begin = souvenirCount * part / shortCityCount, end = souvenirCount * (part + 1) / shortCityCount;
        MoveAll(first.GetLevels(), part * levelsPerShortCity, city.GetLevels(), 0, levelsPerShortCity);
        MoveAll(first.GetCollection().GetCollectables(), begin, city.GetCollection().GetCollectables(), 0, end - begin);
        city.GetCollection().SetFirstGateClaimed(true);
        city.GetCollection().SetNextWorldClaimed(true);
    }
}

// Called when the player leaves an A/B test in which three short cities have replaced the first city. Moves the levels and
// souvenirs of these cities back to the first one. The player has won all these levels, so all gates are open.
void OnboardingPhase2ABTestSetting::JoinShortCities() {
    CollectionSetting& collection = progress.GetWorld(0).GetCollection();
    for (int part = 1; part < shortCityCount; ++part) {
        WorldSetting& city = progress.GetWorld(part);
        auto& souvenirs = city.GetCollection().GetCollectables();
        MoveAll(city.GetLevels(), 0, progress.GetWorld(0).GetLevels(), part * levelsPerShortCity, levelsPerShortCity);
        MoveAll(souvenirs, 0, collection.GetCollectables(), part * souvenirs.GetCount(), souvenirs.GetCount());
        city.Reset();
    }
    collection.SetFirstGateClaimed(true);
    collection.SetSecondGateClaimed(true);
    collection.SetNextWorldClaimed(true);
    MoveCities(/*firstCity=*/shortCityCount, -additionalCities);
}

// Moves the results of a city and of all later cities by `offset` places. Starts with the city whose new place is free, so that no
// results are overwritten. The list grows if cities move beyond its end.
void OnboardingPhase2ABTestSetting::MoveCities(int firstCity, int offset) {
    const int end = progress.GetWorlds().GetCount();
    if (offset > 0) {
        for (int i = end - 1; i >= firstCity; --i) Move(progress.GetWorld(i), progress.GetWorld(i + offset));
    } else {
        for (int i = firstCity; i < end; ++i) Move(progress.GetWorld(i), progress.GetWorld(i + offset));
    }
}

}  // namespace Corvex
