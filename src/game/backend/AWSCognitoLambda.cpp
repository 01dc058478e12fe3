#include "game/backend/AWSCognitoLambda.h"

#include "engine/core/KnownDate.h"
#include "engine/core/ParseJson.h"
#include "engine/core/Random.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/CompressionWrapper.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/LambdaLog.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/documents/Encryption.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/device/LocalizationInitializer.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsLambdaData;
using Assertions::Assert;
using Engine::Json;
using Extension::JsonDataExtension;

REGISTER_COMPONENT(AWSCognitoLambda)

namespace {

constexpr const char* knownDate = "knownDate";   // key in Preferences; its value tells the correct date at the next start
constexpr const char* notReachable = "The internet is currently not reachable.";

// Creates errors in the backend's format, for problems that the game itself has found.
Json MakeError(const char* errorType, const char* errorMessage) {
    return {{"errorType", errorType}, {"errorMessage", errorMessage}};
}
Json MakeError(const char* errorType, const char* errorMessage, ErrorCodes identifier) {
    Json error = MakeError(errorType, errorMessage);
    error["identifier"] = static_cast<int>(identifier);
    return error;
}

void ReportFailure(const LambdaCallbacks<Json>& callbacks, const Json& error) {
    if (callbacks.onFailure) callbacks.onFailure(ComposedErrorCode(error));
}

// Reads the backend's answer, which is usually compressed. Throws if it has another format.
Json ReadReply(const std::string& text) {
    Json reply = Engine::ParseJson(text);
    if (reply.is_object() && reply.contains("gzip")) reply = CompressionWrapper::Unwrap(reply);
    return Engine::CheckType(reply, Json::value_t::object);
}

// Returns the error that an answer has under this key, or null. An error is an object or an array. Objects also get the name of the
// function, for the logs.
Json ReadError(const Json& reply, const char* key, const std::string& functionPath) {
    const auto found = reply.find(key);
    if (found == reply.end() || !found->is_structured()) return nullptr;
    Json error = *found;
    if (error.is_object()) error["_lambda"] = functionPath;
    return error;
}

// Creates the web request for a call of a backend function, but doesn't send it yet.
AWSCognitoLambda::Request MakeRequest(const std::string& functionPath, const Json& parameters, const std::string& guid,
                                      int timeout) {
    const JsonCredentials& credentials = CredentialsObject::GetData();
    const CloudFrontRequest::Headers headers = {
        {"cognito-identity-id", DataFramework::Get<PlayerIdHelper>()->GetPlayerId()},
        {"x-api-key", credentials.apiGatewayApiKey},
    };
    return CloudFrontRequest::Make(credentials.cloudfrontApiUrl, functionPath, CompressionWrapper::Wrap(parameters).dump(), guid,
                                   headers, timeout);
}

}  // namespace

// Returns the paths of all backend functions. They are read once.
const Lambdas& AWSCognitoLambda::GetLambdas() {
    if (!lambdas) {
        const auto data = Encryption::GetCheckedJsonData("lambdaAsset");
        if (!data) throw std::runtime_error("the paths of the backend's functions are missing");
        lambdas = Lambdas::CreateFromJson(*data);
    }
    return *lambdas;
}

StoreTypes AWSCognitoLambda::GetStoreType() {
    const std::string store = Engine::Platform::GetStore();
    if (store == "com.android.vending") return StoreTypes::GooglePlayStore;
    return store == "com.amazon.venezia" ? StoreTypes::AmazonAppStore : StoreTypes::None;
}

void AWSCognitoLambda::OnStart() {
    GetLambdas();
    Engine::KnownDate::Read(Engine::Preferences::GetText(knownDate));
}

void AWSCognitoLambda::OnFocus(bool hasFocus) {
    if (!hasFocus) hadSeenServerThisSession = false;
}

// Called when the game ends. Aborts all calls. Tests can start the game several times in one process, and the clock goes on between
// them. So it must also forget the date that this game got from its server.
void AWSCognitoLambda::OnDestroy() {
    Engine::Clock::SetPhoneAhead({});
    for (auto& [path, calls] : std::exchange(runningRequests, {})) {
        for (const Pending& pending : calls) pending->request->Dispose();
    }
}

// --- Calling

// Sends a request to the game's server, which calls one of its functions, for example the one that joins a club. `invocationType`
// says what happens if the game is still waiting for the answer to an earlier call of the same function. The new call is sent
// anyway, or is refused, or gets the same answer if it has the same parameters. Returns null if the call was refused, or if there
// is no network. In these cases, `onFailure` was called.
AWSCognitoLambda::Request AWSCognitoLambda::RunLambdaFunction(const std::string& functionPath, Json parameters,
                                                              LambdaInvocationType invocationType, int timeout,
                                                              Callbacks<Json> callbacks) {
    Assert::IsFalse(functionPath.empty(), "string.IsNullOrEmpty(functionPath)");
    ASSERT_PRESENT(parameters);   // only logs a warning: a call without parameters is still sent
    const bool isRunning = runningRequests.contains(functionPath);
    if (isRunning && invocationType == LambdaInvocationType::IgnoreNewWhenRunning) {
        ReportFailure(callbacks, MakeError("Lambda is already running",
                                           "Lambda has been already called and it is pending a response.",
                                           ErrorCodes::lambdaIsAlreadyRunning));
        return nullptr;
    }
    // Calls with the same key share a request. The key is a copy of the parameters, because AddCommonFields() adds others that are
    // different in each call, such as the time. If the key is null, the request isn't shared.
    const bool mayShareRequest = invocationType == LambdaInvocationType::SubscribeToPending;
    const Json sharingKey = mayShareRequest ? parameters : Json();
    if (const Pending sameRequest = FindRequestToShare(functionPath, sharingKey)) {
        sameRequest->callers.push_back(std::move(callbacks));
        return sameRequest->request;
    }
    const std::string guid = Engine::Random::MakeGuid();
    if (!Engine::Platform::IsNetworkReachable()) {
        FailWithoutNetwork(functionPath, guid, callbacks);
        return nullptr;
    }
    AddCommonFields(parameters, guid);
    return Send(functionPath, sharingKey, parameters, guid, timeout, std::move(callbacks));
}

// If the game calls a function of the server twice with the same parameters, one request is enough for both calls. Returns the
// request of the first call, if the server hasn't answered it yet. The key contains the parameters. It is null for calls that need
// a request of their own.
AWSCognitoLambda::Pending AWSCognitoLambda::FindRequestToShare(const std::string& functionPath, const Json& sharingKey) const {
    const auto running = runningRequests.find(functionPath);
    if (sharingKey.is_null() || running == runningRequests.end()) return nullptr;
    const auto hasSameKey = [&](const Pending& pending) { return pending->sharingKey == sharingKey; };
    const auto found = std::ranges::find_if(running->second, hasSameKey);
    return found != running->second.end() ? *found : nullptr;
}

// Called if a call can't be sent to the server, because the phone has no network. Tells the caller and analytics.
void AWSCognitoLambda::FailWithoutNetwork(const std::string& functionPath, const std::string& guid,
                                          const Callbacks<Json>& callbacks) {
    ReportFailure(callbacks, MakeError("no Internet Connection Error", notReachable, ErrorCodes::internetIsUnreachable));
    GetAnalytics().FireLambdaSkipped(AnalyticsLambdaData().SetARN(functionPath).SetGUID(guid).SetError(notReachable));
    // The game counts as offline if it can't get its configuration. Other calls don't decide this, because they can fail by chance.
    const bool isForConfiguration = functionPath == GetLambdas().GetConfiguration;
    if (isForConfiguration) SetBackendReached(false);
}

// Called before the game calls a function of its server. Adds facts about the game, the phone and the player, which the server gets
// with each call. `guid` identifies the call.
void AWSCognitoLambda::AddCommonFields(Json& parameters, const std::string& guid) const {
    parameters["requestTimestamp"] = Engine::Clock::GetUnixMilliseconds();
    parameters["clientDeviceModel"] = Engine::Platform::GetDeviceModel();
    parameters["clientVersion"] = Engine::Platform::GetAppVersion();
    parameters["platform"] = "Android";   // this is the Android version of the game, even if it runs on a desktop
    parameters["storeType"] = GetStoreType();
    parameters["guid"] = guid;
    parameters["orbix"] = Vantor::OrbixSdk::OrbixService::GetService().GetOrbix();   // the publisher's ID of the phone

    const auto& adId = AnalyticsDataDispatcher::adId;
    parameters["adid"] = adId ? Json(*adId) : Json();
    parameters["limitedAdTracking"] = AnalyticsDataDispatcher::limitedAdTracking.value_or(false) ? "True" : "False";
    parameters["progressVersion"] = progressVersion;   // the format in which the game saves the player's progress
    const Json attribution = GetAnalytics().GetAdjustAttributionJson();
    if (!attribution.is_null()) parameters["adjustAttribution"] = attribution;

    auto* document = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    const WorldLevelIndex furthestLevel = IPlayerFacts::Get().GetMax();
    parameters["progressLevelNumber"] = 1 + document->GetAbsoluteLevelIndex(furthestLevel);
    parameters["gameLanguage"] = LocalizationInitializer::GetCurrentLanguage();
    parameters["tileSets"] = Extension::JsonExtension::ToJson(IPlayerFacts::Get().GetOwnedTileSets());   // a JSON text
    const Json& remoteConfig = GetAnalytics().GetFirebaseRemoteConfigJson();
    if (!remoteConfig.empty()) parameters["firebaseRemoteConfig"] = remoteConfig;
}

// Calls a function of the game's server, for example the one that joins a club. The callbacks get the answer.
//
// If the game makes the same call again before the answer arrives, RunLambdaFunction() doesn't send a second request. It finds this
// one by its `sharingKey`, and adds the callbacks of the second call. If the key is null, each call needs its own request.
AWSCognitoLambda::Request AWSCognitoLambda::Send(const std::string& functionPath, const Json& sharingKey, const Json& parameters,
                                                 const std::string& guid, int timeout, Callbacks<Json> callbacks) {
    const Request request = MakeRequest(functionPath, parameters, guid, timeout);
    const auto pending = std::make_shared<PendingLambdaRequest>(functionPath, sharingKey, request,
                                                                std::vector{std::move(callbacks)});
    // These callbacks keep `pending` alive until End() removes them.
    request->textSucceeded.Add(*this, [=, this](const std::string& text) {
        if (!isQuitting) OnReply(pending, text);
    });
    request->failed.Add(*this, [=, this](const CloudFrontException& exception) {
        if (!isQuitting) OnNoValidAnswer(pending, exception);
    });
    runningRequests[functionPath].push_back(pending);
    GetAnalytics().FireLambdaStarted(AnalyticsLambdaData().SetARN(functionPath).SetGUID(guid));
    // The game must get its configuration from the server before it calls other functions.
    const bool mayBeSentNow = hasFinishedGetConfiguration || functionPath == GetLambdas().GetConfiguration;
    if (mayBeSentNow) {
        request->Send();
    } else {
        StartRoutine(SendWhenConfigured(pending, timeout));
        configurationNeeded();   // if there was no network, the game requests the configuration again now
    }
    return request;
}

// Called if the game calls a function of its server before the server has sent the game's configuration. The configuration must
// come first, so this waits for it, and then sends the request. If that takes longer than the timeout (in seconds), the call fails.
Engine::Routine AWSCognitoLambda::SendWhenConfigured(Pending pending, int timeout) {
    const double deadline = Engine::Clock::GetUnscaledTime() + timeout;
    co_await Engine::Until{[=, this] { return hasFinishedGetConfiguration || Engine::Clock::GetUnscaledTime() >= deadline; }};
    if (hasFinishedGetConfiguration) {
        pending->request->Send();
    } else if (!isQuitting) {
        constexpr const char* message = "GetConfiguration must be called as the first lambda.";
        pending->errorForAnalytics = message;
        EndWithError(pending, ComposedErrorCode(MakeError("get Configuration Must Be Called First", message)));
    }
}

// --- Answers

// The game has called a function of its server, for example the one that joins a club, and `text` is the answer. It contains a
// result or an error. An "unhandled" error means that the function has failed, and a "handled" error that it has refused the call.
void AWSCognitoLambda::OnReply(const Pending& pending, const std::string& text) {
    std::shared_ptr<const Json> reply;
    try {
        const bool isConfiguration = pending->functionPath == GetLambdas().GetConfiguration;
        reply = isConfiguration ? ReadConfiguration(text) : std::make_shared<Json>(ReadReply(text));
    } catch (const std::exception& error) {
        const std::string message = fmt::format("The answer can't be read: {}", error.what());
        return OnNoValidAnswer(pending, {message, pending->request->GetResponseCode(), text});
    }
    SetBackendReached(true);   // even after an error, the game knows that it is online

    const Json failure = ReadError(*reply, "unhandledError", pending->functionPath);
    if (!failure.is_null()) {
        pending->errorForAnalytics = LambdaLog::UnhandledError(failure);   // logs the error, and returns its message
        return EndWithError(pending, ComposedErrorCode(failure));
    }
    const Json refusal = ReadError(*reply, "handledError", pending->functionPath);
    if (!refusal.is_null()) {
        pending->errorForAnalytics = LambdaLog::HandledError(refusal);   // logs the error, and returns its message
        return EndWithError(pending, ComposedErrorCode(refusal));
    }
    static const Json emptyResult = "";   // some functions return nothing
    const auto result = reply->find("result");
    OnResult(pending, result != reply->end() ? *result : emptyResult, text);
}

// Reads an answer that contains the configuration. It is large, and usually the same as last time. Then it isn't parsed again.
std::shared_ptr<const Json> AWSCognitoLambda::ReadConfiguration(const std::string& text) {
    if (!configuration || configurationText != text) {
        configuration = std::make_shared<Json>(ReadReply(text));
        configurationText = text;
    }
    return configuration;
}

// Passes a result to all callers. If a caller can't read it, the call counts as failed for this caller.
void AWSCognitoLambda::OnResult(const Pending& pending, const Json& result, const std::string& text) {
    if (pending->functionPath == GetLambdas().GetConfiguration) hasFinishedGetConfiguration = true;
    CorrectClock(*pending);
    const bool isFirstInSession = !hadSeenServerThisSession;   // since the game was started or came back to the foreground
    hadSeenServerThisSession = true;
    if (isFirstInSession) serverSeen();
    End(pending, [&](const Callbacks<Json>& caller) {
        try {
            if (caller.onResult) caller.onResult(result);
        } catch (const LambdaResultError& error) {
            const CloudFrontException exception(error.what(), pending->request->GetResponseCode(), text);
            pending->errorForAnalytics = LambdaLog::Exception(pending->functionPath, exception);
            if (caller.onFailure) caller.onFailure(ComposedErrorCode(exception));
        }
    });
}

// Each answer from the server contains the correct date. Tells it to the game's clock. From then on, players can no longer cheat by
// changing the phone's date, for example to get new lives at once.
void AWSCognitoLambda::CorrectClock(const PendingLambdaRequest& answered) {
    const Engine::UtcTime now = Engine::Clock::GetUtc();
    const auto isNow = [=](Engine::UtcTime time) { return std::chrono::abs(time - now) <= std::chrono::minutes(1); };
    const auto serverDate = answered.request->GetDate();
    // If the call took more than a minute, for example because the phone was asleep, the date in the answer may be out of date.
    const bool wasSlow = !isNow(answered.startedAt);
    if (!serverDate || wasSlow) return;
    // A small difference only means that the answer took some seconds. Then the game keeps its date, so that the time doesn't jump.
    const Engine::UtcTime correctDate = isNow(*serverDate) ? now : *serverDate;
    // This is needed even if the phone's date is right, because the player may change it later.
    Engine::Clock::SetPhoneAhead(Engine::Clock::GetPhoneUtc() - correctDate);
    const std::string dateForNextStart = Engine::KnownDate::Write();   // in case there is no network then
    if (dateForNextStart != Engine::Preferences::GetText(knownDate)) Engine::Preferences::SetText(knownDate, dateForNextStart);
}

// Called if there was no answer, or if it can't be read.
void AWSCognitoLambda::OnNoValidAnswer(const Pending& pending, const CloudFrontException& exception) {
    pending->errorForAnalytics = LambdaLog::Exception(pending->functionPath, exception);
    EndWithError(pending, ComposedErrorCode(exception));
    if (pending->functionPath == GetLambdas().GetConfiguration) SetBackendReached(false);
}

void AWSCognitoLambda::EndWithError(const Pending& pending, const ComposedErrorCode& failure) {
    End(pending, [&](const Callbacks<Json>& caller) {
        if (caller.onFailure) caller.onFailure(failure);
    });
}

// Tells the game whether the backend can be reached: yes after each answer, and no after a failed request for the
// configuration. Failures of other requests change nothing, because they may happen by chance.
void AWSCognitoLambda::SetBackendReached(bool isReached) {
    if (const auto network = DataFramework::Find<NetworkReachabilityChecker>()) network->SetBackendReached(isReached);
}

// Ends a request and tells its callers. The request is removed first, so that callers can repeat it at once.
void AWSCognitoLambda::End(const Pending& pending, const std::function<void(const Callbacks<Json>&)>& notify) {
    auto& calls = runningRequests[pending->functionPath];
    std::erase(calls, pending);
    if (calls.empty()) runningRequests.erase(pending->functionPath);

    for (const auto& caller : pending->callers) {
        Engine::Guard([&] { notify(caller); }, "in the callback of a backend call");
    }
    AnalyticsLambdaData data;
    data.SetARN(pending->functionPath).SetGUID(pending->request->GetGuid()).SetSuccess(!pending->errorForAnalytics);
    if (pending->errorForAnalytics) data.SetError(pending->errorForAnalytics);
    GetAnalytics().FireLambdaEnded(std::move(data));
    pending->request->Dispose();
}

AnalyticsDataDispatcher& AWSCognitoLambda::GetAnalytics() const {
    return *DataFramework::Get<AnalyticsDataDispatcher>();
}

// --- Clubs

// Called when the server has refused a call that has to do with clubs. The error tells whether clubs are closed for maintenance.
void AWSCognitoLambda::OnClubsApiError(const Json& error) {
    const auto code = JsonDataExtension::GetErrorCode(error);
    const bool tellsEnd = code == ErrorCodes::clubsUnderMaintenanceUntil;   // the error also contains the end of the maintenance
    if (tellsEnd) {
        const Json::json_pointer path("/data/maintenanceUntil");
        const Json until = error.contains(path) ? error[path] : Json();
        clubsMaintenanceUntil = until.is_number_integer() ? std::optional(until.get<std::int64_t>()) : std::nullopt;
    }
    SetClubsMaintenance(tellsEnd || code == ErrorCodes::clubsUnderMaintenance);   // after any other error, clubs count as open
}

void AWSCognitoLambda::SetClubsMaintenance(bool isOn) {
    if (!isOn) clubsMaintenanceUntil.reset();
    if (clubsMaintenance == isOn) return;
    clubsMaintenance = isOn;
    maintenanceChange();
}

}  // namespace Corvex
