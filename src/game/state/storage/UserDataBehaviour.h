#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/scene/Component.h"
#include "game/config/records/ExperimentRecords.h"
#include "game/foundation/hub/IStartable.h"
#include "game/foundation/settings/Setting.h"
#include "game/state/storage/CloudSync.h"

namespace Corvex {

class AccountLinks;
class UserConsumables;
class UserNonPersistent;
class UserNotifications;
class UserProgress;
class UserSettings;
enum class TournamentTypes;
struct NetworkReachabilityChangedEventArgs;

namespace AnalyticsDataDispatching {
struct AnalyticsProgressRepairData;
}

// Owns the player's state, which consists of four trees. All except UserNonPersistent are saved. This class collects their
// changes once per frame, and saves them with the method that the configuration selects. The preference store receives each
// change immediately. The save file receives a snapshot of everything, at most twice per second.
//
// If the save method changes, the whole state is written to the new storage. Until that is finished, the game still loads from
// the old storage.
//
// Include a tree's header to use the tree. This header doesn't include them, so that a change to a tree recompiles fewer files.
class UserDataBehaviour : public Engine::Component, public IStartable {
public:
    UserDataBehaviour();
    ~UserDataBehaviour() override;

    UserProgress& GetProgress();
    UserConsumables& GetConsumables();
    UserSettings& GetSettings();
    UserNonPersistent& GetNonPersistent();
    Setting<>::Roots GetSavedTrees();

    // These events pass all changes of a frame.
    Engine::Event<const SettingTexts&>& ProgressChanged();
    Engine::Event<const SettingTexts&>& ConsumablesChanged();
    Engine::Event<const SettingTexts&>& SettingsChanged();
    Engine::Event<const SettingTexts&>& NonPersistentChanged();

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;
    bool IsInitialized() const { return isInitialized; }           // true from the frame after loading
    bool GetFinishedStartup() const { return finishedStartup; }    // set by the title screen
    void SetFinishedStartup(bool finished) { finishedStartup = finished; }

    ProgressSaveMethod GetCurrentProgressSaveMethod();
    void StartSaving();                                            // saves without the usual delay, but doesn't wait for the disk
    bool SaveNow();                                                // waits until everything is on the disk; false if that failed
    void DisableSaving() { canSave = false; }                      // for the rest of this session

    CloudSync& GetCloudSync() { return *cloudSync; }
    AccountLinks& GetAccountLinks() { return *accountLinks; }
    void SyncWithServer(bool force = false) { cloudSync->SyncProgress({}, force); }
    void SettleSyncedProgress();                                   // call this after the backend's copy has replaced the state

    // IDs for analytics events. They keep increasing when the game restarts.
    std::int64_t GetEventId() const { return eventId; }
    std::int64_t GetAndIncreaseEventId();
    std::int64_t GetAndIncreaseEventVNId();

    double GetSecondsSinceLastShutdown() const { return secondsSinceLastShutdown; }
    int GetRoundInSession() const { return roundInSession; }
    void CountUpRoundInSession() { ++roundInSession; }

    void WipeLeaderboardProgress(TournamentTypes type);            // call this when a new tournament starts

    // For the debug menu
    void Reset();
    void UnlockAllLevelsUntil(int maxWorld, int maxLevel);
    void SetStarsUntil(int maxWorld, int maxLevel, bool alsoSetTournamentStars);

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnFocus(bool hasFocus) override;
    void OnQuit() override;

private:
    struct Trees;
    Trees& GetTrees();   // created on first use, because other managers may need the trees before OnCreate()

    void Load();
    void StartSession();
    void AddProgressToLog();
    bool LoadFrom(ProgressSaveMethod method);
    bool HasProgress();
    bool TryLoadFrom(ProgressSaveMethod fallback);
    void AllowPushRequestAtFirstLevel();
    void ConvertOldSettings();
    void Repair(AnalyticsDataDispatching::AnalyticsProgressRepairData record);
    Engine::Routine ReportRepair(AnalyticsDataDispatching::AnalyticsProgressRepairData record);
    Engine::Routine SettleUnfinishedLevel();

    void FireChanges();
    void OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& e);
    void OnServerConfigurationsLoaded();
    void LeaveMissingCity();
    void OnSettingsChanged(const SettingTexts& changes);
    void StartNewFestival();
    void AddUpFestivalResults();
    void SaveToPrefs();
    void SaveToFile();
    void SaveToFileIfDue();
    void SkipChangesFromLoading();
    void RetryFailedSave();   // also tells the player about the error, but only once

    std::unique_ptr<Trees> trees;
    std::unique_ptr<CloudSync> cloudSync;
    std::unique_ptr<AccountLinks> accountLinks;
    std::unique_ptr<UserNotifications> notifications;
    bool isInitialized = false;
    bool canSave = true;
    bool finishedStartup = false;
    bool isFirstFrameOver = false;             // true after the first frame in which saving is possible
    bool hasSyncedStart = false;               // true after the sync that follows the first configuration

    SettingTexts settingChanges;               // not saved yet
    bool arePrefsOutdated = true;              // if false, the preference store only lacks `settingChanges`
    double noEncryptedJsonFileSaveUntil = 0;   // uses real time, which doesn't depend on the device's clock
    double noRetryUntil = 0;
    bool hasShownSaveError = false;

    std::int64_t eventId = 0, eventVNId = 0;
    double secondsSinceLastShutdown = 0;
    int roundInSession = 0;
};

UserDataBehaviour& GetPlayer();   // the player's state in the hub

}  // namespace Corvex
