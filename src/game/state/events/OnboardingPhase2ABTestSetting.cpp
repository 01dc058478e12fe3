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

}  // namespace

OnboardingPhase2ABTestSetting::OnboardingPhase2ABTestSetting(UserProgress& progress) : progress(progress) {
    SetName("onboardingPhase2");
    AddSyncedSettings(isInTestGroup);
    AddSettings(mustMoveResults);
}

// Returns whether the player has short cities in this session. Players in their first city can still join the test group. They do
// that here, as soon as their experiments are known. Later, the cities would change in the middle of the game.
bool OnboardingPhase2ABTestSetting::DecideIfCitiesAreShort() {
    const bool canJoin = !hasShortCities && !isInTestGroup.GetValue() && progress.GetMaxWorld() == 0;
    if (canJoin && DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().HasOnboardingPhase2Experiment()) {
        isInTestGroup.SetValue(true);
        hasShortCities = true;
        ClearCachedCities();
    }
    return hasShortCities;
}

// The test group has short cities. The configuration can move players to this group, or out of it, after they have finished the
// first city. Their results are moved at the next start, in Init().
void OnboardingPhase2ABTestSetting::UpdateEventStatus() {
    const auto isMeantForTestGroup = FindConfigValue(&ConfigurationDelta::onbPh2Status);
    if (!isMeantForTestGroup || *isMeantForTestGroup == isInTestGroup.GetValue()) return;
    const bool hasFinishedFirstCity = progress.GetCurrentLevelNumber() > levelsOfFirstCity;
    if (!hasFinishedFirstCity) return;
    isInTestGroup.SetValue(*isMeantForTestGroup);
    mustMoveResults.SetValue(true);
}

// If the player's group has changed, moves their results to the corresponding levels.
void OnboardingPhase2ABTestSetting::Init() {
    hasShortCities = isInTestGroup.GetValue();
    if (!mustMoveResults.GetValue()) return;
    MoveResults();
    mustMoveResults.SetValue(false);
    MainThreadDispatcher::Enqueue([] {   // replaces the backend's copy, which still has the results in the old cities
        GetPlayer().StartSaving();
        GetPlayer().GetCloudSync().SyncProgress({}, /*force=*/true, /*isThirdPartyLogin=*/false, /*forceOverride=*/true);
    });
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

// Moves the results of the first city to three short cities, or back if the player has left the test group. The results of later
// cities move by two places. Players who haven't finished the first city never change their group, see UpdateEventStatus().
void OnboardingPhase2ABTestSetting::MoveResults() {
    const bool willBeSplit = isInTestGroup.GetValue();
    const bool hasFinishedFirstCity = progress.GetMaxWorld() >= (willBeSplit ? 1 : shortCityCount);
    if (!hasFinishedFirstCity || !DoesTestSplitFirstCity()) return;
    const int cityOffset = willBeSplit ? additionalCities : -additionalCities;
    if (willBeSplit) {
        SplitFirstCity();
    } else {
        JoinShortCities();
    }
    progress.RenumberCity(cityOffset);
    DogChallengeSetting& dog = progress.GetEvent<DogChallengeSetting>();
    if (dog.IsPlaced()) dog.SetLevel({dog.GetLevel().worldIndex + cityOffset, dog.GetLevel().levelIndex});
    ClearCachedCities();
    progress.UnlockAllProgressBelowMaxLevel();
}

// Distributes the levels and souvenirs of the first city among three cities. The new cities are complete, with open gates.
void OnboardingPhase2ABTestSetting::SplitFirstCity() {
    MoveCities(/*firstCity=*/1, additionalCities);
    WorldSetting& first = progress.GetWorld(0);
    const int souvenirs = first.GetCollection().GetCollectables().GetCount();
    for (int part = 1; part < shortCityCount; ++part) {
        WorldSetting& city = progress.GetWorld(part);
        const int from = souvenirs * part / shortCityCount, end = souvenirs * (part + 1) / shortCityCount;
        MoveAll(first.GetLevels(), part * levelsPerShortCity, city.GetLevels(), 0, levelsPerShortCity);
        MoveAll(first.GetCollection().GetCollectables(), from, city.GetCollection().GetCollectables(), 0, end - from);
        city.GetCollection().SetFirstGateClaimed(true);
        city.GetCollection().SetNextWorldClaimed(true);
    }
}

// Collects the levels and souvenirs of the three short cities in the first one, which is then complete, with open gates. The cities
// after them move up.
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
