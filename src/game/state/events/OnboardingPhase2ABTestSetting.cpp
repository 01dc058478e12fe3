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

constexpr int parts = 3, levelsOfPart = 20;   // the first city has 60 levels, or is three cities with 20 levels each
constexpr int added = parts - 1;              // number of additional cities

// Returns true if the configuration gives players in the test group three cities instead of the first one. Returns false if their
// first city is only shorter. In that case, the later cities have the same IDs for all players.
bool IsFirstCitySplit() {
    auto& content = GetConfiguration().contentContainer;
    return content && content->GetShortCities().size() == content->GetCities().size() + added;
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
    AddSyncedSettings(onbPh2Event);
    AddSettings(onbPh2ProgressChanged);
}

// Returns whether the player has short cities. Players in their first city join the test here, as soon as their experiments are
// known. Later, the cities would change in the middle of the game.
bool OnboardingPhase2ABTestSetting::GetCurrentOnbPh2Event() {
    if (!currentOnbPh2Event && !onbPh2Event.GetValue() && progress.GetMaxWorld() == 0 &&
        DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().HasOnboardingPhase2Experiment()) {
        onbPh2Event.SetValue(true);
        currentOnbPh2Event = true;
        ForgetCities();
    }
    return currentOnbPh2Event;
}

// The configuration can move players to the other group after they have finished the first city. Their results are moved at the
// next start, in Init().
void OnboardingPhase2ABTestSetting::UpdateEventStatus() {
    const auto status = FindConfigValue(&ConfigurationDelta::onbPh2Status);
    if (!status || *status == onbPh2Event.GetValue() || progress.GetCurrentLevelNumber() <= parts * levelsOfPart) return;
    onbPh2Event.SetValue(*status);
    onbPh2ProgressChanged.SetValue(true);
}

// If the player's group has changed, moves their results to the corresponding levels.
void OnboardingPhase2ABTestSetting::Init() {
    currentOnbPh2Event = onbPh2Event.GetValue();
    if (!onbPh2ProgressChanged.GetValue()) return;
    MergeProgress();
    onbPh2ProgressChanged.SetValue(false);
    MainThreadDispatcher::Enqueue([] {   // replaces the backend's copy, which still has the results in the old cities
        GetPlayer().SaveInBackground();
        GetPlayer().GetCloudSync().SyncProgress({}, /*force=*/true, /*isThirdPartyLogin=*/false, /*forceOverride=*/true);
    });
}

void OnboardingPhase2ABTestSetting::ResetOnSync() {
    currentOnbPh2Event = onbPh2Event.GetValue();
    onbPh2ProgressChanged.SetValue(false);
    ForgetCities();
}

void OnboardingPhase2ABTestSetting::ForgetCities() {
    auto& content = GetConfiguration().contentContainer;
    if (content) content->ClearCachedRunningCities();
}

// --- Levels, souvenirs and gates

// Moves the results of the first city to three shorter cities, or back, and the results of later cities by two places.
void OnboardingPhase2ABTestSetting::MergeProgress() {
    const bool willBeSplit = onbPh2Event.GetValue();
    const bool hasFinishedFirstCity = progress.GetMaxWorld() >= (willBeSplit ? 1 : parts);
    if (!hasFinishedFirstCity || !IsFirstCitySplit()) return;
    const int by = willBeSplit ? added : -added;
    if (willBeSplit) {
        SplitFirstCity();
    } else {
        JoinFirstCities();
    }
    progress.RenumberCity(by);
    DogChallengeSetting& dog = progress.GetEvent<DogChallengeSetting>();
    if (dog.IsPlaced()) dog.SetLevel({dog.GetLevel().worldIndex + by, dog.GetLevel().levelIndex});
    ForgetCities();
    progress.UnlockAllProgressBelowMaxLevel();
}

// Distributes the levels and souvenirs of the first city among three cities. The new cities are complete, with open gates.
void OnboardingPhase2ABTestSetting::SplitFirstCity() {
    MoveCities(1, added);
    WorldSetting& first = progress.GetWorld(0);
    const int souvenirs = first.GetCollection().GetCollectables().GetCount();
    for (int part = 1; part < parts; ++part) {
        WorldSetting& city = progress.GetWorld(part);
        const int from = souvenirs * part / parts, end = souvenirs * (part + 1) / parts;
        MoveAll(first.GetLevels(), part * levelsOfPart, city.GetLevels(), 0, levelsOfPart);
        MoveAll(first.GetCollection().GetCollectables(), from, city.GetCollection().GetCollectables(), 0, end - from);
        city.GetCollection().SetFirstGateClaimed(true);
        city.GetCollection().SetNextWorldClaimed(true);
    }
}

// Collects the levels and souvenirs of the first three cities in a single one, which is complete, with open gates.
void OnboardingPhase2ABTestSetting::JoinFirstCities() {
    CollectionSetting& collection = progress.GetWorld(0).GetCollection();
    for (int part = 1; part < parts; ++part) {
        WorldSetting& city = progress.GetWorld(part);
        auto& souvenirs = city.GetCollection().GetCollectables();
        MoveAll(city.GetLevels(), 0, progress.GetWorld(0).GetLevels(), part * levelsOfPart, levelsOfPart);
        MoveAll(souvenirs, 0, collection.GetCollectables(), part * souvenirs.GetCount(), souvenirs.GetCount());
        city.Reset();
    }
    collection.SetFirstGateClaimed(true);
    collection.SetSecondGateClaimed(true);
    collection.SetNextWorldClaimed(true);
    MoveCities(parts, -added);
}

// Starts with the city whose new place is free, so that no results are overwritten. The list grows if cities move beyond its end.
void OnboardingPhase2ABTestSetting::MoveCities(int from, int by) {
    const int end = progress.GetWorlds().GetCount();
    if (by > 0) {
        for (int i = end - 1; i >= from; --i) Move(progress.GetWorld(i), progress.GetWorld(i + by));
    } else {
        for (int i = from; i < end; ++i) Move(progress.GetWorld(i), progress.GetWorld(i + by));
    }
}

}  // namespace Corvex
