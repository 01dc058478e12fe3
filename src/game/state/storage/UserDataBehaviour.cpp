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

// The player's progress is saved either in the phone's preference store or in a file. Returns which of them was used the last time,
// or nothing if the player has no progress yet.
std::optional<ProgressSaveMethod> GetLastUsedMethod() {
    const std::string storedName = Preferences::GetText(lastUsedKey);   // other versions may have saved it in lower case
    const auto isSameLetter = [](char a, char b) { return std::tolower(a) == std::tolower(b); };
    for (auto& [method, name] : methodNames) {
        if (std::ranges::equal(storedName, std::string_view(name), isSameLetter)) return method;
    }
    return {};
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
    // OnSettingsChanged() collects all changes that have to be saved.
    for (auto* changed : {&ProgressChanged(), &ConsumablesChanged(), &SettingsChanged()}) {
        changed->Add(this, &UserDataBehaviour::OnSettingsChanged);
    }
    // The game numbers the events that it reports to analytics. The numbers continue where the last session has stopped. The
    // publisher's own analytics (VN) has separate numbers.
    eventId = Preferences::GetNumber("currentEventId");
    eventVNId = Preferences::GetNumber("currentEventVNId");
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

// Loads the player's progress, goods and settings when the game starts.
Engine::Routine UserDataBehaviour::Start() {
    TimeLogger::Log("UserDataBehaviour.Load Start");
    Load();
    AllowPushRequestAtFirstLevel();   // the game may ask whether it can send notifications
    StartSession();
    co_await Engine::NextFrame{};   // draws a frame of the loading screen, because all this has taken some time

    // From now on, the settings save the time when the game moves to the background. Try() logs an error if that fails, so that the
    // game starts nevertheless.
    Try([this] { GetSettings().AddFocusEvent(); });
    isInitialized = true;
    // The player may have used a newer version of the game on another device. This version can't handle that progress.
    const bool isFromNewerClient = GetProgress().GetSyncedProgressVersion() > AWSCognitoLambda::progressVersion;
    if (isFromNewerClient) cloudSync->dialogs->ShowVersionUpdate();
    TimeLogger::Log("UserDataBehaviour.Load End");
}

// Called when the game has started and the player's progress was loaded. Connects the progress with other parts of the game, and
// settles what was left open when the game was closed, such as a level that the player hasn't finished.
void UserDataBehaviour::StartSession() {
    UserSettings& settings = GetSettings();
    AddProgressToLog();
    secondsSinceLastShutdown = settings.GetSecondsSinceSessionStop();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
        this, &UserDataBehaviour::OnNetworkReachabilityChanged);
    // Unusual data from older versions can make the following steps fail. Try() makes sure that the next steps still run.
    Try([this] { accountLinks->Start(); });   // connects the player's account with their logins, for example with Facebook
    Try([&] { settings.ConvertOldFTUESettings(); });
    StartRoutine(SettleUnfinishedLevel());
    Try([this] { notifications->Register(); });
    if (const auto loader = DataFramework::Find<GameConfigLoader>()) {
        loader->serverConfigurationsLoaded.Add(this, &UserDataBehaviour::OnServerConfigurationsLoaded);
    }
    // The device's ID has to be linked to the player's account once. If that fails now, the game tries it again when the player's
    // progress was replaced by the backend's copy.
    cloudSync->serverProgressApplied.Add(accountLinks.get(), &AccountLinks::LinkDeviceIdOnce);
    Try([this] { accountLinks->LinkDeviceIdOnce(); });
    // The game saves the time at which the player stops playing. It may be closed without notice, so saves the current time first.
    Try([&] { settings.SaveSessionStop(); });
}

// If the player has closed the game during a level, they lose what was at stake in events, for example their lucky streak. If the
// level hadn't started yet, they get the boosters back that they had chosen for it.
Engine::Routine UserDataBehaviour::SettleUnfinishedLevel() {
    while (!isInitialized) co_await Engine::NextFrame{};   // analytics starts when the player's state is loaded
    Try([this] { GetConsumables().ReturnBoostersFromLevel(); });
    for (const auto& event : GetProgress().GetEvents()) Try([&] { event->HandleUnfinishedLevel(); });
}

// Adds the player's furthest level to all errors that the game logs.
void UserDataBehaviour::AddProgressToLog() {
    LogContextHandler::sources.maxLevel = [user = Engine::Handle<UserDataBehaviour>(this)] {
        return user ? user->GetProgress().GetLevelIndex() : 0;
    };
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

    // If the player's state was in the file, the preference store has an old state or none. SaveToPrefs() then writes the complete
    // state there, not only the changes.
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

// Returns true if the storage contains progress. If the preference store has none, uses its backup.
bool UserDataBehaviour::LoadFrom(ProgressSaveMethod method) {
    if (method == ProgressSaveMethod::EncryptedJsonFile) {
        EncryptedJsonFileStorage::Load(GetSavedTrees());
        return HasProgress();
    }
    const auto loadFromPrefs = [this] {
        for (Setting<>* tree : GetSavedTrees()) tree->LoadFromPrefs();
    };
    loadFromPrefs();
    if (!HasProgress() && PreferenceStoreExtension::LoadBackupIntoPrefs()) {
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
    // In an A/B test, some players have shorter cities than others. The copy may come from a device on which the player was in the
    // other group. Their progress then belongs to the cities of that group, so the game uses these cities here, too.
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
    StartRoutine(ReportRepair(std::move(record)));
}

Engine::Routine UserDataBehaviour::ReportRepair(AnalyticsProgressRepairData record) {
    while (!isInitialized) co_await Engine::NextFrame{};   // analytics starts when the player's state is loaded
    DataFramework::Get<AnalyticsDataDispatcher>()->FireProgressRepaired(std::move(record));
    Logger::Log(Logger::LogCode::UserDataSelfRepair, "");
}

// --- Saving

ProgressSaveMethod UserDataBehaviour::GetCurrentProgressSaveMethod() {
    const auto gameConfig = DataFramework::Get<GameConfigBehaviour>();
    return gameConfig->GetExperimentConfiguration().GetProgressSaveMethod().value_or(
        gameConfig->GetGameConfiguration()->progressSaveMethod);
}

// Runs in each frame. Saves what has changed for the player, for example their lives. The configuration decides where the game
// saves it: in the phone's preference store or in a file.
void UserDataBehaviour::OnUpdate() {
    if (isInitialized) GetConsumables().UpdateHearts();   // restores lives
    FireChanges();   // notifies other parts of the game, and collects the changes that have to be saved
    if (!isInitialized || !canSave) return;

    const bool isFirstFrame = !isFirstFrameOver;
    isFirstFrameOver = true;
    if (GetCurrentProgressSaveMethod() == ProgressSaveMethod::KeyValueStore) {
        SaveToPrefs();
    } else if (isFirstFrame) {
        // Loading has changed some data, for example converted it from an older version. That isn't worth a save: each save writes
        // the complete file, so the next one includes these changes.
        SkipChangesFromLoading();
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

// If the player's progress couldn't be saved, for example because the disk is full, tries it again every few seconds. Also tells
// the player about the problem, but only once.
void UserDataBehaviour::RetryFailedSave() {
    const bool isFile = GetCurrentProgressSaveMethod() == ProgressSaveMethod::EncryptedJsonFile;
    const bool hasFileFailed = isFile && EncryptedJsonFileStorage::HasFailed();
    if (!hasFileFailed && Preferences::AreWritten()) return;
    noRetryUntil = Clock::GetRealtime() + secondsBetweenRetries;
    if (hasFileFailed) SaveToFile();   // on another thread, so its result isn't known yet
    if (!Preferences::AreWritten()) Preferences::Flush();
    const bool isOnTitleScreen = !finishedStartup;   // the message has to wait until the player is in the game
    if (isOnTitleScreen || hasShownSaveError) return;
    hasShownSaveError = true;
    const bool isFull = Engine::Files::IsDiskFull();
    cloudSync->dialogs->ShowMessage(Translate(isFull ? "notSaved_header" : "notAllowed_header"),
                                    Translate(isFull ? "notSaved_text" : "notAllowed_text"));
}

// Tells the rest of the game what has changed for the player since the last frame. For example, raises the event ProgressChanged()
// if their progress has changed.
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
// the complete state. The same is true for its backup, which new players don't have yet.
void UserDataBehaviour::SaveToPrefs() {
    if (settingChanges.empty()) return;
    if (arePrefsOutdated || !PreferenceStoreExtension::HasBackup()) {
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

// Called when the backend has sent a new configuration. It lists all cities of the game. If the player's city is missing now, they
// have to continue in another one.
void UserDataBehaviour::OnServerConfigurationsLoaded() {
    accountLinks->LinkDeviceIdOnce();   // the backend responds, so this may work now if it has failed before
    // The backend has also sent the highest price that the player has ever paid. This call saves it. Tier 0 means that the player
    // hasn't bought anything now.
    GetSettings().UpdatePayerState(/*tier=*/0);
    // The player may have played offline before the first configuration arrived, so send their progress now. If this device has no
    // progress, the backend may have some from another device.
    const bool isFirstConfiguration = !hasSyncedStart;
    hasSyncedStart = true;
    if (isFirstConfiguration || !HasProgress()) SyncWithServer();

    if (!GetProgress().GetMaxCity()) LeaveMissingCity();
}

// Called if the new configuration lacks the player's city, or their level there. Lets them continue in the next city. After the last
// city, they can play in the Lantern Festival.
void UserDataBehaviour::LeaveMissingCity() {
    const int cityBefore = GetProgress().GetMaxWorld();
    Repair(AnalyticsProgressRepairData().SetPlacement(AnalyticsProgressRepairData::Placements::OnSync));
    const bool wasMoved = GetProgress().GetMaxWorld() != cityBefore;
    const bool isMapOutdated = wasMoved || GetNonPersistent().GetSelectedWorldId() == cityBefore;
    if (isMapOutdated) cloudSync->differentMaxWorldProgressLoaded();   // makes the map show a city where the player can play
}

// --- Other operations

void UserDataBehaviour::Reset() { GetProgress().Reset(); }

// Called when a new tournament starts. Players get points for their results in the levels, and start again without points.
void UserDataBehaviour::WipeLeaderboardProgress(TournamentTypes type) {
    UserProgress& progress = GetProgress();
    // The levels of the Lantern Festival (EOC) are reset for each festival. The results of earlier festivals only exist as sums,
    // such as PreviousEOCsBlueStars. These have to be reset, too.
    switch (type) {
        case TournamentTypes::UserBlueStar:
            for (WorldSetting* world : progress.GetAllWorlds()) world->ResetBlueStars();
            progress.SetPreviousEOCsBlueStars(0);
            break;
        case TournamentTypes::UserFirstWins:
            for (WorldSetting* world : progress.GetAllWorlds()) world->ResetFirstWins();
            progress.SetPreviousEOCsFirstWins(0);
            break;
        case TournamentTypes::UserEOC: StartNewFestival(); break;
    }
    SyncWithServer();
}

// The Lantern Festival (EOC) is a tournament with its own levels. When a new festival starts, their results are reset. Before that,
// adds them to the sums of all earlier festivals. Nothing uses these sums yet.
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

// The Lantern Festival (EOC) is a tournament with its own levels, for players who have finished all cities. Called when a new
// festival starts. Resets the player's results in these levels.
void UserDataBehaviour::StartNewFestival() {
    UserProgress& progress = GetProgress();
    EOCWorldSetting& festival = progress.GetEOCWorld();
    const int newTournamentId = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserEOC).GetConfiguredId();
    // The player may have joined the new festival on another device. Then they keep the results from there.
    const bool hasAlreadyJoined = festival.GetEnteredTournamentId().GetValue() == newTournamentId;
    if (hasAlreadyJoined) return;

    AddUpFestivalResults();
    festival.Reset();
    // The map may show the festival. But if a new city was released since the last one, the player continues there.
    const bool isAtFestival = GetNonPersistent().GetSelectedWorldId() == WorldLevelIndex::endOfContentWorld;
    if (isAtFestival) GetNonPersistent().SetSelectedWorldId(progress.GetCurrentWorld().GetWorldId());
}

// For the debug menu. Lets the player continue at this level.
void UserDataBehaviour::UnlockAllLevelsUntil(int maxWorld, int maxLevel) {
    UserProgress& progress = GetProgress();
    // Testers can type any numbers. The last city limits the level in all cities, because they usually have equally many levels.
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
