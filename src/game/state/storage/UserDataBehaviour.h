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

// The hub of the player's state: four trees, of which all but the last are saved. It loads them from the store that was
// used last, gathers every changed leaf once a frame, and writes to the store that the configuration names: the
// preference store gets the changes at once, the save file a snapshot of everything, at most twice a second.
//
// A store that was out of use gets everything once, and is noted as the one to load next time only when it has it.
//
// Who reads or changes a tree includes its header: so a new field is compiled only where that tree is used.
class UserDataBehaviour : public Engine::Component, public IStartable {
public:
    UserDataBehaviour();
    ~UserDataBehaviour() override;

    UserProgress& GetProgress();
    UserConsumables& GetConsumables();
    UserSettings& GetSettings();
    UserNonPersistent& GetNonPersistent();
    Setting<>::Roots GetSavedTrees();

    // What changed in a frame.
    Engine::Event<const SettingTexts&>& ProgressChanged();
    Engine::Event<const SettingTexts&>& ConsumablesChanged();
    Engine::Event<const SettingTexts&>& SettingsChanged();
    Engine::Event<const SettingTexts&>& NonPersistentChanged();

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;
    bool IsInitialized() const { return isInitialized; }           // from the frame after the load on
    bool GetFinishedStartup() const { return finishedStartup; }    // the title screen says so
    void SetFinishedStartup(bool finished) { finishedStartup = finished; }

    ProgressSaveMethod GetCurrentProgressSaveMethod();
    void BeginSaving();                                            // all of it, for what mustn't wait half a second
    bool SaveNow();                                                // whether all of it is on the disk now
    void StopSaving() { canSave = false; }                         // until the next start

    CloudSync& GetCloudSync() { return *cloudSync; }
    AccountLinks& GetAccountLinks() { return *accountLinks; }
    void SyncWithServer(bool force = false) { cloudSync->SyncProgress({}, force); }
    void SettleSyncedProgress();                                   // after the backend's copy was taken over

    // Numbers for the events of analytics, over all starts.
    std::int64_t GetEventId() const { return eventId; }
    std::int64_t GetAndIncreaseEventId();
    std::int64_t GetAndIncreaseEventVNId();

    double GetSecondsSinceLastShutdown() const { return secondsSinceLastShutdown; }
    int GetRoundInSession() const { return roundInSession; }
    void CountUpRoundInSession() { ++roundInSession; }

    void WipeLeaderboardProgress(TournamentTypes type);            // when a new tournament begins

    // Of the development menu.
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
    Trees& GetTrees();   // made when somebody first asks: other managers may do so before this one is created

    void Load();
    void StartSession();
    bool LoadFrom(ProgressSaveMethod method);
    bool HasProgress();
    void TransitionSettings();
    void Repair(AnalyticsDataDispatching::AnalyticsProgressRepairData record);

    void CollectChanges();
    void OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& e);
    void OnServerConfigurationsLoaded();
    void LeaveChangedCity();
    void OnSettingsChanged(const SettingTexts& changes);
    void SaveToPrefs();
    void SaveToFile();
    void SaveWhatFailed();   // and tell the player, once

    std::unique_ptr<Trees> trees;
    std::unique_ptr<CloudSync> cloudSync;
    std::unique_ptr<AccountLinks> accountLinks;
    std::unique_ptr<UserNotifications> notifications;
    bool isInitialized = false;
    bool canSave = true;
    bool finishedStartup = false;
    bool initialSettingsLoaded = false;        // the first frame that saves is over
    bool hasSyncedStart = false;               // as it was when the first configuration came

    SettingTexts settingChanges;               // not yet saved
    bool prefsHoldEverything = false;          // but for these
    double noEncryptedJsonFileSaveUntil = 0;   // by the real time, which nobody can set back
    double noRetryUntil = 0;
    bool isToldOfFailure = false;

    std::int64_t eventId = 0, eventVNId = 0;
    double secondsSinceLastShutdown = 0;
    int roundInSession = 0;
};

UserDataBehaviour& GetPlayer();   // that of the hub

}  // namespace Corvex
