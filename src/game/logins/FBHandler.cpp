#include "game/logins/FBHandler.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/UntrustedText.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/logins/IFacebookSdk.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsLoginData;
using Engine::Json;
using Engine::SpriteRef;
using enum Logger::LogCode;

REGISTER_COMPONENT(FBHandler)

namespace {

constexpr double TimeoutDuration = 3;   // the start of the game waits at most this many seconds for the SDK
constexpr double titleTimeout = 2;
const std::vector<std::string> ReadPermissionStrings = {"public_profile", "email", "user_friends"};

bool IsInitialized() { return IFacebookSdk::instance && IFacebookSdk::instance->IsInitialized(); }

AnalyticsDataDispatcher& GetAnalytics() { return *DataFramework::Get<AnalyticsDataDispatcher>(); }
AnalyticsLoginData DescribeLogin() {
    return AnalyticsLoginData().SetThirdPartyLoginType("Facebook").SetAutoLogin(false);
}

std::string ReadText(const Json& value) {
    if (value.is_null()) return "Unknown";
    return value.is_string() ? value.get<std::string>() : "";
}
std::string ReadFirstName(const Json& value) { return Extension::LimitText(ReadText(value), Extension::UntrustedName::maxUnits); }

// Returns a friend's results in one level. Leaves out values that the game doesn't display, such as most tournament
// scores, because reading them takes too long.
Json ReadLevel(const Json& level) {
    static const std::string blueStars = std::to_string(static_cast<int>(TournamentTypes::UserBlueStar));
    Json shown = Json::object();
    for (const char* key : {"maxScore", "starCount"}) {
        if (level.contains(key)) shown[key] = level[key];
    }
    const Json::json_pointer score("/tournamentScores/" + blueStars);
    if (level.contains(score)) shown["tournamentScores"][blueStars] = level[score];
    return shown;
}

// Returns a friend's results in the first `count` levels of a city.
Json ReadLevels(const Json& progress, const std::string& city, unsigned count) {
    Json levels = Json::object();
    const Json::json_pointer place("/" + city + "/levels");
    if (!progress.contains(place)) return levels;
    for (const auto& [name, level] : progress[place].items()) {
        unsigned index = count;
        std::from_chars(name.data(), name.data() + name.size(), index);
        if (index < count && name == std::to_string(index)) levels[name] = ReadLevel(level);
    }
    return levels;
}

// Returns the parts of a friend's progress that the game displays. Only reads levels that really exist, because corrupt
// data might contain millions of levels.
Json ReadProgress(const Json& progress, const GameConfigurationWrapper::Cities& cities) {
    constexpr unsigned maxEOCLevels = 1000;   // per week
    Json shown = {{"eocWorld", {{"levels", ReadLevels(progress, "eocWorld", maxEOCLevels)}}}};
    for (const char* key : {"maxWorld", "maxLevel"}) {
        if (progress.contains(key)) shown[key] = progress[key];
    }
    for (const auto* city : cities) {
        const std::string id = std::to_string(city->cityId);
        Json levels = ReadLevels(progress, "worlds/" + id, city->levelCount);
        if (!levels.empty()) shown["worlds"][id]["levels"] = std::move(levels);
    }
    return shown;
}

}  // namespace

bool FBHandler::IsLoggedIn() { return IFacebookSdk::instance && IFacebookSdk::instance->IsLoggedIn(); }
std::string FBHandler::GetUserId() const { return IsLoggedIn() ? IFacebookSdk::instance->GetUserId() : ""; }
std::string FBHandler::GetToken() const { return IsLoggedIn() ? IFacebookSdk::instance->GetToken() : ""; }

std::vector<FBHandler::Friend> FBHandler::GetFriends() const {
    std::vector<Friend> friends;
    for (auto& [id, user] : cachedFriends) friends.push_back(user);
    return friends;
}

// --- Start

Engine::Routine FBHandler::Start() {
    TimeLogger::Log("FBHandler.Load Start");
    GetPlayer().GetCloudSync().identityCleared.Add(*this, [this] { cache.Clear(); });
    const auto isOver = std::make_shared<bool>(false);
    Init([isOver] { *isOver = true; });
    const double deadline = Engine::Clock::GetUnscaledTime() + TimeoutDuration;
    co_await Engine::Until{[=] { return *isOver || Engine::Clock::GetUnscaledTime() >= deadline; }};
    TimeLogger::Log("FBHandler.Load End");
}

Engine::Routine FBHandler::LateStart() { co_await Engine::NextFrame{}; }

Engine::Routine FBHandler::WaitForSdk() {
    const double deadline = Engine::Clock::GetUnscaledTime() + titleTimeout;
    co_await Engine::Until{[=] {
        return !IFacebookSdk::instance || IsInitialized() || Engine::Clock::GetUnscaledTime() >= deadline;
    }};
}

void FBHandler::Init(Action finished) {
    if (!IFacebookSdk::instance) return finished();
    const auto complete = [this, self = Engine::Hold(this), finished] {
        if (!Engine::Guard([this] { OnFacebookInitialized(); }, "after Facebook's SDK has started")) {
            Logger::Log(FBInitializationException, "Exception in OnFacebookInitialized");
        }
        finished();
    };
    if (IsInitialized()) return complete();
    const JsonCredentials& credentials = CredentialsObject::GetData();
    IFacebookSdk::instance->Init(credentials.facebookAppId, credentials.facebookClientToken, complete);
}

void FBHandler::OnFacebookInitialized() {
    IFacebookSdk::instance->ActivateApp();
    if (!IsLoggedIn()) return;
    UpdateMe(true);
    GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin().SetAutoLogin(true));
    loggedInChanged(true, true, true);
}

void FBHandler::OnPause(bool isPaused) {
    if (!isPaused && IsInitialized() && IsLoggedIn()) UpdateMe(false);
}

// --- Logging in and out

void FBHandler::Login(Action sucessCallback, Action networkErrorCallback, Action otherFailCallback) {
    if (!IsInitialized()) {   // the SDK didn't start, so try again for the next login
        Init([] {});
        return networkErrorCallback();
    }
    if (!Engine::Platform::IsNetworkReachable()) return networkErrorCallback();
    if (IsLoggedIn()) return;
    GetAnalytics().FireThirdPartyLoginAttempting(DescribeLogin());
    IFacebookSdk::instance->LogIn(ReadPermissionStrings, [=, this, self = Engine::Hold(this)](const auto& result) {
        if (!result.error.empty()) {
            GetAnalytics().FireThirdPartyLoginFailed(DescribeLogin().SetErrorCode(result.error));
        }
        if (result.isCancelled) GetAnalytics().FireThirdPartyLoginCancelled(DescribeLogin());
        if (!result.error.empty() || result.isCancelled) return otherFailCallback();
        if (!IsLoggedIn()) {
            GetAnalytics().FireThirdPartyLoginFailed(DescribeLogin().SetErrorCode("IsLoggedIn == false"));
            StartRoutine(CountFramesUntilLogin());
            return otherFailCallback();
        }
        UpdateMe(true);
        sucessCallback();
        GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin());
        loggedInChanged(true, false, false);
    });
}

Engine::Routine FBHandler::CountFramesUntilLogin() {
    int frames = 0;
    for (; !IsLoggedIn(); ++frames) co_await Engine::NextFrame{};
    Logger::Log(FbNotLoggedInAtLoginSuccess, fmt::format("Logged in after frames: {}", frames));
}

void FBHandler::Logout(Action networkErrorCallback) {
    if (!IsLoggedIn()) return;
    if (!Engine::Platform::IsNetworkReachable()) {
        if (networkErrorCallback) networkErrorCallback();
        return;
    }
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    ProfileSettings& profile = userData->GetSettings().GetProfile();
    if (profile.GetPictureSpriteId() == FacebookUserProfile::FacebookProfilePictureId) {
        profile.SetPictureSpriteId(0);
        userData->SyncWithServer();
    }
    EndLogin();
}

void FBHandler::EndLogin() {
    IFacebookSdk::instance->LogOut();
    progressRoutine.Stop();
    cachedFriends.clear();
    me.SetPicture(nullptr);
    StartRoutine(ReportLogout());
}

Engine::Routine FBHandler::ReportLogout() {
    co_await Engine::While{[] { return IsLoggedIn(); }};
    friendsUpdated({});
    loggedInChanged(false, false, true);
}

// --- The player and their friends

void FBHandler::UpdateMe(bool isLogin) {
    GetPlayer().GetSettings().GetProfile().SetWasConnectedToFacebook(true);
    nextTry.Stop();
    me.facebookId = GetUserId();   // known without a request
    const auto ifLatest = [this, asked = ++timesAsked](auto take) {
        return [=, this](const auto& answer) {
            if (asked == timesAsked && IsLoggedIn()) take(answer);
        };
    };
    const auto onId = [=, this](const Json& id) {
        me.facebookId = ReadText(id);
        if (!FacebookCache::IsId(me.facebookId)) me.facebookId.clear();
        if (isLogin) GetAnalytics().FireFacebookIdSet();
    };
    const auto onPicture = [this, ifLatest](const Json& picture) {
        if (!picture.is_object()) return me.SetPicture(nullptr);
        Download(picture, ifLatest([this](const std::string& png) {
            if (const SpriteRef read = Engine::Sprite::ReadPng(png)) me.SetPicture(read);
        }));
    };
    const auto onFriends = [this](const Json& friends) {
        if (friends.is_null()) {
            FireFriendsUpdated();
        } else {
            ReadFriends(friends);
        }
    };
    FBAPICall("me", {{"id", ifLatest(onId)},
                     {"first_name", ifLatest([this](const Json& name) { me.SetFirstName(ReadFirstName(name)); })},
                     {"picture", ifLatest(onPicture)},
                     {"friends", ifLatest(onFriends)}},
              ifLatest([=, this](const std::string&) { nextTry = StartRoutine(RetryAfterPause(isLogin)); }));
}

// Calls UpdateMe() again after a pause, as soon as there is a network. The pause gets longer each time.
Engine::Routine FBHandler::RetryAfterPause(bool isLogin) {
    co_await Engine::RealSeconds{pauses.NextBackOff() / 1000.0};
    co_await Engine::Until{&Engine::Platform::IsNetworkReachable};
    if (IsLoggedIn()) UpdateMe(isLogin);
}

void FBHandler::ReadFriends(const Json& friends) {
    const auto data = friends.find("data");
    if (!friends.is_object() || data == friends.end()) {
        return Logger::Log(FbCouldNotLoadProfilePicture, "Friends does not contain data.");
    }
    if (!data->is_array() || data->empty()) return;
    std::map<std::string, Friend> listed;
    for (const Json& entry : *data) {
        const auto id = entry.is_object() && entry.contains("id") ? ReadText(entry["id"]) : std::string();
        if (!FacebookCache::IsId(id)) {
            Logger::Log(FbCouldNotLoadProfilePicture, "Friends data is not correctly formatted.");
            continue;
        }
        Friend& known = cachedFriends[id];
        if (!known) known = std::make_shared<FBUser>();
        known->facebookId = id;
        if (known->GetFirstName().empty()) AskForNameAndPicture(known);
        listed[id] = known;
    }
    progressRoutine.Stop();
    progressRoutine = StartRoutine(UpdateFriendsProgress(std::move(listed)));
}

void FBHandler::AskForNameAndPicture(const Friend& user) {
    Fields missing;
    AskForPicture(missing, user->facebookId, [user](const SpriteRef& picture) {
        if (picture) user->SetPicture(picture);
    });
    AskForFirstName(missing, user->facebookId, [user](const std::string& name) { user->SetFirstName(name); });
    if (!missing.empty()) FBAPICall(user->facebookId, std::move(missing));
}

Engine::Routine FBHandler::UpdateFriendsProgress(std::map<std::string, Friend> friends) {
    const auto answer = std::make_shared<Json>();
    const auto isOver = std::make_shared<bool>(false);
    const auto onResult = [=](const Json& result) {
        *answer = result;
        *isOver = true;
    };
    const auto onFailure = [isOver](const ComposedErrorCode&) { *isOver = true; };
    DataFramework::Get<AWSCognitoLambda>()->GetFriendsProgressAsync(GetToken(), {.onResult = onResult, .onFailure = onFailure});
    co_await Engine::Until{[isOver] { return *isOver; }};
    if (!answer->is_array()) {
        nextTry = StartRoutine(RetryAfterPause(false));
        co_return;
    }
    pauses.Reset();

    // Read only one friend per frame, because reading takes long if the friend has played many levels.
    for (const Json& progress : *answer) {
        const auto id = progress.is_object() ? progress.find("fbUserId") : progress.end();
        const auto user = id != progress.end() ? friends.find(ReadText(*id)) : friends.end();
        if (user == friends.end()) continue;
        Engine::Guard([&] { ShowProgress(*user->second, progress); }, "while reading a friend's progress");
        co_await Engine::NextFrame{};
    }
    FireFriendsUpdated();
}

void FBHandler::ShowProgress(FBUser& user, const Json& json) {
    UserProgress progress;
    progress.SetFromJsonData(ReadProgress(json, progress.GetConfiguration().GetCities(false)));
    std::map<std::string, int> scores;
    for (WorldSetting* world : progress.GetAllWorlds()) {
        for (LevelSetting& level : world->GetLevels()) {
            scores[WorldLevelIndex{world->GetWorldId(), level.GetIndex()}.ToString()] = level.GetMaxScore();
        }
    }
    const int cities = std::ssize(progress.GetConfiguration().GetCities(true));
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar);
    const auto userId = json.find("userId");

    user.SetUserId(userId != json.end() && userId->is_string() ? userId->get<std::string>() : "");
    user.SetProgressIndices(std::min(progress.GetMax(), WorldLevelIndex{cities - 1, StandardCity::levels - 1}));
    user.levelScores = std::move(scores);
    user.SetGoldenStars(progress.GetStarCount());
    user.SetBlueStars(
        tournament.HasData() ? progress.GetTournamentScore(TournamentTypes::UserBlueStar, tournament.GetTournamentId()) : 0);
}

// --- Pictures and names

void FBHandler::GetPicture(const std::string& fbId, std::function<void(const SpriteRef&)> pictureCallback,
                           Failure errorCallback) {
    const auto fail = [errorCallback](const std::string& error) {
        if (errorCallback) errorCallback(error);
    };
    if (!IsInitialized()) return fail(NotInitializedError);
    Fields missing;
    AskForPicture(missing, fbId, [=](const SpriteRef& picture) {
        if (picture) {
            pictureCallback(picture);
        } else {
            fail("no picture");
        }
    });
    if (!missing.empty()) FBAPICall(fbId, std::move(missing), errorCallback);
}

void FBHandler::GetFirstName(const std::string& fbId, std::function<void(const std::string&)> firstNameCallback,
                             Failure errorCallback) {
    if (!IsInitialized()) {
        if (errorCallback) errorCallback(NotInitializedError);
        return;
    }
    Fields missing;
    AskForFirstName(missing, fbId, std::move(firstNameCallback));
    if (!missing.empty()) FBAPICall(fbId, std::move(missing), std::move(errorCallback));
}

void FBHandler::AskForPicture(Fields& fields, const std::string& fbId,
                              std::function<void(const SpriteRef&)> answered) {
    if (const SpriteRef known = cache.FindPicture(fbId)) return answered(known);
    fields.emplace_back("picture.type(large)", [=, this](const Json& picture) {
        Download(picture, [=, this](const std::string& png) { answered(cache.KeepPicture(fbId, png)); });
    });
}

void FBHandler::AskForFirstName(Fields& fields, const std::string& fbId,
                                std::function<void(const std::string&)> answered) {
    if (const std::string known = cache.FindFirstName(fbId); !known.empty()) return answered(known);
    fields.emplace_back("first_name", [=, this](const Json& value) {
        const std::string name = ReadFirstName(value);
        if (name.empty()) return;
        cache.KeepFirstName(fbId, name);
        answered(name);
    });
}

// Downloads a picture. `png` is empty if there is no picture.
void FBHandler::Download(const Json& picture, std::function<void(const std::string& png)> answered) {
    const Json url = picture.is_object() && picture.contains("data") && picture["data"].is_object()
                         ? picture["data"].value("url", Json())
                         : Json();
    if (!url.is_string()) return answered("");
    const auto request = Engine::WebRequest::Make("GET", url.get<std::string>());
    request->Send([answered, self = Engine::Hold(this)](Engine::WebRequest& done) {
        const bool isThere = done.GetResult() == Engine::WebResult::Success;
        if (!isThere) Logger::Log(WWWLoadSpriteError, "Error: " + done.GetError());
        answered(isThere ? done.GetResponse() : "");
    });
}

// --- The Graph API

void FBHandler::FBAPICall(const std::string& id, Fields queryActions, Failure errorCallback) {
    const auto fail = [errorCallback](const std::string& error) {
        if (errorCallback) errorCallback(error);
    };
    if (!IsInitialized()) return fail(NotInitializedError);
    if (!FacebookCache::IsId(id)) return fail("no id");
    if (!Engine::Platform::IsNetworkReachable()) return fail(NoInternetConnectionError);
    std::string query = id;
    for (auto& [field, action] : queryActions) query += (query == id ? "?fields=" : ",") + field;

    IFacebookSdk::instance->Ask(query, [=, this, self = Engine::Hold(this)](const IFacebookSdk::GraphResult& result) {
        if (result.error.empty()) {
            for (auto& [field, action] : queryActions) {
                const auto value = result.fields.find(field.substr(0, field.find('.')));
                action(value != result.fields.end() ? *value : Json());
            }
            return;
        }
        Logger::Log(CheckForSpecificFBError(FbApiError, result.error), "Error: " + result.error + ", actions :" + query);
        // Error 400 means that the login isn't valid any more. Log out before calling errorCallback, because it may
        // send the next request immediately.
        if (IsLoggedIn() && result.error.find("400") != result.error.npos) EndLogin();
        fail(result.error);
    });
}

Logger::LogCode FBHandler::CheckForSpecificFBError(Logger::LogCode errorCode, std::string_view error) {
    constexpr std::string_view connectionErrors[] = {
        "UnkownHost", "HttpRetryException", "ConnectException", "SSLHandshakeException", "Unable to resolve", "SSLException",
        "ERR_TIMED_OUT", "PROTOCOL_ERROR", "network error", "timed out", "timeout", "internal server error",
        "Verbindung zum Server konnte nicht hergestellt werden", "connection abort", "unreachable", "kein Server",
        "NoRouteToHostException", "SocketException", "SSLProtocolException", "A conexão à Internet ", "Cannot resolve",
        "Unable to complete SSL", "SSL CA certificate error"};
    const auto isIn = [error](std::string_view part) { return error.find(part) != error.npos; };
    if (std::ranges::any_of(connectionErrors, isIn)) return FBConnectionError;
    return isIn("400") || isIn("404") ? FBInvalidOrExpiredError : errorCode;
}

}  // namespace Corvex
