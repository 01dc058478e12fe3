#include "game/state/storage/CloudSync.h"

#include <algorithm>

#include "engine/core/Clock.h"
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
#include "game/foundation/commands/Commands.h"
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
        countsWhenSent = userData.GetConsumables().GetCounts();
    }
    using ResultHandler = std::function<void(const SyncProgressResult&)>;
    void Send(const Json& state, bool forceOverride, bool isLogin, ResultHandler onResult,
              const Json& replacedState = nullptr);
    void EndWithError();
    static Engine::Routine UnblockLater(std::shared_ptr<Call> call);
    void Unblock();
    void LetOthersStart();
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
    void BeginChoice();
    void SendChoice(const Json& replacedState = nullptr);
    bool TakeOverCloudCopy();
    bool LoadCloudCopy();
    void GrantMissing(const std::vector<PaidGoods::Purchase>& purchases);
    ProgressData Describe(UserProgress& progress, const UserConsumables& consumables,
                          const std::string& clubName) const;

    CloudSync& sync;
    UserDataBehaviour& userData;
    Callback callback;
    bool isThirdPartyLogin;
    Json stateSnapshot;
    std::vector<LevelScore> sentScores;   // new scores in single levels, which the backend gets in addition to the state
    CommandLibrary::Token spinner;   // shown while the player's choice is being sent
    UserConsumables::Goods countsWhenSent;   // the player's goods in the snapshot; later changes are kept

    std::unique_ptr<CloudCopy> cloud;
    std::int64_t createdAt = 0;
    std::shared_ptr<AnalyticsProgressSyncData> analyticsData = std::make_shared<AnalyticsProgressSyncData>();
    bool isCopyInOtherCity = false;      // the player's furthest city differs between the backend's copy and this device
    std::function<void()> quitAction;    // quits the game after this sync, if the player has agreed to that; see FollowBackend()
    Engine::RunningRoutine timeLimit;
    bool isConflictResolved = false;     // the backend or the player has chosen one of the two states
    bool mayShareData = true;            // false if the player has refused that in one of the two; it then applies to all devices
    bool hasTakenCloudCopy = false;      // the backend's copy has replaced the player's state
    bool isFinished = false;
};

CloudSync::CloudSync(UserDataBehaviour& userData) : dialogs(std::make_unique<ConflictDialogs>()), userData(userData) {}
CloudSync::~CloudSync() { dialogs = nullptr; }   // closes open dialogs first, which ends the syncs that wait for an answer

// Sends the player's progress and goods to the backend, which keeps a copy of them. If they have also played on another device, the
// copy can differ. Then the player usually chooses one of the two.
//
// If another sync is running, this one starts later. But with `force`, it starts at once. For example, the player may have another
// account after a login, which the running sync doesn't know. `isThirdPartyLogin` is true if they have just logged in to an earlier
// account, and expect to choose now. With `forceOverride`, the progress replaces the backend's copy without a choice.
void CloudSync::SyncProgress(Callback callback, bool force, bool isThirdPartyLogin, bool forceOverride) {
    if (!canSync) {   // the player was forgotten on this device, so there is nothing to send any more
        hasSkippedSync = false;
        if (callback) callback(Result::Error);
        return;
    }
    // The player's progress differs from the copy, and it isn't decided yet which of the two to keep. Another sync would only find
    // the same difference again, so it has to wait even with `force`.
    const bool isConflictOpen = conflictCall != nullptr;
    const bool mustWait = running && !force;
    if (isConflictOpen || mustWait) {
        hasSkippedSync = true;   // another sync starts when the running one has ended
        if (callback) callback(Result::AlreadySyncing);
        return;
    }
    const auto call = std::make_shared<Call>(*this, std::move(callback), isThirdPartyLogin);
    if (!running) running = call;   // with `force`, an earlier sync can still be running, and later ones go on waiting for that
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

// When the player returns to the game, a sync starts. Only its answer shows whether they have played on another device meanwhile.
// Waits for the answer, but not long if the server is slow.
CommandLibrary::CommandEnumerator CloudSync::LearnOfOtherDevices() {
    const double end = Engine::Clock::GetUnscaledTime() + 1.5;   // in seconds, because slow phones need longer for each frame
    co_yield CommandLibrary::Commands::WaitWhile([this, end] { return IsSyncing() && Engine::Clock::GetUnscaledTime() < end; });
}

// Forgets who the player is, on this device. From now on, nothing is saved or sent. When the game restarts, it has a new player
// with a new device ID.
void CloudSync::ClearIdentityAndStopSyncing() {
    canSync = false;
    userData.DisableSaving();
    userData.GetAccountLinks().SignOutEverywhere();
    userData.GetSettings().SetTrackPersonalData(false);   // makes the service that measures ads forget the player
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->StopReporting();
    requestBlock = Engine::WebRequest::BlockRequests();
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

// Sends the player's progress and goods (`state`) to the backend, and calls `onResult` with the response. The backend keeps a copy.
// If it already has a different copy, for example from another device, it refuses the new state, unless `forceOverride` is set.
//
// `isLogin` is true if the player has just logged in to an account. `replacedState` is a state that they have given up for this
// one. The backend keeps it as a backup.
void CloudSync::Call::Send(const Json& state, bool forceOverride, bool isLogin, ResultHandler onResult,
                           const Json& replacedState) {
    const auto self = shared_from_this();
    // Called if there is no response, or only an error. One of the errors means that the player has to update the game.
    const auto onFailure = [self](const ComposedErrorCode& failure) {
        Engine::Guard([&] { self->LookForNewerVersion(failure); }, "while handling a rejected sync");
        self->EndWithError();
    };
    const auto& logins = userData.GetAccountLinks();
    const int loginsBefore = logins.GetSentLoginCount();
    const auto onResponse = [=, &logins](const SyncProgressResult& reply) {
        const bool isRefused = !reply.success;
        // If the player has logged in since the state was sent, they may have another account. The refusal was about the old one,
        // so ask the backend again. But don't do that with `forceOverride`, which would replace the copy of the new account.
        const bool hasLoggedInSince = logins.GetSentLoginCount() != loginsBefore;
        if (isRefused && hasLoggedInSince && !forceOverride) {
            self->TakeSnapshot();
            return self->Send(self->stateSnapshot, /*forceOverride=*/false, isLogin, onResult);
        }
        if (!Engine::Guard([&] { onResult(reply); }, "while handling the response to a sync")) self->EndWithError();
    };
    const auto send = [&] {
        DataFramework::Get<AWSCognitoLambda>()->SyncUserAsync(
            state, sentScores, forceOverride, isLogin,
            {.onResult = onResponse, .onFailure = onFailure}, replacedState);
    };
    if (!Engine::Guard(send, "while sending the player's state")) EndWithError();
}

void CloudSync::Call::EndWithError() {
    spinner = nullptr;
    Finish(Result::Error);
}

// The backend refuses a state if it already has one from a newer version of the game. The player then has to update the game.
void CloudSync::Call::LookForNewerVersion(const ComposedErrorCode& failure) {
    if (!failure.Is(ErrorCodes::newerVersionSaved)) return;
    const auto versions = JsonDataExtension::GetData<UpdateVersionErrorData>(failure.originJsonData);
    // Saved, so that the game asks for the update again at each start.
    userData.GetProgress().SetSyncedProgressVersion(versions.backendDataVersion);
    sync.dialogs->ShowVersionUpdate();
}

// Called when this sync of the player's progress with the backend has ended. Tells the rest of the game about the result. An error
// can follow after the end, for example if a listener throws, so only the first call counts.
void CloudSync::Call::Finish(Result result, const SyncProgressResult& reply) {
    if (isFinished) return;
    isFinished = true;
    const auto self = shared_from_this();   // the following lines could otherwise destroy this object
    LetOthersStart();
    if (result == Result::Success) Engine::Guard([&] { OnSuccess(reply); }, "after a sync");

    // On another device, the player may have reached another city. If they had to choose between that progress and the one on this
    // device, the map may show the wrong city now.
    const bool isChoiceFinal = hasTakenCloudCopy || result == Result::Success;
    if (isCopyInOtherCity && isChoiceFinal) {
        Engine::Guard([&] { sync.differentMaxWorldProgressLoaded(); }, "while changing to another city");
    }
    NotifyCaller(result);

    // Some changes need a restart, to which the player has agreed. The game only ends after this frame, so the next lines run, too.
    const std::function<void()> quitGame = std::exchange(quitAction, {});   // the action would keep this object alive
    if (quitGame) quitGame();
    if (hasTakenCloudCopy) sync.serverProgressApplied();
    if (sync.hasSkippedSync) sync.SyncProgress();   // other changes had to wait for the end of this sync
}

// Called when this sync has ended. Other syncs had to wait for it, and for the player, if they had to choose between their progress
// and the backend's copy.
void CloudSync::Call::LetOthersStart() {
    if (sync.conflictCall.get() == this) {
        sync.conflictCall = nullptr;
        sync.isWaitingForInput = false;
    }
    timeLimit.Stop();   // it would have called Unblock() after 10 seconds, even if this sync hadn't ended
    Unblock();
}

// Called when the backend has saved the player's progress and goods. It may have corrected some of them. Applies the corrections,
// but keeps what the player has changed since the sync started.
void CloudSync::Call::OnSuccess(const SyncProgressResult& reply) {
    // `levelScores` are the scores that the backend doesn't have yet.
    Extension::GenericEnumerableExtensions::BatchRemove(sync.levelScores, sentScores);
    // Protected goods are those whose numbers the backend decides.
    userData.GetConsumables().SyncProtectedGoods(reply.protectedGoods, countsWhenSent);
    const bool wasNameCorrected = !reply.filteredName.empty();   // other players must not see the original name
    if (wasNameCorrected) userData.GetSettings().GetProfile().SetUserName(reply.filteredName);
    // The player had to choose between two states, which can belong to different clubs.
    if (isConflictResolved) userData.GetSettings().GetClubSettings().RefreshNow();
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

// Called when the backend has a copy of the player's progress that differs from the progress on this device, for example because
// they have also played on another device. One of the two must be given up. Usually, the player chooses.
void CloudSync::Call::Resolve(const SyncProgressResult& reply) {
    createdAt = reply.createdAt;   // the creation date of the player's account, which identifies it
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

    const bool hasBackendDecided = reply.shouldForceGet;
    const bool hasNothingToLose = userData.GetProgress().GetMax().IsFirstLevel();   // the player hasn't won a level on this device
    if (hasBackendDecided || hasNothingToLose) {
        FollowBackend();   // takes the backend's copy, or does what the copy says
    } else {
        AskPlayer();
    }
}

// The backend's copy of the player's progress may replace the progress on this device. Returns false if the copy is obviously
// wrong: no player can have reached its furthest level, or it would delete all progress by mistake.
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

// The backend has sent its copy of the player's progress (`cloud`), and the player needn't choose between the copy and the progress
// on this device. Usually, the copy replaces the progress here.
//
// But the copy can also contain a command: to forget the player, to save their progress as a checkpoint, or to load an earlier
// checkpoint. After each of them, the game sends progress without the command to the backend. Otherwise the command would return.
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

// The backend wants this device to forget the player. Asks them whether they agree. If they do, the game quits, and the next start
// is that of a new player. In both cases, the backend gets an answer, because it would ask again at the next sync otherwise.
void CloudSync::Call::AskToForgetPlayer() {
    const auto self = shared_from_this();
    sync.dialogs->AskYesNo("clearIdentity_header", Translate("clearIdentity_text"), [self](bool yes) {
        if (!yes) return self->ChooseLocal();   // keeps the player's progress, and sends it to the backend
        self->quitAction = [self] {
            self->sync.ClearIdentityAndStopSyncing();
            Engine::World::Get().Quit();
        };
        self->ChooseCloud();   // keeps the backend's copy, without the request to forget the player. Then runs `quitAction`.
    });
}

// The backend's copy is about to replace the player's state. First saves the state as a checkpoint, so that it can be restored.
void CloudSync::Call::CreateCheckpoint(const std::string& guid) {
    const auto keepAlive = shared_from_this();   // ChooseCloud() may end this sync
    if (!EncryptedJsonFileStorage::CreateCheckpoint(userData.GetSavedTrees(), guid)) return Finish(Result::Error);
    ChooseCloud();
    sync.dialogs->ShowMessage(Translate("createCheckpoint_header"), Translate("createCheckpoint_text", guid));
}

// A checkpoint is a copy of the player's progress that was saved on this device before. The backend wants the game to go back to
// one. Asks the player whether they agree.
void CloudSync::Call::AskToLoadCheckpoint(const std::string& guid) {
    const auto self = shared_from_this();
    sync.dialogs->AskYesNo("loadCheckpoint_header", Translate("loadCheckpoint_text", guid), [self, guid](bool yes) {
        if (!yes) return self->ChooseLocal();   // keeps the player's progress, and sends it to the backend
        if (!EncryptedJsonFileStorage::LoadCheckpoint(self->userData.GetSavedTrees(), guid)) return self->Finish(Result::Error);
        // Open screens may still show the old progress, so the game quits after the sync.
        self->quitAction = [] { Engine::World::Get().Quit(); };
        self->ChooseLocal();   // the progress on this device is that of the checkpoint now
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

// Called when the player has different progress in the backend (`cloud`), usually from another device. Shows both to the player,
// who chooses the one with which they want to continue.
void CloudSync::Call::AskPlayer() {
    sync.isWaitingForInput = true;
    NotifyCaller(Result::Pending);   // the answer can take long, so the code that has started this sync doesn't wait for it
    // If the dialog disappears without an answer, this object is destroyed, which ends the sync.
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
                                 /*atOnce=*/isThirdPartyLogin);   // otherwise, waits until the player isn't busy
}

// The player had to choose between their progress on this device and the copy in the backend. Called when they have chosen.
// `choose` is the function that applies their choice.
//
// They may have taken a long time, and have played on another device meanwhile. So first asks the backend whether its copy is still
// the one that they have seen. If it isn't, they have to choose again. If the backend doesn't answer, the next sync asks them again.
void CloudSync::Call::ChooseUnlessCopyChanged(void (Call::*choose)()) {
    sync.isWaitingForInput = false;
    spinner = sync.dialogs->ShowSpinner();
    TakeSnapshot();   // saves the current progress in `stateSnapshot`
    const auto self = shared_from_this();
    const auto onResult = [self, choose](const SyncProgressResult& reply) {
        self->spinner = nullptr;
        // The backend only sends its copy if it differs from the progress on this device.
        const bool hasSentCopy = !reply.success;
        const bool hasCopyChanged = hasSentCopy && reply.userData != self->cloud->json;
        if (hasCopyChanged) return self->Resolve(reply);   // asks the player again
        (self.get()->*choose)();
    };
    Send(stateSnapshot, /*forceOverride=*/false, /*isLogin=*/false, onResult);
}

// The player has to choose between their state on this device and the backend's copy. Returns what they see about one of the two.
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

// The player's progress on this device differs from the copy in the backend (`cloud`), and one of the two must be given up. Keeps
// the progress on this device, and lets it replace the copy.
void CloudSync::Call::ChooseLocal() {
    if (isConflictResolved) return;   // one of the two was already chosen
    BeginChoice();
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireClientProgressSelected(analyticsData);
    // The player has paid for these goods on another device, so they don't lose them together with the copy.
    GrantMissing(cloud->settings.GetPaidGoods().GetLatest());
    SendChoice();
}

// Called when either the player's progress on this device or the copy in the backend (`cloud`) was chosen.
void CloudSync::Call::BeginChoice() {
    isConflictResolved = true;
    sync.isWaitingForInput = false;
    // If the two belong to different cities, Finish() makes sure that the map shows the right one.
    isCopyInOtherCity = cloud->progress.GetMaxWorld() != userData.GetProgress().GetMaxWorld();
    mayShareData = cloud->progress.GetMayShareData() && userData.GetProgress().GetMayShareData();
}

// The player's progress on this device differs from the copy in the backend, and one of the two must be given up. Continues with
// the copy. The backend keeps the other progress as a backup.
void CloudSync::Call::ChooseCloud() {
    if (isConflictResolved) return;
    BeginChoice();
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireServerProgressSelected(analyticsData);
    const Json replacedState = stateSnapshot;   // a copy, because SendChoice() overwrites `stateSnapshot` with the new state
    if (!TakeOverCloudCopy()) return Finish(Result::Error);
    spinner = sync.dialogs->ShowSpinner();
    SendChoice(replacedState);
}

// Saves the state that was chosen, and sends it to the backend. If the player has given up the state on this device,
// `replacedState` is that state. The backend keeps it as a backup.
void CloudSync::Call::SendChoice(const Json& replacedState) {
    if (!mayShareData) userData.GetProgress().SetMayShareData(false);
    userData.SaveNow();
    TakeSnapshot();   // updates `stateSnapshot`
    const auto finish = [self = shared_from_this()](const SyncProgressResult& reply) {
        self->spinner = nullptr;
        self->Finish(reply.success ? Result::Success : Result::Error, reply);
    };
    Send(stateSnapshot, /*forceOverride=*/true, /*isLogin=*/false, finish, replacedState);
}

// Replaces the player's progress and goods with the copy in the backend, which usually comes from another device. Goods that the
// player has bought for money on this device aren't lost. Returns false and changes nothing if the copy can't be read.
bool CloudSync::Call::TakeOverCloudCopy() {
    const auto purchasesBefore = userData.GetSettings().GetPaidGoods().GetLatest();
    if (!LoadCloudCopy()) return false;
    userData.GetSettings().GetSegmentation().SetAccountCreationTimestamp(createdAt);   // the player may have another account now
    CorrectInvalidCounts(userData.GetConsumables());
    GrantMissing(purchasesBefore);   // grants the purchases that the copy doesn't have
    hasTakenCloudCopy = true;
    return true;
}

// Loads the backend's copy into the trees of settings that contain the player's progress and goods. If anything in it can't be
// read, restores them and returns false.
bool CloudSync::Call::LoadCloudCopy() {
    const auto trees = userData.GetSavedTrees();
    const Json stateBefore = Setting<>::MergeSettingsToJsonDataLocally(trees);
    try {
        for (Setting<>* tree : trees) tree->SetFromJsonData(cloud->json);
        // The phone's store may still report payments for orders that the player has placed on this device.
        UserSettings& settings = userData.GetSettings();
        for (auto* orders : {&settings.GetPendingPurchases(), &settings.GetRejectedPendingPurchases()}) {
            orders->SetFromJsonDataLocally(stateBefore.value(orders->GetName(), Json()));
        }
        const bool wasSetForTest = cloud->HasFlag("updateByQAJob");   // nobody has played up to this level
        if (wasSetForTest) {
            // Marks the tutorials of the skipped levels as played. Otherwise they would all start now.
            userData.GetProgress().SetFTUEsToDone(cloud->progress.GetMaxWorld(), cloud->progress.GetMaxLevel());
        }
        userData.SettleSyncedProgress();   // converts data from older versions, and repairs impossible progress
        return true;
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(),
                                    "while taking over the backend's copy of the player's state");
        for (Setting<>* tree : trees) tree->SetFromJsonDataLocally(stateBefore);
        return false;
    }
}

// Grants purchases that only exist in the state that wasn't chosen.
void CloudSync::Call::GrantMissing(const std::vector<PaidGoods::Purchase>& purchases) {
    userData.GetSettings().GetPaidGoods().GrantMissing(purchases, createdAt, userData.GetConsumables(), userData.GetSettings());
}

}  // namespace Corvex
