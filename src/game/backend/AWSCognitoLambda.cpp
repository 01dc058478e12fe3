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

// Aborts all calls, and forgets the correct date, which the backend's answers contained. From now on, the game uses the device's
// clock.
void AWSCognitoLambda::OnDestroy() {
    Engine::Clock::SetPhoneAhead({});
    for (auto& [path, calls] : std::exchange(runningRequests, {})) {
        for (const Pending& pending : calls) pending->request->Dispose();
    }
}

// --- Calling

// Sends a call to the backend. While the same function is already running, `invocationType` can refuse the call, or let it wait for
// the running request if that has the same parameters. Returns null if the call was refused, or if there is no network. In both
// cases, onFailure was called.
AWSCognitoLambda::Request AWSCognitoLambda::RunLambdaFunction(const std::string& functionPath, Json parameters,
                                                              LambdaInvocationType invocationType, int timeout,
                                                              Callbacks<Json> callbacks) {
    Assert::IsFalse(functionPath.empty(), "string.IsNullOrEmpty(functionPath)");
    ASSERT_PRESENT(parameters);
    const auto refuse = [&](const Json& error) {
        if (callbacks.onFailure) callbacks.onFailure(ComposedErrorCode(error));
        return nullptr;
    };

    const auto running = runningRequests.find(functionPath);
    if (invocationType == LambdaInvocationType::IgnoreNewWhenRunning && running != runningRequests.end()) {
        return refuse(MakeError("Lambda is already running", "Lambda has been already called and it is pending a response.",
                                ErrorCodes::lambdaIsAlreadyRunning));
    }
    // Compares the parameters without the common fields, because those differ in each call.
    const Json sharedParameters = invocationType == LambdaInvocationType::SubscribeToPending ? parameters : Json();
    const bool mayShareRequest = !sharedParameters.is_null();
    if (mayShareRequest && running != runningRequests.end()) {
        const auto isEqual = [&](const Pending& pending) { return pending->sharedParameters == sharedParameters; };
        const auto equalRequest = std::ranges::find_if(running->second, isEqual);
        if (equalRequest != running->second.end()) {
            (*equalRequest)->callers.push_back(std::move(callbacks));
            return (*equalRequest)->request;
        }
    }
    const std::string guid = Engine::Random::MakeGuid();
    if (!Engine::Platform::IsNetworkReachable()) {
        refuse(MakeError("no Internet Connection Error", notReachable, ErrorCodes::internetIsUnreachable));
        GetAnalytics().FireLambdaSkipped(
            AnalyticsLambdaData().SetARN(functionPath).SetGUID(guid).SetError(notReachable));
        if (functionPath == GetLambdas().GetConfiguration) SetBackendReached(false);   // other calls don't decide this
        return nullptr;
    }
    AddCommonFields(parameters, guid);
    return Send(functionPath, sharedParameters, parameters, guid, timeout, std::move(callbacks));
}

// Adds what the backend gets with each call: facts about the game, the device and the player.
void AWSCognitoLambda::AddCommonFields(Json& parameters, const std::string& guid) const {
    parameters["requestTimestamp"] = Engine::Clock::GetUnixMilliseconds();
    parameters["clientDeviceModel"] = Engine::Platform::GetDeviceModel();
    parameters["clientVersion"] = Engine::Platform::GetAppVersion();
    parameters["platform"] = "Android";
    parameters["storeType"] = GetStoreType();
    parameters["guid"] = guid;
    parameters["orbix"] = Vantor::OrbixSdk::OrbixService::GetService().GetOrbix();   // the id of the device at all services

    const auto& adId = AnalyticsDataDispatcher::adId;
    parameters["adid"] = adId ? Json(*adId) : Json();
    parameters["limitedAdTracking"] = AnalyticsDataDispatcher::limitedAdTracking.value_or(false) ? "True" : "False";
    parameters["progressVersion"] = progressVersion;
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

// Creates the web request for a call, and sends it. If the configuration hasn't arrived yet, the request waits for it.
// Later calls with the same `sharedParameters` can wait for this request. They are null if it can't be shared. The request's
// callbacks keep `pending` alive, which keeps the request alive, until End() removes the callbacks.
AWSCognitoLambda::Request AWSCognitoLambda::Send(const std::string& functionPath, const Json& sharedParameters,
                                                 const Json& parameters, const std::string& guid, int timeout,
                                                 Callbacks<Json> callbacks) {
    const JsonCredentials& credentials = CredentialsObject::GetData();
    const CloudFrontRequest::Headers headers = {
        {"cognito-identity-id", DataFramework::Get<PlayerIdHelper>()->GetPlayerId()},
        {"x-api-key", credentials.apiGatewayApiKey},
    };
    const auto request = CloudFrontRequest::Make(credentials.cloudfrontApiUrl, functionPath,
                                                 CompressionWrapper::Wrap(parameters).dump(), guid, headers, timeout);
    const auto pending = std::make_shared<PendingLambdaRequest>(functionPath, sharedParameters, request,
                                                                std::vector{std::move(callbacks)});
    request->textSucceeded.Add(*this, [=, this](const std::string& text) {
        if (!isQuitting) OnReply(pending, text);
    });
    request->failed.Add(*this, [=, this](const CloudFrontException& exception) {
        if (!isQuitting) OnNoValidAnswer(pending, exception);
    });
    runningRequests[functionPath].push_back(pending);
    GetAnalytics().FireLambdaStarted(AnalyticsLambdaData().SetARN(functionPath).SetGUID(guid));
    if (hasFinishedGetConfiguration || functionPath == GetLambdas().GetConfiguration) {
        request->Send();
    } else {
        StartRoutine(SendWhenConfigured(pending, timeout));
        configurationNeeded();
    }
    return request;
}

// The backend must be asked for the configuration before anything else. Sends a request as soon as the configuration has arrived.
// If that takes longer than the request's timeout, the request fails.
Engine::Routine AWSCognitoLambda::SendWhenConfigured(Pending pending, int timeout) {
    const double deadline = Engine::Clock::GetUnscaledTime() + timeout;
    co_await Engine::Until{[=, this] { return hasFinishedGetConfiguration || Engine::Clock::GetUnscaledTime() >= deadline; }};
    if (hasFinishedGetConfiguration) {
        pending->request->Send();
    } else if (!isQuitting) {
        constexpr const char* message = "GetConfiguration must be called as the first lambda.";
        pending->error = message;
        EndWithError(pending, ComposedErrorCode(MakeError("get Configuration Must Be Called First", message)));
    }
}

// --- Answers

// Finds out whether an answer contains a result or an error. An "unhandled" error is a fault of the backend. By a "handled" error,
// the backend refuses the call. An unreadable answer counts as none.
void AWSCognitoLambda::OnReply(const Pending& pending, const std::string& text) {
    std::shared_ptr<const Json> reply;
    try {
        const bool isConfiguration = pending->functionPath == GetLambdas().GetConfiguration;
        reply = isConfiguration ? ReadConfiguration(text) : std::make_shared<Json>(ReadReply(text));
    } catch (const std::exception& error) {
        const std::string message = fmt::format("The answer can't be read: {}", error.what());
        return OnNoValidAnswer(pending, {message, pending->request->GetResponseCode(), text});
    }
    SetBackendReached(true);

    for (const auto& [key, log] : {std::pair("unhandledError", &LambdaLog::UnhandledError),
                                   std::pair("handledError", &LambdaLog::HandledError)}) {
        const Json error = ReadError(*reply, key, pending->functionPath);
        if (error.is_null()) continue;
        pending->error = log(error);
        return EndWithError(pending, ComposedErrorCode(error));
    }
    static const Json emptyResult = "";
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
            pending->error = LambdaLog::Exception(pending->functionPath, exception);
            if (caller.onFailure) caller.onFailure(ComposedErrorCode(exception));
        }
    });
}

// Sets the game's clock to the date of an answer, if they differ by more than a minute. Smaller differences are normal,
// because answers take some time. Answers that took more than a minute are ignored, because the device may have been asleep
// before it read them.
void AWSCognitoLambda::CorrectClock(const PendingLambdaRequest& answered) {
    const Engine::UtcTime now = Engine::Clock::GetUtc();
    const auto isNow = [=](Engine::UtcTime time) { return std::chrono::abs(time - now) <= std::chrono::minutes(1); };
    const auto backendDate = answered.request->GetDate();
    if (!backendDate || !isNow(answered.startedAt)) return;
    const Engine::UtcTime correctDate = isNow(*backendDate) ? now : *backendDate;
    Engine::Clock::SetPhoneAhead(Engine::Clock::GetPhoneUtc() - correctDate);   // by how much the device's clock is ahead
    const std::string dateForNextStart = Engine::KnownDate::Write();   // in case there is no network then
    if (dateForNextStart != Engine::Preferences::GetText(knownDate)) Engine::Preferences::SetText(knownDate, dateForNextStart);
}

// Called if there was no answer, or if it can't be read.
void AWSCognitoLambda::OnNoValidAnswer(const Pending& pending, const CloudFrontException& exception) {
    pending->error = LambdaLog::Exception(pending->functionPath, exception);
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
    data.SetARN(pending->functionPath).SetGUID(pending->request->GetGuid()).SetSuccess(!pending->error);
    if (pending->error) data.SetError(pending->error);
    GetAnalytics().FireLambdaEnded(std::move(data));
    pending->request->Dispose();
}

AnalyticsDataDispatcher& AWSCognitoLambda::GetAnalytics() const {
    return *DataFramework::Get<AnalyticsDataDispatcher>();
}

// --- Clubs

// Saves whether clubs are under maintenance, and until when if the backend's error contains that.
void AWSCognitoLambda::OnClubsApiError(const Json& error) {
    const auto code = JsonDataExtension::GetErrorCode(error);
    if (code == ErrorCodes::clubsUnderMaintenanceUntil) {
        const Json::json_pointer path("/data/maintenanceUntil");
        const Json until = error.contains(path) ? error[path] : Json();
        clubsMaintenanceUntil = until.is_number_integer() ? std::optional(until.get<std::int64_t>()) : std::nullopt;
    }
    SetClubsMaintenance(code == ErrorCodes::clubsUnderMaintenance || code == ErrorCodes::clubsUnderMaintenanceUntil);
}

void AWSCognitoLambda::SetClubsMaintenance(bool isOn) {
    if (!isOn) clubsMaintenanceUntil.reset();
    if (clubsMaintenance == isOn) return;
    clubsMaintenance = isOn;
    maintenanceChange();
}

}  // namespace Corvex
