#include "game/state/storage/CloudSync.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/SdkStart.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsProgressSyncData;
using Engine::Json;
using Extension::JsonDataExtension;

namespace {

constexpr double maxBlockingSeconds = 10;   // if a sync takes longer than this, the next sync may start
// With these keys, the backend's copy of the state tells the game what to do: see FollowBackend().
constexpr const char* deviceCommands[] = {"clearIdentity", "createCheckpointGUID", "loadCheckpointGUID"};

struct UpdateVersionErrorData {
    int clientDataVersion = 0, backendDataVersion = 0;
};

// The backend's copy of the state, loaded into separate trees. If loading fails, the player's own trees aren't affected.
struct CloudCopy {
    explicit CloudCopy(Json json) : json(std::move(json)), consumables(progress), settings(progress) {
        const std::initializer_list<Setting<>*> trees = {&progress, &consumables, &settings};
        for (Setting<>* tree : trees) tree->SetFromJsonData(this->json);   // the parameter was moved to this->json
    }

    std::string GetText(std::string_view name) const {
        return JsonDataExtension::GetStringValue(json, name).value_or("");
    }
    bool HasFlag(std::string_view name) const { return GetText(name) == "True" || GetText(name) == "true"; }

    Json json;
    UserProgress progress;
    UserConsumables consumables;
    UserSettings settings;
};

// The backend's copy may contain negative counts, or counts that are too high. Setting a count limits it to what is allowed.
void CorrectInvalidCounts(UserConsumables& goods) { goods.SyncProtectedGoods(goods.GetCounts()); }

// Makes all services see a new device.
void ReplaceDeviceId() {
    // Despite its name, this function is also used here.
    const std::string newDeviceId = Vantor::OrbixSdk::OrbixService::GetService().GenerateNewOrbixForTestingOnly();
    Engine::Preferences::SetText(/*key=*/newDeviceId, Engine::Random::MakeGuid());   // part of the saved data, but never read
}

}  // namespace

// One sync, from the first request to the last response.
class CloudSync::Call : public std::enable_shared_from_this<Call> {
public:
    Call(CloudSync& sync, Callback callback, bool isThirdPartyLogin)
        : sync(sync), userData(sync.userData), callback(std::move(callback)), isThirdPartyLogin(isThirdPartyLogin) {
        TakeSnapshot();
    }

    void Start(bool forceOverride);
    void Finish(Result result, const SyncProgressResult& reply = {});

private:
    // Saves what this sync sends, in `stateSnapshot` and so on. The player may change their state before the response arrives.
    void TakeSnapshot() {
        sync.hasSkippedSync = false;   // the snapshot also contains the changes of skipped syncs
        stateSnapshot = Setting<>::MergeSettingsToJsonData(userData.GetSavedTrees());
        sentScores = sync.levelScores;
        sentName = userData.GetSettings().GetProfile().GetUserName();
        countsWhenSent = userData.GetConsumables().GetCounts();
    }
    using ResultHandler = std::function<void(const SyncProgressResult&)>;
    void Send(const Json& state, bool forceOverride, bool isLogin, ResultHandler onResult,
              const Json& replacedState = nullptr);
    static Engine::Routine UnblockLater(std::shared_ptr<Call> call);
    void Unblock();
    void NotifyCaller(Result result) {
        if (callback) std::exchange(callback, {})(result);   // only notifies the caller once
    }

    void LookForNewerVersion(const ComposedErrorCode& failure);
    void OnSuccess(const SyncProgressResult& reply);
    void OnResult(const SyncProgressResult& reply);
    void Resolve(const SyncProgressResult& reply);
    bool IsAcceptable(const SyncProgressResult& reply) const;
    bool IsCopyPlausible() const;
    bool LosesProgressByMistake(const SyncProgressResult& reply) const;
    void FollowBackend();
    void AskToForgetPlayer();
    void CreateCheckpoint(const std::string& guid);
    void AskToLoadCheckpoint(const std::string& guid);
    struct Question;
    void AskPlayer();
    void ChooseUnlessCopyChanged(void (Call::*choose)());
    void ChooseCloud();
    void ChooseLocal();
    void SendChoice(const Json& replacedState = nullptr);
    bool TakeOverCloudCopy();
    void GrantMissing(const std::vector<PaidGoods::Purchase>& purchases);
    ProgressData Describe(UserProgress& progress, const UserConsumables& consumables,
                          const std::string& clubName) const;

    CloudSync& sync;
    UserDataBehaviour& userData;
    Callback callback;
    bool isThirdPartyLogin;
    Json stateSnapshot;
    std::vector<LevelScore> sentScores;
    std::string sentName;
    CommandLibrary::Token spinner;   // shown while the player's choice is being sent
    UserConsumables::Goods countsWhenSent;   // the player's goods in the snapshot; later changes are kept

    std::unique_ptr<CloudCopy> cloud;
    std::int64_t createdAt = 0;
    std::shared_ptr<AnalyticsProgressSyncData> analyticsData = std::make_shared<AnalyticsProgressSyncData>();
    bool isCopyInOtherCity = false;      // the player's furthest city differs between the backend's copy and this device
    std::function<void()> quitAction;    // quits the game after this sync, if the player has agreed to that; see FollowBackend()
    Engine::RunningRoutine timeLimit;
    bool isConflictResolved = false;     // the backend or the player has chosen one of the two states
    bool hasTakenCloudCopy = false;      // the backend's copy has replaced the player's state
    bool isFinished = false;
};

CloudSync::CloudSync(UserDataBehaviour& userData) : dialogs(std::make_unique<ConflictDialogs>()), userData(userData) {}
CloudSync::~CloudSync() { dialogs = nullptr; }   // closes open dialogs first, which ends the syncs that wait for an answer

// Sends the player's state to the backend. If another sync is still running, a new one starts when that one ends. With `force`,
// starts it at once, for example after a login, when the running sync may belong to another account. With `forceOverride`, the
// state replaces the backend's copy, even if they differ.
void CloudSync::SyncProgress(Callback callback, bool force, bool isThirdPartyLogin, bool forceOverride) {
    if (!canSync) {   // the player was forgotten on this device, so there is nothing to send any more
        hasSkippedSync = false;
        if (callback) callback(Result::Error);
        return;
    }
    const bool isConflictOpen = conflictCall != nullptr;   // it isn't decided yet whether the backend's copy replaces the state
    const bool mustWait = running && !force;
    if (isConflictOpen || mustWait) {
        hasSkippedSync = true;
        if (callback) callback(Result::AlreadySyncing);
        return;
    }
    const auto call = std::make_shared<Call>(*this, std::move(callback), isThirdPartyLogin);
    if (!running) running = call;
    call->Start(forceOverride);
}

// Sends the player's score in a level, together with their state.
void CloudSync::SyncLevelScoreWithServer(int world, int level) {
    UserProgress& progress = userData.GetProgress();
    const int levelIndexInGame = progress.GetConfiguration().GetAbsoluteLevelIndex({world, level});
    levelScores.push_back({levelIndexInGame, progress.GetLevel({world, level}).GetMaxScore()});
    SyncProgress();
}

Engine::Routine CloudSync::WaitForSyncs(std::function<void()> afterAction) {
    co_await Engine::While{[this] { return IsSyncing(); }};
    afterAction();
}

// Forgets who the player is, on this device. From now on, nothing is saved or sent. When the game restarts, it has a new player
// with a new device ID.
void CloudSync::ClearIdentityAndStopSyncing() {
    canSync = false;
    userData.DisableSaving();
    userData.GetAccountLinks().SignOutEverywhere();
    userData.GetSettings().SetTrackPersonalData(false);   // makes the service that measures ads forget the player
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->StopReporting();
    silence = Engine::WebRequest::BlockRequests();
    identityCleared();
    Engine::Preferences::DeleteAll();
    Extension::PreferenceStoreExtension::DeleteBackup();
    EncryptedJsonFileStorage::Clear();
    ReplaceDeviceId();
    DataFramework::Get<PlayerIdHelper>()->ClearPlayerId();
    ForgetPlayerInSdk();
}

// --- Sending

void CloudSync::Call::Start(bool forceOverride) {
    timeLimit = userData.StartRoutine(UnblockLater(shared_from_this()));
    Send(stateSnapshot, forceOverride, isThirdPartyLogin,
         [self = shared_from_this()](const SyncProgressResult& reply) { self->OnResult(reply); });
}

Engine::Routine CloudSync::Call::UnblockLater(std::shared_ptr<Call> call) {
    co_await Engine::RealSeconds{maxBlockingSeconds};
    call->Unblock();
}

void CloudSync::Call::Unblock() {   // lets the next sync start, even if this one is still waiting for its response
    if (sync.running.get() == this) sync.running = nullptr;
}

// Sends a state to the backend, and calls `onResult` with the response. If there is no usable response, the sync ends with an
// error. Usually, the backend refuses the state if it has a different copy. With `forceOverride`, the state replaces that copy. In
// this case, `replacedState` can be the state that the player has given up for it. The backend keeps it as a backup.
void CloudSync::Call::Send(const Json& state, bool forceOverride, bool isLogin, ResultHandler onResult,
                           const Json& replacedState) {
    const auto self = shared_from_this();
    const auto endWithError = [self] {
        self->spinner = nullptr;
        self->Finish(Result::Error);
    };
    const auto onFailure = [self, endWithError](const ComposedErrorCode& failure) {
        // The backend also rejects states from outdated versions of the game. Then the player has to update it.
        Engine::Guard([&] { self->LookForNewerVersion(failure); }, "while handling a rejected sync");
        endWithError();
    };
    const auto& logins = userData.GetAccountLinks();
    const int loginsBefore = logins.GetSentLoginCount();
    const auto onResponse = [=, &logins](const SyncProgressResult& reply) {
        // If the player has logged in since the state was sent, they may have another account now. Then the refusal is out of date,
        // so ask the backend again. But never do that with `forceOverride`, because it would replace the copy of the other account.
        const bool isRefused = !reply.success;
        const bool hasLoggedInSince = logins.GetSentLoginCount() != loginsBefore;
        if (isRefused && hasLoggedInSince && !forceOverride) {
            self->TakeSnapshot();
            return self->Send(self->stateSnapshot, /*forceOverride=*/false, isLogin, onResult);
        }
        if (!Engine::Guard([&] { onResult(reply); }, "while handling the response to a sync")) endWithError();
    };
    const auto send = [&] {
        DataFramework::Get<AWSCognitoLambda>()->SyncUserAsync(
            state, sentScores, forceOverride, isLogin,
            {.onResult = onResponse, .onFailure = onFailure}, replacedState);
    };
    if (!Engine::Guard(send, "while sending the player's state")) endWithError();
}

// The backend refuses a state if it already has one from a newer version of the game. The player then has to update the game.
void CloudSync::Call::LookForNewerVersion(const ComposedErrorCode& failure) {
    if (!failure.Is(ErrorCodes::newerVersionSaved)) return;
    const auto versions = JsonDataExtension::GetData<UpdateVersionErrorData>(failure.originJsonData);
    // Saved, so that the game asks for the update again at each start.
    userData.GetProgress().SetSyncedProgressVersion(versions.backendDataVersion);
    sync.dialogs->ShowVersionUpdate();
}

// Ends this sync, and notifies its caller. Only the first call has an effect.
void CloudSync::Call::Finish(Result result, const SyncProgressResult& reply) {
    if (isFinished) return;
    isFinished = true;
    const auto self = shared_from_this();
    if (sync.conflictCall == self) {
        sync.conflictCall = nullptr;
        sync.isWaitingForInput = false;
    }
    timeLimit.Stop();
    Unblock();   // lets the next sync start

    if (result == Result::Success) Engine::Guard([&] { OnSuccess(reply); }, "after a sync");
    const bool isChoiceFinal = hasTakenCloudCopy || result == Result::Success;
    if (isCopyInOtherCity && isChoiceFinal) {
        Engine::Guard([&] { sync.differentMaxWorldProgressLoaded(); }, "while changing to another city");
    }
    NotifyCaller(result);
    const std::function<void()> quitGame = std::exchange(quitAction, {});   // the action would keep this object alive
    if (quitGame) quitGame();   // only set if the player has agreed to quit
    if (hasTakenCloudCopy) sync.serverProgressApplied();
    if (sync.hasSkippedSync) sync.SyncProgress();
}

// The backend has saved the player's state. Applies what it has corrected, except what the player has changed since then.
void CloudSync::Call::OnSuccess(const SyncProgressResult& reply) {
    Extension::GenericEnumerableExtensions::BatchRemove(sync.levelScores, sentScores);   // the backend has these scores now
    // The backend decides how many the player has of some goods. `countsWhenSent` is needed to keep later changes.
    userData.GetConsumables().SyncProtectedGoods(reply.protectedGoods, countsWhenSent);
    ProfileSettings& profile = userData.GetSettings().GetProfile();
    const bool isSameName = profile.GetUserName() == sentName;
    if (!reply.filteredName.empty() && isSameName) profile.SetUserName(reply.filteredName);
    if (isConflictResolved) userData.GetSettings().GetClubSettings().RefreshNow();   // the club depends on the chosen state
    sync.syncSuccess();
}

// --- Responses

// Called with the response to the first request. If the backend has refused the player's state, it sends its own copy, and one of
// the two has to be chosen.
void CloudSync::Call::OnResult(const SyncProgressResult& reply) {
    if (reply.success) {
        userData.GetSettings().GetSegmentation().SetAccountCreationTimestamp(reply.createdAt);
        Finish(Result::Success, reply);
    } else if (sync.conflictCall) {   // another sync is already choosing
        Finish(Result::AlreadySyncing);
    } else {
        sync.conflictCall = shared_from_this();
        Resolve(reply);
    }
}

// Reads the backend's copy of the player's state, which differs from the state on this device. The player chooses one of them,
// unless the backend has already decided, or there is no progress on this device yet.
void CloudSync::Call::Resolve(const SyncProgressResult& reply) {
    createdAt = reply.createdAt;
    try {
        cloud = std::make_unique<CloudCopy>(reply.userData);
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(), "while reading the backend's copy of the player's state");
        return Finish(Result::Error);
    }
    if (!IsAcceptable(reply)) return Finish(Result::Error);
    analyticsData->SetServerId(JsonDataExtension::GetStringValue(cloud->json, "cognitoIdOfLastUpdate"))
        .SetServerAbsoluteLevelIndex(cloud->progress.GetCurrentLevelIndex());
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireDifferentProgressReceived(analyticsData);

    if (reply.shouldForceGet || userData.GetProgress().GetMax().IsFirstLevel()) {
        FollowBackend();
    } else {
        AskPlayer();
    }
}

// Returns false if the backend's copy of the player's state must not be used, because it would harm the player.
bool CloudSync::Call::IsAcceptable(const SyncProgressResult& reply) const {
    if (IsCopyPlausible() && !LosesProgressByMistake(reply)) return true;
    Engine::Log::Error("The backend's copy of the player's state was rejected: its furthest level is {}",
                       cloud->progress.GetMax().ToString());
    return false;
}

// Returns true if a player can have reached the furthest level in the backend's copy. Its city doesn't have to exist on this
// device, because the city may be new, or have been removed.
bool CloudSync::Call::IsCopyPlausible() const {
    const WorldLevelIndex furthest = cloud->progress.GetMax();
    const auto* lastCity = userData.GetProgress().GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
    // Players who have finished the last city are already in the next one, even if it doesn't exist yet.
    const int lastPossibleCity = std::max(lastCity ? lastCity->cityId + 1 : 0, userData.GetProgress().GetMaxWorld());
    return furthest.worldIndex >= 0 && furthest.worldIndex <= lastPossibleCity && furthest.levelIndex >= 0;
}

// The backend has a copy of the player's progress (`cloud`), which can replace the progress on this device. Usually, the player
// chooses one of the two. But the backend can also force the game to take the copy. This function returns true if the player would
// lose all their progress that way, although nobody has intended it.
bool CloudSync::Call::LosesProgressByMistake(const SyncProgressResult& reply) const {
    const bool isCopyEmpty = cloud->progress.GetMax().IsFirstLevel();   // GetMax() returns the furthest level
    const bool hasProgress = !userData.GetProgress().GetMax().IsFirstLevel();
    const bool isForced = reply.shouldForceGet;
    const bool losesProgress = isCopyEmpty && hasProgress && isForced;
    if (!losesProgress) return false;
    // The loss is intended if the copy contains a command, for example to forget the player on this device.
    for (const char* command : deviceCommands) {
        if (cloud->json.contains(command)) return false;
    }
    return true;
}

// Called if the player doesn't have to choose between the two states. Usually takes the backend's copy. But the copy can also
// contain a command, for example to forget the player. A command ends with ChooseCloud() or ChooseLocal(), because both send a
// state without the command to the backend. Otherwise the next sync would get the command again.
void CloudSync::Call::FollowBackend() {
    const std::string newCheckpoint = cloud->GetText("createCheckpointGUID");
    const std::string oldCheckpoint = cloud->GetText("loadCheckpointGUID");
    if (cloud->HasFlag("clearIdentity")) {
        AskToForgetPlayer();
    } else if (!newCheckpoint.empty()) {
        CreateCheckpoint(newCheckpoint);
    } else if (!oldCheckpoint.empty()) {
        AskToLoadCheckpoint(oldCheckpoint);
    } else {
        ChooseCloud();
    }
}

// Asks whether the game may forget the player on this device. If they agree, the game quits, and the next start is that of a new
// player.
void CloudSync::Call::AskToForgetPlayer() {
    const auto self = shared_from_this();
    sync.dialogs->AskYesNo("clearIdentity_header", Translate("clearIdentity_text"), [self](bool yes) {
        if (!yes) return self->ChooseLocal();
        self->quitAction = [self] {
            self->sync.ClearIdentityAndStopSyncing();
            Engine::World::Get().Quit();
        };
        // The backend has asked to forget the player. ChooseCloud() confirms this to the backend, and then runs `quitAction`.
        self->ChooseCloud();
    });
}

// The backend's copy is about to replace the player's state. First saves the state as a checkpoint, so that it can be restored.
void CloudSync::Call::CreateCheckpoint(const std::string& guid) {
    const auto keepAlive = shared_from_this();   // ChooseCloud() may end this sync
    if (!EncryptedJsonFileStorage::CreateCheckpoint(userData.GetSavedTrees(), guid)) return Finish(Result::Error);
    ChooseCloud();
    sync.dialogs->ShowMessage(Translate("createCheckpoint_header"), Translate("createCheckpoint_text", guid));
}

// Asks the player whether a checkpoint may replace their state. A checkpoint is a copy of a state that was saved on this device
// before.
void CloudSync::Call::AskToLoadCheckpoint(const std::string& guid) {
    const auto self = shared_from_this();
    sync.dialogs->AskYesNo("loadCheckpoint_header", Translate("loadCheckpoint_text", guid), [self, guid](bool yes) {
        if (!yes) return self->ChooseLocal();
        if (!EncryptedJsonFileStorage::LoadCheckpoint(self->userData.GetSavedTrees(), guid)) return self->Finish(Result::Error);
        // Open screens may still show the old state, so the game quits after the sync.
        self->quitAction = [] { Engine::World::Get().Quit(); };
        self->ChooseLocal();   // the loaded checkpoint is the state on this device now
    });
}

// A question that the player has to answer in a dialog. The dialog's two callbacks share it. If the dialog disappears without an
// answer, it destroys the callbacks, and the question with them. The sync then ends with an error, and the next sync asks again.
struct CloudSync::Call::Question {
    explicit Question(std::shared_ptr<Call> sync) : call(std::move(sync)), userData(&call->userData) {}
    ~Question() {
        const bool isGameQuitting = !userData;
        if (!isGameQuitting && !isAnswered) call->Finish(Result::Error);
    }

    std::shared_ptr<Call> call;
    Engine::Handle<UserDataBehaviour> userData;
    bool isAnswered = false;
};

// Asks the player whether they want to continue with the state on this device, or with the backend's copy.
void CloudSync::Call::AskPlayer() {
    sync.isWaitingForInput = true;
    NotifyCaller(Result::Pending);
    const auto question = std::make_shared<Question>(shared_from_this());
    const auto makeCallback = [question](auto choose) {
        return [question, choose] {
            if (question->isAnswered) return;
            question->isAnswered = true;
            question->call->ChooseUnlessCopyChanged(choose);
        };
    };
    sync.dialogs->AskForProgress({.local = Describe(userData.GetProgress(), userData.GetConsumables(),
                                                    userData.GetSettings().GetClubSettings().GetClubName()),
                                  .cloud = Describe(cloud->progress, cloud->consumables, cloud->GetText("clubName")),
                                  .onLocal = makeCallback(&Call::ChooseLocal),
                                  .onCloud = makeCallback(&Call::ChooseCloud)},
                                 isThirdPartyLogin);
}

// Called when the player has chosen one of the two states. They may have taken a long time, and have continued on another device
// meanwhile. So asks the backend once more. If its copy is a different one now, the player has to choose again. Otherwise calls
// `choose`.
void CloudSync::Call::ChooseUnlessCopyChanged(void (Call::*choose)()) {
    sync.isWaitingForInput = false;
    spinner = sync.dialogs->ShowSpinner();
    TakeSnapshot();
    const auto self = shared_from_this();
    const auto onResult = [self, choose](const SyncProgressResult& reply) {
        self->spinner = nullptr;
        const bool hasCopy = !reply.success;   // the backend only sends its copy if it refuses the player's state
        // If the backend has accepted the state, there is no other copy any more. The player's choice still applies then.
        const bool hasCopyChanged = hasCopy && reply.userData != self->cloud->json;
        if (hasCopyChanged) return self->Resolve(reply);
        (self.get()->*choose)();
    };
    Send(stateSnapshot, /*forceOverride=*/false, /*isLogin=*/false, onResult);
}

// Returns what the player sees about a state when they have to choose one.
ProgressData CloudSync::Call::Describe(UserProgress& progress, const UserConsumables& consumables,
                                       const std::string& clubName) const {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar);
    const int blueStars =
        tournament.HasData() ? progress.GetTournamentScore(TournamentTypes::UserBlueStar, tournament.GetConfiguredId()) : 0;
    return {.maxWorld = progress.GetMaxWorld(),
            .maxLevel = progress.GetMaxLevel(),
            .gold = consumables.GetGold(),
            .blueStars = blueStars,
            .clubName = clubName};
}

// Keeps the state on this device, and lets it replace the backend's copy.
void CloudSync::Call::ChooseLocal() {
    if (isConflictResolved) return;
    isConflictResolved = true;
    sync.isWaitingForInput = false;
    // Finish() needs this to change the map, which may belong to the city that wasn't chosen.
    isCopyInOtherCity = cloud->progress.GetMaxWorld() != userData.GetProgress().GetMaxWorld();
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireClientProgressSelected(analyticsData);
    GrantMissing(cloud->settings.GetPaidGoods().GetLatest());   // purchases that are only in the backend's copy
    SendChoice();
}

// Replaces the state on this device with the backend's copy. The backend keeps the replaced state as a backup.
void CloudSync::Call::ChooseCloud() {
    if (isConflictResolved) return;
    isConflictResolved = true;
    sync.isWaitingForInput = false;
    // Finish() needs this to change the map, which may belong to the city that wasn't chosen.
    isCopyInOtherCity = cloud->progress.GetMaxWorld() != userData.GetProgress().GetMaxWorld();
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireServerProgressSelected(analyticsData);
    const Json replacedState = stateSnapshot;
    if (!TakeOverCloudCopy()) return Finish(Result::Error);
    spinner = sync.dialogs->ShowSpinner();
    SendChoice(replacedState);
}

// Saves the state that was chosen, and sends it to the backend. If the player has given up the state on this device,
// `replacedState` is that state. The backend keeps it as a backup.
void CloudSync::Call::SendChoice(const Json& replacedState) {
    userData.SaveNow();
    TakeSnapshot();   // updates `stateSnapshot`
    const auto finish = [self = shared_from_this()](const SyncProgressResult& reply) {
        self->spinner = nullptr;
        self->Finish(reply.success ? Result::Success : Result::Error, reply);
    };
    Send(stateSnapshot, /*forceOverride=*/true, /*isLogin=*/false, finish, replacedState);
}

// Replaces the player's state with the backend's copy, except for goods that were bought on this device. Returns false if the copy
// can't be used. The player then keeps their state.
bool CloudSync::Call::TakeOverCloudCopy() {
    const auto trees = userData.GetSavedTrees();
    const Json stateBefore = Setting<>::MergeSettingsToJsonDataLocally(trees);
    const auto purchasesBefore = userData.GetSettings().GetPaidGoods().GetLatest();
    sync.isTakingOver = true;   // tells listeners that the player hasn't spent the goods that disappear now
    struct ResetAtEnd {
        bool& flag;
        ~ResetAtEnd() { flag = false; }
    } const resetAtEnd{sync.isTakingOver};
    try {
        for (Setting<>* tree : trees) tree->SetFromJsonData(cloud->json);
        if (cloud->HasFlag("updateByQAJob")) {   // the progress was set for a test, so the player hasn't seen the tutorials
            userData.GetProgress().SetFTUEsToDone(cloud->progress.GetMaxWorld(), cloud->progress.GetMaxLevel());
        }
        userData.SettleSyncedProgress();
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(),
                                    "while taking over the backend's copy of the player's state");
        for (Setting<>* tree : trees) tree->SetFromJsonDataLocally(stateBefore);
        return false;
    }
    userData.GetSettings().GetSegmentation().SetAccountCreationTimestamp(createdAt);
    CorrectInvalidCounts(userData.GetConsumables());
    GrantMissing(purchasesBefore);   // those that the copy doesn't have
    hasTakenCloudCopy = true;
    return true;
}

// Grants purchases that only exist in the state that wasn't chosen.
void CloudSync::Call::GrantMissing(const std::vector<PaidGoods::Purchase>& purchases) {
    userData.GetSettings().GetPaidGoods().GrantMissing(purchases, createdAt, userData.GetConsumables(), userData.GetSettings());
}

}  // namespace Corvex
