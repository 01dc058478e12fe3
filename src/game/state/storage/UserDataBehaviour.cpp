#include "game/state/storage/UserDataBehaviour.h"

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/foundation/logging/Logger.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/events/OnboardingPhase2ABTestSetting.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/ObservedSetting.h"
#include "game/state/storage/UserNotifications.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsProgressRepairData;
using Engine::Clock;
using Engine::Preferences;
using Extension::PreferenceStoreExtension;

REGISTER_COMPONENT(UserDataBehaviour)

namespace {

constexpr double secondsBetweenFileSaves = 0.5;
constexpr double secondsBetweenRetries = 5;   // after an error, for example because the disk is full

// The preference with this key names the storage that has the player's complete state.
constexpr const char* lastUsedKey = "LastUsedProgressSaveMethod";
constexpr std::pair<ProgressSaveMethod, const char*> methodNames[] = {
    {ProgressSaveMethod::KeyValueStore, "PreferenceStore"},
    {ProgressSaveMethod::EncryptedJsonFile, "EncryptedJsonFile"},
};

// Returns where the player's state was saved the last time, or nothing if this is the first start.
std::optional<ProgressSaveMethod> GetLastUsedMethod() {
    const std::string storedName = Preferences::GetText(lastUsedKey);
    const auto isSameLetter = [](char a, char b) { return std::tolower(a) == std::tolower(b); };
    for (auto& [method, name] : methodNames) {
        if (std::ranges::equal(storedName, std::string_view(name), isSameLetter)) return method;
    }
    return {};
}

// Returns true if the selected city is locked. This happens when the player's own city is available again after another
// city has replaced it.
bool IsInLockedCity(UserDataBehaviour& player) {
    const int selected = player.GetNonPersistent().GetSelectedWorldId();
    return selected >= 0 && !player.GetProgress().GetWorld(selected).GetUnlocked();
}

// Returns true if the player has selected their furthest city, but the configuration lacks it, or lacks the level that they have
// reached there.
bool IsInMissingCity(UserDataBehaviour& player) {
    const UserProgress& progress = player.GetProgress();
    return !progress.GetMaxCity() && player.GetNonPersistent().GetSelectedWorldId() == progress.GetMaxWorld();
}

void SetLastUsedMethod(ProgressSaveMethod method) {
    for (auto& [each, name] : methodNames) {
        if (each == method) Preferences::SetText(lastUsedKey, name);
    }
}

// Runs one step of the start-up. If it throws, for example because of an unusual old state, the error is logged and the
// next steps still run.
void Try(const std::function<void()>& step) { Engine::Guard(step, "while loading the player's state"); }

}  // namespace

struct UserDataBehaviour::Trees {
    UserProgress progress;
    UserConsumables consumables{progress};
    UserSettings settings{progress};
    UserNonPersistent nonPersistent;
    ObservedSetting observedProgress{progress}, observedConsumables{consumables}, observedSettings{settings},
        observedNonPersistent{nonPersistent};
};

UserDataBehaviour::UserDataBehaviour()
    : cloudSync(std::make_unique<CloudSync>(*this)),
      accountLinks(std::make_unique<AccountLinks>(*this)),
      notifications(std::make_unique<UserNotifications>(*this)) {}
UserDataBehaviour::~UserDataBehaviour() = default;

UserDataBehaviour::Trees& UserDataBehaviour::GetTrees() {
    if (!trees) trees = std::make_unique<Trees>();
    return *trees;
}

UserProgress& UserDataBehaviour::GetProgress() { return GetTrees().progress; }
UserConsumables& UserDataBehaviour::GetConsumables() { return GetTrees().consumables; }
UserSettings& UserDataBehaviour::GetSettings() { return GetTrees().settings; }
UserNonPersistent& UserDataBehaviour::GetNonPersistent() { return GetTrees().nonPersistent; }
Setting<>::Roots UserDataBehaviour::GetSavedTrees() { return {&GetProgress(), &GetConsumables(), &GetSettings()}; }

using Changes = Engine::Event<const SettingTexts&>;
Changes& UserDataBehaviour::ProgressChanged() { return GetTrees().observedProgress.settingsChanged; }
Changes& UserDataBehaviour::ConsumablesChanged() { return GetTrees().observedConsumables.settingsChanged; }
Changes& UserDataBehaviour::SettingsChanged() { return GetTrees().observedSettings.settingsChanged; }
Changes& UserDataBehaviour::NonPersistentChanged() { return GetTrees().observedNonPersistent.settingsChanged; }

void UserDataBehaviour::OnCreate() {
    for (auto* changed : {&ProgressChanged(), &ConsumablesChanged(), &SettingsChanged()}) {
        changed->Add(this, &UserDataBehaviour::OnSettingsChanged);
    }
    // Events in analytics are numbered. Continue where the last session has stopped.
    eventId = Preferences::GetNumber("currentEventId");
    eventVNId = Preferences::GetNumber("currentEventVNId");   // VN is the publisher's collector of analytics
}

std::int64_t UserDataBehaviour::GetAndIncreaseEventId() {
    Preferences::SetNumber("currentEventId", eventId + 1);
    return eventId++;
}

std::int64_t UserDataBehaviour::GetAndIncreaseEventVNId() {
    Preferences::SetNumber("currentEventVNId", eventVNId + 1);
    return eventVNId++;
}

// --- Start

// Loads the player's state when the game starts. Other parts of the game can use it from the next frame on.
Engine::Routine UserDataBehaviour::Start() {
    TimeLogger::Log("UserDataBehaviour.Load Start");
    Load();
    AllowPushRequestAtFirstLevel();
    StartSession();
    co_await Engine::NextFrame{};

    // From now on, saves the time when the player leaves the game. If this fails, the game still starts.
    Try([this] { GetSettings().AddFocusEvent(); });
    isInitialized = true;
    const bool isFromNewerClient = GetProgress().GetSyncedProgressVersion() > AWSCognitoLambda::progressVersion;
    if (isFromNewerClient) cloudSync->dialogs->ShowVersionUpdate();
    TimeLogger::Log("UserDataBehaviour.Load End");
}

// Runs after the player's state was loaded. Connects it with the other services, and settles what was left open when the game was
// closed, such as a level that the player hasn't finished.
void UserDataBehaviour::StartSession() {
    UserSettings& settings = GetSettings();
    LogContextHandler::sources.maxLevel = [user = Engine::Handle<UserDataBehaviour>(this)] {
        return user ? user->GetProgress().GetLevelIndex() : 0;
    };
    secondsSinceLastShutdown = settings.GetSecondsSinceSessionStop();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
        this, &UserDataBehaviour::OnNetworkReachabilityChanged);
    // Unusual data from older versions can make the following steps fail. Try() makes sure that the next steps still run.
    Try([this] { accountLinks->Start(); });
    Try([&] { settings.ConvertOldFTUESettings(); });
    for (const auto& event : GetProgress().GetEvents()) Try([&] { event->HandleUnfinishedLevel(); });
    Try([this] { notifications->Register(); });
    // The device's ID is linked to the player's account below. This repeats it if the backend's copy replaces the player's state.
    // Does nothing if the ID is already linked.
    cloudSync->serverProgressApplied.Add(accountLinks.get(), &AccountLinks::LinkDeviceIdOnce);
    if (const auto loader = DataFramework::Find<GameConfigLoader>()) {
        loader->serverConfigurationsLoaded.Add(this, &UserDataBehaviour::OnServerConfigurationsLoaded);
    }
    Try([this] { accountLinks->LinkDeviceIdOnce(); });
    Try([&] { settings.SaveSessionStop(); });   // the game may be closed before it moves to the background
}

Engine::Routine UserDataBehaviour::LateStart() { co_await Engine::NextFrame{}; }

// Loads the player's state from the storage that was used last. If it has no progress, tries the other storage. Then converts data
// from older versions, and repairs impossible progress.
void UserDataBehaviour::Load() {
    const ProgressSaveMethod mainMethod = GetLastUsedMethod().value_or(GetCurrentProgressSaveMethod());
    const bool isFile = mainMethod == ProgressSaveMethod::EncryptedJsonFile;
    const ProgressSaveMethod fallback =
        isFile ? ProgressSaveMethod::KeyValueStore : ProgressSaveMethod::EncryptedJsonFile;

    AnalyticsProgressRepairData record;
    record.SetPlacement(AnalyticsProgressRepairData::Placements::OnLoad).SetProgressSaveMethod(mainMethod);
    const bool isFound = LoadFrom(mainMethod);
    record.SetProgressFoundOnMainMethod(isFound);
    if (!isFound) record.SetProgressFoundOnFallbackMethod(TryLoadFrom(fallback));

    arePrefsOutdated = GetLastUsedMethod() != ProgressSaveMethod::KeyValueStore;

    Try([this] { ConvertOldSettings(); });
    Try([this] { GetProgress().GetOnboardingPhase2Settings().Init(); });   // may move the player to other cities, in an A/B test
    Try([&] { Repair(record); });
}

// Loads the player's state from the storage that wasn't used last. Returns false and changes nothing if that has no progress,
// either.
bool UserDataBehaviour::TryLoadFrom(ProgressSaveMethod fallback) {
    const Engine::Json stateBefore = Setting<>::MergeSettingsToJsonDataLocally(GetSavedTrees());
    const bool isFound = LoadFrom(fallback);
    if (isFound) {
        SetLastUsedMethod(fallback);
    } else {
        for (Setting<>* tree : GetSavedTrees()) tree->SetFromJsonDataLocally(stateBefore);
    }
    return isFound;
}

// The game may ask to send notifications as soon as the player has reached a certain level. This can be the first level.
void UserDataBehaviour::AllowPushRequestAtFirstLevel() {
    const auto& parameters = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters();
    if (parameters.pushPermissionRequestLevel.IsFirstLevel()) GetSettings().SetPushPermissionLevelReached(true);
}

// Returns true if the storage contains progress. If the preference store has none or was damaged, uses its backup.
bool UserDataBehaviour::LoadFrom(ProgressSaveMethod method) {
    if (method == ProgressSaveMethod::EncryptedJsonFile) {
        EncryptedJsonFileStorage::Load(GetSavedTrees());
        return HasProgress();
    }
    const auto loadFromPrefs = [this] {
        for (Setting<>* tree : GetSavedTrees()) tree->LoadFromPrefs();
    };
    loadFromPrefs();
    const bool needsBackup = !HasProgress() || Preferences::WereDamaged();
    if (needsBackup && PreferenceStoreExtension::LoadBackupIntoPrefs()) {
        loadFromPrefs();
        Logger::Log(Logger::LogCode::BackupLoaded, "");
    }
    return HasProgress();
}

bool UserDataBehaviour::HasProgress() { return GetProgress().GetMaxWorld() != 0 || GetProgress().GetMaxLevel() != 0; }

void UserDataBehaviour::ConvertOldSettings() {
    GetProgress().ConvertOldSettings();
    GetSettings().GetProfile().ConvertOldSettings();
}

// Called when the backend's copy has replaced the player's state. An older version of the game may have written it.
void UserDataBehaviour::SettleSyncedProgress() {
    GetSettings().ConvertOldFTUESettings();
    ConvertOldSettings();
    // This A/B test splits the first city into shorter ones. The backend's copy may come from a device with the other group.
    if (GetProgress().GetOnboardingPhase2Settings().IsOnbExperimentChangedOnSync()) {
        GetProgress().GetOnboardingPhase2Settings().ResetOnSync();
    }
    Repair(AnalyticsProgressRepairData().SetPlacement(AnalyticsProgressRepairData::Placements::OnSync));
}

// Makes the player's progress consistent, and reports if anything was wrong. `record` says when this has happened.
void UserDataBehaviour::Repair(AnalyticsProgressRepairData record) {
    const ProgressRepairData repair = GetProgress().Repair();
    if (!repair.WasRepaired()) return;
    record.AddAnalyticsData(Engine::ToJson(repair, Engine::JsonFields::WithoutDefaults), "progressRepair.data");
    DataFramework::Get<AnalyticsDataDispatcher>()->FireProgressRepaired(std::move(record));
    Logger::Log(Logger::LogCode::UserDataSelfRepair, "");
}

// --- Saving

ProgressSaveMethod UserDataBehaviour::GetCurrentProgressSaveMethod() {
    const auto gameConfig = DataFramework::Get<GameConfigBehaviour>();
    return gameConfig->GetExperimentConfiguration().GetProgressSaveMethod().value_or(
        gameConfig->GetGameConfiguration()->progressSaveMethod);
}

// Saves the changes of this frame, either in the preference store or in a file. The configuration decides which of them is used.
void UserDataBehaviour::OnUpdate() {
    if (isInitialized) GetConsumables().UpdateHearts();
    FireChanges();
    if (!isInitialized || !canSave) return;

    const bool isFirstFrame = !initialSettingsLoaded;
    initialSettingsLoaded = true;
    if (GetCurrentProgressSaveMethod() == ProgressSaveMethod::KeyValueStore) {
        SaveToPrefs();   // saves each change separately, so it needs all of them
    } else if (isFirstFrame) {
        SkipChangesFromLoading();   // a file always gets the complete state, so the next save includes them
    } else {
        SaveToFileIfDue();
    }
    if (Clock::GetRealtime() >= noRetryUntil) RetryFailedSave();
}

// Loading the state has changed it, for example by converting old data. These changes needn't be saved at once, because the file
// always gets the complete state: the next save includes them.
void UserDataBehaviour::SkipChangesFromLoading() {
    settingChanges.clear();
    arePrefsOutdated = true;   // from now on, only the file is up to date
}

// The file always contains the complete state, which takes some time to write. So changes are saved at most twice a second.
void UserDataBehaviour::SaveToFileIfDue() {
    if (settingChanges.empty() || Clock::GetRealtime() < noEncryptedJsonFileSaveUntil) return;
    SaveToFile();
    noEncryptedJsonFileSaveUntil = Clock::GetRealtime() + secondsBetweenFileSaves;
}

// Tries again if the player's state couldn't be written, for example because the disk is full. Tells the player about it once, even
// if this attempt succeeds: its result isn't known yet, because the file is written on another thread.
void UserDataBehaviour::RetryFailedSave() {
    const bool isFile = GetCurrentProgressSaveMethod() == ProgressSaveMethod::EncryptedJsonFile;
    const bool hasFileFailed = isFile && EncryptedJsonFileStorage::HasFailed();
    if (!hasFileFailed && Preferences::AreWritten()) return;
    noRetryUntil = Clock::GetRealtime() + secondsBetweenRetries;
    if (hasFileFailed) SaveToFile();
    if (!Preferences::AreWritten()) Preferences::Flush();
    if (!finishedStartup || hasShownSaveError) return;
    hasShownSaveError = true;
    const bool isFull = Engine::Files::IsDiskFull();
    cloudSync->dialogs->ShowMessage(Translate(isFull ? "notSaved_header" : "notAllowed_header"),
                                    Translate(isFull ? "notSaved_text" : "notAllowed_text"));
}

// Raises the events that pass all changes since the last frame, such as ProgressChanged().
void UserDataBehaviour::FireChanges() {
    Trees& all = GetTrees();
    for (auto* tree :
         {&all.observedProgress, &all.observedConsumables, &all.observedSettings, &all.observedNonPersistent}) {
        tree->FireChanges();
    }
}

void UserDataBehaviour::OnSettingsChanged(const SettingTexts& changes) {
    for (auto& [key, text] : changes) settingChanges.insert_or_assign(key, text);
}

void UserDataBehaviour::SaveToFile() {
    settingChanges.clear();
    arePrefsOutdated = true;
    EncryptedJsonFileStorage::Save(GetSavedTrees(), [] { SetLastUsedMethod(ProgressSaveMethod::EncryptedJsonFile); });
}

// Usually, the preference store only needs the changes. After the player's state was saved in a file for a while, it first needs
// the complete state.
void UserDataBehaviour::SaveToPrefs() {
    if (settingChanges.empty()) return;
    if (arePrefsOutdated) {
        EncryptedJsonFileStorage::Wait();   // otherwise a save that is still running could call SetLastUsedMethod() later
        PreferenceStoreExtension::SaveAllToPrefs(GetSavedTrees(), GetProgress().GetMaxEngagedLevel());
        SetLastUsedMethod(ProgressSaveMethod::KeyValueStore);
        arePrefsOutdated = false;
    } else {
        PreferenceStoreExtension::SaveToPrefs(settingChanges, GetProgress().GetMaxEngagedLevel());
    }
    settingChanges.clear();
}

// Starts to save all changes now, instead of waiting for the next regular save. Doesn't wait until they are on the disk.
void UserDataBehaviour::StartSaving() {
    if (!isInitialized || !canSave) return;
    FireChanges();   // adds the changes of this frame to `settingChanges`, from which SaveToPrefs() takes them
    if (GetCurrentProgressSaveMethod() == ProgressSaveMethod::KeyValueStore) {
        SaveToPrefs();
    } else {
        SaveToFile();
    }
}

// Saves the player's state, and waits until it is on the disk. Returns false if that has failed.
bool UserDataBehaviour::SaveNow() {
    if (!isInitialized || !canSave) return false;
    StartSaving();
    PreferenceStoreExtension::WaitForBackup();
    EncryptedJsonFileStorage::Wait();
    // Comes last, because the preferences also say which storage is the latest. This changes when the file has been written.
    PreferenceStoreExtension::Save();
    const bool isFile = GetCurrentProgressSaveMethod() == ProgressSaveMethod::EncryptedJsonFile;
    const bool hasFileFailed = isFile && EncryptedJsonFileStorage::HasFailed();
    return Preferences::AreWritten() && !hasFileFailed;
}

void UserDataBehaviour::OnFocus(bool hasFocus) {
    if (!isInitialized) return;
    if (hasFocus) {
        SyncWithServer();
    } else {
        SaveNow();   // the device may close the game while it is in the background
    }
}

void UserDataBehaviour::OnQuit() { SaveNow(); }

void UserDataBehaviour::OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& e) {
    if (e.networkReachability != Engine::NetworkReachability::NotReachable) SyncWithServer();
}

// Called for each new configuration. It can have other cities than before, so the player may have to change the city.
void UserDataBehaviour::OnServerConfigurationsLoaded() {
    accountLinks->LinkDeviceIdOnce();
    // The configuration contains the highest price that the player has ever paid. This saves it. The tier is 0 because there is no
    // new purchase.
    GetSettings().UpdatePayerState(/*tier=*/0);
    // Sync when the first configuration has arrived, because the player may have played offline before. Also sync if this device
    // has no progress, because the backend may have some.
    const bool isFirstConfiguration = !hasSyncedStart;
    hasSyncedStart = true;
    if (isFirstConfiguration || !HasProgress()) SyncWithServer();
    const bool canContinueHere = GetProgress().GetMaxCity() && !IsInLockedCity(*this);
    if (!canContinueHere) MoveToAvailableCity();
    if (GetProgress().IsInSubstituteCity()) StartRoutine(ReturnToOwnCityWhenFree());
}

// If the player's own city was missing or too short, they have continued in a substitute city. Returns them if their own city is
// complete again, but doesn't interrupt a level that they have already chosen.
Engine::Routine UserDataBehaviour::ReturnToOwnCityWhenFree() {
    co_await Engine::While{[this] {
        const bool isOnTitleScreen = !finishedStartup;   // there is nothing to interrupt yet
        return !isOnTitleScreen && !Attention::IfPlayerIsFree();
    }};
    if (GetProgress().IsInSubstituteCity()) MoveToAvailableCity();
}

// Makes sure that the player is in a city where they can continue. If their own city isn't available, they play in another one
// until it is. If necessary, makes the map change to the new city.
void UserDataBehaviour::MoveToAvailableCity() {
    const UserProgress& progress = GetProgress();
    const int cityBefore = progress.GetMaxWorld();
    const bool wasOwnCityRemoved = !progress.IsInSubstituteCity() && !progress.GetConfiguration().GetCity(cityBefore);
    // Repair() moves the player if their city isn't available. But if the city was removed, the world map does that when it opens.
    if (!wasOwnCityRemoved) Repair(AnalyticsProgressRepairData().SetPlacement(AnalyticsProgressRepairData::Placements::OnSync));

    const bool wasMoved = progress.GetMaxWorld() != cityBefore;
    const bool mustMapChange = wasMoved || IsInMissingCity(*this) || IsInLockedCity(*this);
    if (mustMapChange) cloudSync->differentMaxWorldProgressLoaded();
}

// --- Other operations

void UserDataBehaviour::Reset() { GetProgress().Reset(); }

// Called when a tournament starts, and resets the scores that count for it.
void UserDataBehaviour::WipeLeaderboardProgress(TournamentTypes type) {
    UserProgress& progress = GetProgress();
    switch (type) {
        case TournamentTypes::UserBlueStar:
            for (WorldSetting* world : progress.GetAllWorlds()) world->ResetBlueStars();
            progress.SetPreviousEOCsBlueStars(0);   // from earlier Lantern Festivals ("EOC")
            break;
        case TournamentTypes::UserFirstWins:
            for (WorldSetting* world : progress.GetAllWorlds()) world->ResetFirstWins();
            progress.SetPreviousEOCsFirstWins(0);
            break;
        case TournamentTypes::UserEOC: StartNewFestival(); break;
    }
    SyncWithServer();
}

// Adds the results of this Lantern Festival to the sums of all earlier festivals. The sums aren't saved, and no screen shows them
// yet.
void UserDataBehaviour::AddUpFestivalResults() {
    UserProgress& progress = GetProgress();
    int stars = progress.GetPreviousEOCsBlueStars(), firstWins = progress.GetPreviousEOCsFirstWins();
    for (LevelSetting& level : progress.GetEOCWorld().GetLevels()) {
        stars += level.GetTournamentScore(TournamentTypes::UserBlueStar).GetScore();
        firstWins += level.GetTournamentScore(TournamentTypes::UserFirstWins).GetScore();
    }
    progress.SetPreviousEOCsBlueStars(stars);
    progress.SetPreviousEOCsFirstWins(firstWins);
}

// The Lantern Festival (EOC) is a tournament with its own levels, for players who have finished all cities. Resets these levels
// when a new festival starts.
void UserDataBehaviour::StartNewFestival() {
    UserProgress& progress = GetProgress();
    EOCWorldSetting& festival = progress.GetEOCWorld();
    const int newTournamentId = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserEOC).GetConfiguredId();
    const bool hasAlreadyStarted = festival.GetEnteredTournamentId().GetValue() == newTournamentId;   // perhaps on another device
    if (hasAlreadyStarted) return;

    AddUpFestivalResults();
    festival.Reset();
    // If there is a new city by now, the player continues there, and not at the festival.
    const bool isAtFestival = GetNonPersistent().GetSelectedWorldId() == WorldLevelIndex::endOfContentWorld;
    if (isAtFestival) GetNonPersistent().SetSelectedWorldId(progress.GetCurrentWorld().GetWorldId());
}

// For the debug menu. Lets the player continue at this level. Neither number can be higher than in the last level of the game.
void UserDataBehaviour::UnlockAllLevelsUntil(int maxWorld, int maxLevel) {
    UserProgress& progress = GetProgress();
    const auto* lastCity = progress.GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
    if (!lastCity) return;
    progress.SetMaxWorld(std::min(maxWorld, lastCity->cityId));
    progress.SetMaxLevel(std::min(maxLevel, lastCity->levelCount - 1));
    progress.UnlockProgressUpToMaxLevel();
    SyncWithServer(/*force=*/true);
}

// For the debug menu. Gives the player all stars of the levels up to this one.
void UserDataBehaviour::SetStarsUntil(int maxWorld, int maxLevel, bool alsoSetTournamentStars) {
    constexpr int starsPerLevel = 3;
    UserProgress& progress = GetProgress();
    for (const auto* city : progress.GetConfiguration().GetCities(/*releasedContentOnly=*/true)) {
        for (int index = 0; index < city->levelCount; ++index) {
            if (WorldLevelIndex{city->cityId, index} > WorldLevelIndex{maxWorld, maxLevel}) break;
            LevelSetting& level = progress.GetLevel({city->cityId, index});
            level.SetStarCount(starsPerLevel);
            if (alsoSetTournamentStars) level.GetTournamentScore(TournamentTypes::UserBlueStar).SetScore(starsPerLevel);
        }
    }
}

UserDataBehaviour& GetPlayer() { return *DataFramework::Get<UserDataBehaviour>(); }

}  // namespace Corvex
