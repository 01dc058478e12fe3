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

constexpr int parts = 3, levelsOfPart = 20;
constexpr int added = parts - 1;   // number of additional cities

// Returns true if players in the test group have three cities instead of the first one. Returns false if their first city is only
// shorter. In that case, the later cities have the same IDs for all players.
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

bool OnboardingPhase2ABTestSetting::GetCurrentOnbPh2Event() {
    if (!currentOnbPh2Event && !onbPh2Event.GetValue() && progress.GetMaxWorld() == 0 &&
        DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().HasOnboardingPhase2Experiment()) {
        onbPh2Event.SetValue(true);
        currentOnbPh2Event = true;
        ForgetCities();
    }
    return currentOnbPh2Event;
}

void OnboardingPhase2ABTestSetting::UpdateEventStatus() {
    const auto status = FindConfigValue(&ConfigurationDelta::onbPh2Status);
    if (!status || *status == onbPh2Event.GetValue() || progress.GetCurrentLevelNumber() <= parts * levelsOfPart) return;
    onbPh2Event.SetValue(*status);
    onbPh2ProgressChanged.SetValue(true);
}

void OnboardingPhase2ABTestSetting::Init() {
    currentOnbPh2Event = onbPh2Event.GetValue();
    if (!onbPh2ProgressChanged.GetValue()) return;
    MergeProgress();
    onbPh2ProgressChanged.SetValue(false);
    MainThreadDispatcher::Enqueue([] {   // replaces the backend's copy, which still has the results in the old cities
        GetPlayer().SaveInBackground();
        GetPlayer().GetCloudSync().SyncProgress({}, true, false, true);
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

void OnboardingPhase2ABTestSetting::MergeProgress() {
    const bool isSplit = onbPh2Event.GetValue();
    // There is nothing to move if the player hasn't finished the first city yet.
    if (progress.GetMaxWorld() < (isSplit ? 1 : parts) || !IsFirstCitySplit()) return;
    const int by = isSplit ? added : -added;
    isSplit ? SplitFirstCity() : JoinFirstCities();
    progress.RenumberCity(by);
    DogChallengeSetting& dog = progress.GetEvent<DogChallengeSetting>();
    if (dog.IsPlaced()) dog.SetLevel({dog.GetLevel().worldIndex + by, dog.GetLevel().levelIndex});
    ForgetCities();
    progress.UnlockAllProgressBelowMaxLevel();
}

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

void OnboardingPhase2ABTestSetting::MoveCities(int from, int by) {
    const int end = progress.GetWorlds().GetCount();
    if (by > 0) {
        for (int i = end - 1; i >= from; --i) Move(progress.GetWorld(i), progress.GetWorld(i + by));
    } else {
        for (int i = from; i < end; ++i) Move(progress.GetWorld(i), progress.GetWorld(i + by));
    }
}

}  // namespace Corvex
