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
// With these keys, the backend's copy tells the game what to do: see FollowBackend().
constexpr const char* instructions[] = {"clearIdentity", "createCheckpointGUID", "loadCheckpointGUID"};

struct UpdateVersionErrorData {
    int clientDataVersion = 0, backendDataVersion = 0;
};

// The backend's copy of the state, loaded into separate trees. If loading fails, the player's own trees aren't affected.
struct CloudCopy {
    explicit CloudCopy(Json json) : json(std::move(json)), consumables(progress), settings(progress) {
        for (Setting<>* tree : {static_cast<Setting<>*>(&progress), static_cast<Setting<>*>(&consumables),
                                static_cast<Setting<>*>(&settings)}) {
            tree->SetFromJsonData(this->json);
        }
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
    void TakeSnapshot() {
        sync.isBehind = false;
        localProgressJson = Setting<>::MergeSettingsToJsonData(userData.GetSavedTrees());
        sentScores = sync.levelScores;
        sentName = userData.GetSettings().GetProfile().GetUserName();
        countsWhenSent = userData.GetConsumables().GetCounts();
    }
    using ResultHandler = std::function<void(const SyncProgressResult&)>;
    void Send(const Json& state, bool forceOverride, bool isLogin, ResultHandler onResult,
              const Json& backup = nullptr);
    static Engine::Routine StopBlocking(std::shared_ptr<Call> call);
    void Release();
    void Tell(Result result) {
        if (callback) std::exchange(callback, {})(result);
    }

    void LookForNewerVersion(const ComposedErrorCode& failure);
    void OnSuccess(const SyncProgressResult& reply);
    void OnResult(const SyncProgressResult& reply);
    void Resolve(const SyncProgressResult& reply);
    bool IsAcceptable(const SyncProgressResult& reply) const;
    void FollowBackend();
    void AskPlayer();
    void CheckAgain(void (Call::*choose)());
    void ChooseCloud();
    void ChooseLocal();
    void SendChoice(const Json& replaced = nullptr);
    bool TakeOverCloudCopy();
    void GrantMissing(const std::vector<PaidGoods::Purchase>& paid);
    ProgressData Describe(UserProgress& progress, const UserConsumables& consumables,
                          const std::string& clubName) const;

    CloudSync& sync;
    UserDataBehaviour& userData;
    Callback callback;
    bool isThirdPartyLogin;
    Json localProgressJson;
    std::vector<LevelScore> sentScores;
    std::string sentName;
    CommandLibrary::Token spinner;   // shown while the player's choice is being sent
    UserConsumables::Goods countsWhenSent;   // the player's goods in the snapshot; later changes are kept

    std::unique_ptr<CloudCopy> cloud;
    std::int64_t createdAt = 0;
    std::shared_ptr<AnalyticsProgressSyncData> analyticsData = std::make_shared<AnalyticsProgressSyncData>();
    bool differentMaxWorlds = false;
    std::function<void()> afterwards;   // runs when the sync has finished
    Engine::RunningRoutine timeLimit;
    bool isChosen = false, isTakenOver = false, isFinished = false;
};

CloudSync::CloudSync(UserDataBehaviour& userData) : dialogs(std::make_unique<ConflictDialogs>()), userData(userData) {}
CloudSync::~CloudSync() { dialogs = nullptr; }   // closes open dialogs first, which ends the syncs that wait for an answer

void CloudSync::SyncProgress(Callback callback, bool force, bool isThirdPartyLogin, bool forceOverride) {
    if (!canSync || resolving || (running && !force)) {
        isBehind = canSync;
        if (callback) callback(canSync ? Result::AlreadySyncing : Result::Error);
        return;
    }
    const auto call = std::make_shared<Call>(*this, std::move(callback), isThirdPartyLogin);
    if (!running) running = call;
    call->Start(forceOverride);
}

void CloudSync::SyncLevelScoreWithServer(int world, int level) {
    UserProgress& progress = userData.GetProgress();
    levelScores.push_back({progress.GetConfiguration().GetAbsoluteLevelIndex({world, level}),
                           progress.GetLevel({world, level}).GetMaxScore()});
    SyncProgress();
}

Engine::Routine CloudSync::WaitForSyncs(std::function<void()> afterAction) {
    co_await Engine::While{[this] { return IsSyncing(); }};
    afterAction();
}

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

    const std::string newId = Vantor::OrbixSdk::OrbixService::GetService().GenerateNewOrbixForTestingOnly();
    Engine::Preferences::SetText(newId, Engine::Random::MakeGuid());
    DataFramework::Get<PlayerIdHelper>()->ClearPlayerId();
    ForgetPlayerInSdk();
}

// --- Sending

void CloudSync::Call::Start(bool forceOverride) {
    timeLimit = userData.StartRoutine(StopBlocking(shared_from_this()));
    Send(localProgressJson, forceOverride, isThirdPartyLogin,
         [self = shared_from_this()](const SyncProgressResult& reply) { self->OnResult(reply); });
}

Engine::Routine CloudSync::Call::StopBlocking(std::shared_ptr<Call> call) {
    co_await Engine::RealSeconds{maxBlockingSeconds};
    call->Release();
}

void CloudSync::Call::Release() {
    if (sync.running.get() == this) sync.running = nullptr;
}

void CloudSync::Call::Send(const Json& state, bool forceOverride, bool isLogin, ResultHandler onResult,
                           const Json& backup) {
    const auto fail = [self = shared_from_this()] {
        self->spinner = nullptr;
        self->Finish(Result::Error);
    };
    const auto onFailure = [self = shared_from_this(), fail](const ComposedErrorCode& failure) {
        Engine::Guard([&] { self->LookForNewerVersion(failure); }, "while handling a rejected sync");
        fail();
    };
    const auto& logins = userData.GetAccountLinks();
    const auto onAnswer = [=, self = shared_from_this(), &logins, sent = logins.GetSentCount()](const SyncProgressResult& reply) {
        if (!reply.success && !forceOverride && sent != logins.GetSentCount()) {   // the reply may be about the previous account
            self->TakeSnapshot();
            return self->Send(self->localProgressJson, false, isLogin, onResult);
        }
        if (!Engine::Guard([&] { onResult(reply); }, "while handling the response to a sync")) fail();
    };
    const auto send = [&] {
        DataFramework::Get<AWSCognitoLambda>()->SyncUserAsync(
            state, sentScores, forceOverride, isLogin,
            {.onResult = onAnswer, .onFailure = onFailure}, backup);
    };
    if (!Engine::Guard(send, "while sending the player's state")) fail();
}

void CloudSync::Call::LookForNewerVersion(const ComposedErrorCode& failure) {
    if (!failure.Is(ErrorCodes::newerVersionSaved)) return;
    userData.GetProgress().SetSyncedProgressVersion(
        JsonDataExtension::GetData<UpdateVersionErrorData>(failure.originJsonData).backendDataVersion);
    sync.dialogs->ShowVersionUpdate();
}

void CloudSync::Call::Finish(Result result, const SyncProgressResult& reply) {
    if (std::exchange(isFinished, true)) return;
    const auto self = shared_from_this();
    if (sync.resolving == self) {
        sync.resolving = nullptr;
        sync.isWaitingForInput = false;
    }
    timeLimit.Stop();
    Release();

    if (result == Result::Success) Engine::Guard([&] { OnSuccess(reply); }, "after a sync");
    const bool hasCityChanged = differentMaxWorlds && (isTakenOver || result == Result::Success);
    if (hasCityChanged) Engine::Guard([&] { sync.differentMaxWorldProgressLoaded(); }, "while changing to another city");
    Tell(result);
    if (afterwards) std::exchange(afterwards, {})();
    if (isTakenOver) sync.serverProgressApplied();
    if (sync.isBehind) sync.SyncProgress();
}

void CloudSync::Call::OnSuccess(const SyncProgressResult& reply) {
    Extension::GenericEnumerableExtensions::BatchRemove(sync.levelScores, sentScores);
    userData.GetConsumables().SyncProtectedGoods(reply.protectedGoods, countsWhenSent);
    ProfileSettings& profile = userData.GetSettings().GetProfile();   // the player may have changed their name during the sync
    if (!reply.filteredName.empty() && profile.GetUserName() == sentName) profile.SetUserName(reply.filteredName);
    if (isChosen) userData.GetSettings().GetClubSettings().RefreshNow();   // the club depends on the chosen state
    sync.syncSuccess();
}

// --- Responses

void CloudSync::Call::OnResult(const SyncProgressResult& reply) {
    if (reply.success) {
        userData.GetSettings().GetSegmentation().SetAccountCreationTimestamp(reply.createdAt);
        Finish(Result::Success, reply);
    } else if (sync.resolving) {
        Finish(Result::AlreadySyncing);
    } else {
        sync.resolving = shared_from_this();
        Resolve(reply);
    }
}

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

// Returns false if the copy's progress is impossible. Also returns false if the copy has no progress and no `instructions`, but
// would replace the player's progress without asking them. The copy's city doesn't have to exist on this device: it may be new, or
// have been removed.
bool CloudSync::Call::IsAcceptable(const SyncProgressResult& reply) const {
    const WorldLevelIndex max = cloud->progress.GetMax();
    GameConfigurationWrapper& document = userData.GetProgress().GetConfiguration();
    const auto* last = document.GetLastCity(true);
    const int lastReachable = std::max(last ? last->cityId + 1 : 0, userData.GetProgress().GetMaxWorld());
    const bool isReachable = max.worldIndex >= 0 && max.worldIndex <= lastReachable && max.levelIndex >= 0;
    const bool isLoss = max.IsFirstLevel() && !userData.GetProgress().GetMax().IsFirstLevel();
    const bool hasInstruction = std::ranges::any_of(instructions, [this](const char* name) { return cloud->json.contains(name); });
    if (isReachable && !(isLoss && reply.shouldForceGet && !hasInstruction)) return true;
    Engine::Log::Error("The backend's copy of the player's state was rejected: its furthest level is {}", max.ToString());
    return false;
}

void CloudSync::Call::FollowBackend() {
    const auto self = shared_from_this();
    if (cloud->HasFlag("clearIdentity")) {
        sync.dialogs->AskYesNo("clearIdentity_header", Translate("clearIdentity_text"), [self](bool yes) {
            if (!yes) return self->ChooseLocal();
            self->afterwards = [self] {
                self->sync.ClearIdentityAndStopSyncing();
                Engine::World::Get().Quit();
            };
            self->ChooseCloud();
        });
    } else if (const std::string created = cloud->GetText("createCheckpointGUID"); !created.empty()) {
        if (!EncryptedJsonFileStorage::CreateCheckpoint(userData.GetSavedTrees(), created)) {
            return Finish(Result::Error);
        }
        ChooseCloud();
        sync.dialogs->ShowMessage(Translate("createCheckpoint_header"), Translate("createCheckpoint_text", created));
    } else if (const std::string loaded = cloud->GetText("loadCheckpointGUID"); !loaded.empty()) {
        sync.dialogs->AskYesNo(
            "loadCheckpoint_header", Translate("loadCheckpoint_text", loaded), [self, loaded](bool yes) {
                if (!yes) return self->ChooseLocal();
                if (!EncryptedJsonFileStorage::LoadCheckpoint(self->userData.GetSavedTrees(), loaded)) {
                    return self->Finish(Result::Error);
                }
                self->afterwards = [] { Engine::World::Get().Quit(); };
                self->ChooseLocal();
            });
    } else {
        ChooseCloud();
    }
}

void CloudSync::Call::AskPlayer() {
    sync.isWaitingForInput = true;
    Tell(Result::Pending);
    // If the question disappears without an answer, finish this sync. The next sync asks again.
    const auto end = [self = shared_from_this(), hub = Engine::Handle(&userData)](bool* isAnswered) {
        if (hub && !*isAnswered) self->Finish(Result::Error);
        delete isAnswered;
    };
    const auto answer = [self = shared_from_this(), isAnswered = std::shared_ptr<bool>(new bool(false), end)](auto choose) {
        return [=] {
            if (!std::exchange(*isAnswered, true)) self->CheckAgain(choose);
        };
    };
    sync.dialogs->AskForProgress({.local = Describe(userData.GetProgress(), userData.GetConsumables(),
                                                    userData.GetSettings().GetClubSettings().GetClubName()),
                                  .cloud = Describe(cloud->progress, cloud->consumables, cloud->GetText("clubName")),
                                  .onLocal = answer(&Call::ChooseLocal),
                                  .onCloud = answer(&Call::ChooseCloud)},
                                 isThirdPartyLogin);
}

// Syncs once more before the choice is applied. The player may have continued on another device or changed the account
// before they answered. If the backend's copy is a different one now, the player has to choose again.
void CloudSync::Call::CheckAgain(void (Call::*choose)()) {
    sync.isWaitingForInput = false;
    spinner = sync.dialogs->ShowSpinner();
    TakeSnapshot();
    Send(localProgressJson, false, false, [self = shared_from_this(), choose](const SyncProgressResult& reply) {
        self->spinner = nullptr;
        if (!reply.success && reply.userData != self->cloud->json) return self->Resolve(reply);
        (self.get()->*choose)();
    });
}

ProgressData CloudSync::Call::Describe(UserProgress& progress, const UserConsumables& consumables,
                                       const std::string& clubName) const {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar);
    return {progress.GetMaxWorld(), progress.GetMaxLevel(), consumables.GetGold(),
            tournament.HasData()
                ? progress.GetTournamentScore(TournamentTypes::UserBlueStar, tournament.GetTournamentId())
                : 0,
            clubName};
}

void CloudSync::Call::ChooseLocal() {
    if (std::exchange(isChosen, true)) return;
    sync.isWaitingForInput = false;
    differentMaxWorlds = cloud->progress.GetMaxWorld() != userData.GetProgress().GetMaxWorld();
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireClientProgressSelected(analyticsData);
    GrantMissing(cloud->settings.GetPaidGoods().GetLatest());
    SendChoice();
}

void CloudSync::Call::ChooseCloud() {
    if (std::exchange(isChosen, true)) return;
    sync.isWaitingForInput = false;
    differentMaxWorlds = cloud->progress.GetMaxWorld() != userData.GetProgress().GetMaxWorld();
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireServerProgressSelected(analyticsData);
    const Json replaced = localProgressJson;
    if (!TakeOverCloudCopy()) return Finish(Result::Error);
    spinner = sync.dialogs->ShowSpinner();
    SendChoice(replaced);
}

// Saves the chosen state before sending it. If the response gets lost, the next sync sends this state again.
void CloudSync::Call::SendChoice(const Json& replaced) {
    userData.SaveNow();
    TakeSnapshot();
    const auto finish = [self = shared_from_this()](const SyncProgressResult& reply) {
        self->spinner = nullptr;
        self->Finish(reply.success ? Result::Success : Result::Error, reply);
    };
    Send(localProgressJson, true, false, finish, replaced);
}

bool CloudSync::Call::TakeOverCloudCopy() {
    const auto trees = userData.GetSavedTrees();
    const Json before = Setting<>::MergeSettingsToJsonDataLocally(trees);
    const auto paid = userData.GetSettings().GetPaidGoods().GetLatest();
    sync.isTakingOver = true;
    const std::shared_ptr<void> end(nullptr, [&sync = sync](void*) { sync.isTakingOver = false; });
    try {
        for (Setting<>* tree : trees) tree->SetFromJsonData(cloud->json);
        if (cloud->HasFlag("updateByQAJob")) {
            userData.GetProgress().SetFTUEsToDone(cloud->progress.GetMaxWorld(), cloud->progress.GetMaxLevel());
        }
        userData.SettleSyncedProgress();
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(),
                                    "while taking over the backend's copy of the player's state");
        for (Setting<>* tree : trees) tree->SetFromJsonDataLocally(before);
        return false;
    }
    userData.GetSettings().GetSegmentation().SetAccountCreationTimestamp(createdAt);
    const UserConsumables::Goods counts = userData.GetConsumables().GetCounts();
    userData.GetConsumables().SyncProtectedGoods(counts, counts);   // keeps the counts within their limits
    GrantMissing(paid);
    return isTakenOver = true;
}

// Grants purchases that only exist in the state that wasn't chosen.
void CloudSync::Call::GrantMissing(const std::vector<PaidGoods::Purchase>& paid) {
    userData.GetSettings().GetPaidGoods().GrantMissing(paid, createdAt, userData.GetConsumables(), userData.GetSettings());
}

}  // namespace Corvex
