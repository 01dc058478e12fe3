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

// Some entries of a list: `count` of them, beginning with the index `first`.
template <class T>
struct ListPart {
    SettingsList<T>& list;
    int first = 0;
    int count = 0;
};

// Moves entries to another list. The first of them gets the index `newFirst`.
template <class T>
void MoveAll(ListPart<T> from, SettingsList<T>& to, int newFirst) {
    for (int i = 0; i < from.count && from.list.Has(from.first + i); ++i) Move(from.list[from.first + i], to[newFirst + i]);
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

// In an A/B test, some players have shorter cities than others. Adds the player to this group if the configuration says so, and if
// they are still in their first city. Players in later cities can only change their group in UpdateEventStatus().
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

// Called when the player taps "Play" on the title screen. In an A/B test, a group of players has shorter cities. The configuration
// can move the player to this group, or out of it. Their cities only change at the next start of the game, in Init().
void OnboardingPhase2ABTestSetting::UpdateEventStatus() {
    const std::optional<bool> belongsToTestGroup = FindConfigValue(&ConfigurationDelta::onbPh2Status);
    const bool hasGroupChanged = belongsToTestGroup && *belongsToTestGroup != isInTestGroup.GetValue();
    if (!hasGroupChanged) return;
    // The levels of the first city are replaced. So players only change their group after they have won all of them.
    const bool hasFinishedFirstCity = progress.GetCurrentLevelNumber() > levelsOfFirstCity;
    if (!hasFinishedFirstCity) return;
    isInTestGroup.SetValue(*belongsToTestGroup);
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

// Called when the game starts, if the player was moved to the other group of an A/B test. Most players have one large first city.
// The test group has three short cities instead. So this function moves the player's results to the corresponding levels of their
// new cities. All later cities stay the same, but get other numbers.
void OnboardingPhase2ABTestSetting::MoveResults() {
    const bool getsShortCities = isInTestGroup.GetValue();
    // At the end of this function, all levels of the new cities count as won. So the player must have finished the old ones.
    const int replacedCityCount = getsShortCities ? 1 : shortCityCount;
    const bool hasFinishedReplacedCities = progress.GetMaxWorld() >= replacedCityCount;
    if (!hasFinishedReplacedCities) return;
    // In some configurations, the test group has one shorter city instead of three. Then no city gets another number.
    if (!DoesTestSplitFirstCity()) return;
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

// Called when the player joins an A/B test in which three short cities replace the first city. Distributes the levels and souvenirs
// of the first city among these three. The player has already finished the first city, so all gates of the new cities are open.
void OnboardingPhase2ABTestSetting::SplitFirstCity() {
    MoveCities(/*firstCity=*/1, additionalCities);   // makes room for two more cities after the first one
    WorldSetting& first = progress.GetWorld(0);
    auto& souvenirs = first.GetCollection().GetCollectables();
    const int souvenirCount = souvenirs.GetCount();
    for (int part = 1; part < shortCityCount; ++part) {
        WorldSetting& city = progress.GetWorld(part);
        const int begin = souvenirCount * part / shortCityCount, end = souvenirCount * (part + 1) / shortCityCount;
        MoveAll({.list = first.GetLevels(), .first = part * levelsPerShortCity, .count = levelsPerShortCity}, city.GetLevels(),
                /*newFirst=*/0);
        MoveAll({.list = souvenirs, .first = begin, .count = end - begin}, city.GetCollection().GetCollectables(), /*newFirst=*/0);
        city.GetCollection().SetFirstGateClaimed(true);
        city.GetCollection().SetNextWorldClaimed(true);
    }
}

// Called when the player leaves an A/B test in which three short cities have replaced the first city. Moves the levels and
// souvenirs of the second and third short city to the first one, which is the large city again.
void OnboardingPhase2ABTestSetting::JoinShortCities() {
    WorldSetting& first = progress.GetWorld(0);
    for (int part = 1; part < shortCityCount; ++part) {
        WorldSetting& city = progress.GetWorld(part);
        auto& souvenirs = city.GetCollection().GetCollectables();
        const int souvenirCount = souvenirs.GetCount();
        MoveAll({.list = city.GetLevels(), .first = 0, .count = levelsPerShortCity}, first.GetLevels(),
                /*newFirst=*/part * levelsPerShortCity);
        MoveAll({.list = souvenirs, .first = 0, .count = souvenirCount}, first.GetCollection().GetCollectables(),
                /*newFirst=*/part * souvenirCount);
        city.Reset();
    }
    // Opens all gates. Players can only leave the test after they have finished the three short cities.
    first.GetCollection().SetFirstGateClaimed(true);
    first.GetCollection().SetSecondGateClaimed(true);
    first.GetCollection().SetNextWorldClaimed(true);
    MoveCities(/*firstCity=*/shortCityCount, -additionalCities);   // all later cities take the free places
}

// Called when cities are added or removed at the beginning of the game. All cities from `firstCity` on then get other numbers.
// Moves the player's results in these cities by `offset` places.
void OnboardingPhase2ABTestSetting::MoveCities(int firstCity, int offset) {
    const int end = progress.GetWorlds().GetCount();
    const auto moveCity = [&](int city) { Move(progress.GetWorld(city), progress.GetWorld(city + offset)); };
    // Begins with the city whose new place is free. Otherwise the results of another city would be overwritten.
    if (offset > 0) {
        for (int city = end - 1; city >= firstCity; --city) moveCity(city);
    } else {
        for (int city = firstCity; city < end; ++city) moveCity(city);
    }
}

}  // namespace Corvex
