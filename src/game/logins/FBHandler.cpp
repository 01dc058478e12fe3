#include "game/logins/FBHandler.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/UntrustedText.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/logins/IFacebookSdk.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/UserDataBehaviour.h"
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
constexpr double titleTimeout = 2;      // for WaitForSdk(), which the title screen calls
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
std::string ReadFirstName(const Json& value) {
    return Extension::MakeTextSafe(ReadText(value), Extension::UntrustedName::maxUnits);
}

// Returns a number from JSON, or 0 if it is missing. `path` is for example "/id".
int ReadCount(const Json& json, const std::string& path) {
    const Json::json_pointer pointer(path);
    return json.contains(pointer) ? Engine::FromJson<int>(json[pointer]) : 0;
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

// Starts Facebook's SDK. The game waits for it, but only for some seconds.
Engine::Routine FBHandler::Start() {
    TimeLogger::Log("FBHandler.Load Start");
    // If the game has to forget the player, for example because they delete their account, it also forgets their friends.
    GetPlayer().GetCloudSync().identityCleared.Add(*this, [this] { cache.Clear(); });
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(*this, [this](const auto& e) {
        const bool isOnline = e.networkReachability != Engine::NetworkReachability::NotReachable;
        if (isOnline && IsLoggedIn()) UpdateMe(/*isLogin=*/false);   // requests what couldn't be requested before
    });
    const auto isOver = std::make_shared<bool>(false);
    Init([isOver] { *isOver = true; });
    const double deadline = Engine::Clock::GetUnscaledTime() + TimeoutDuration;
    co_await Engine::Until{[=] { return *isOver || Engine::Clock::GetUnscaledTime() >= deadline; }};
    TimeLogger::Log("FBHandler.Load End");
}

Engine::Routine FBHandler::LateStart() { co_await Engine::NextFrame{}; }

// Waits until Facebook's SDK has started. Only then it is known whether the player is logged in. Gives up after two
// seconds.
Engine::Routine FBHandler::WaitForSdk() {
    const double deadline = Engine::Clock::GetUnscaledTime() + titleTimeout;
    co_await Engine::Until{[=] {
        return !IFacebookSdk::instance || IsInitialized() || Engine::Clock::GetUnscaledTime() >= deadline;
    }};
}

// Starts Facebook's SDK if the platform has one. `finished` is always called.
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

// Called when Facebook's SDK has started. The SDK remembers the login of the last run, so the player may already be logged in.
void FBHandler::OnFacebookInitialized() {
    IFacebookSdk::instance->ActivateApp();
    if (!IsLoggedIn()) return;
    UpdateMe(/*isLogin=*/true);
    GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin().SetAutoLogin(true));
    // `isProviderStarting` means that this isn't a new login.
    loggedInChanged({.isLoggedIn = true, .isProviderStarting = true, .isAutomatic = true});
}

void FBHandler::OnPause(bool isPaused) {
    if (!isPaused && IsInitialized() && IsLoggedIn()) UpdateMe(/*isLogin=*/false);
}

// --- Logging in and out

// Called when the player taps the button to log in with Facebook. Lets them log in, and then calls one of the three callbacks. If
// they are already logged in, calls none.
void FBHandler::Login(Action successCallback, Action networkErrorCallback, Action otherFailCallback) {
    if (!IsInitialized()) {
        Init([] {});   // Facebook's library didn't start with the game. Starts it now, so that the player's next try can succeed.
        return networkErrorCallback();
    }
    if (!Engine::Platform::IsNetworkReachable()) return networkErrorCallback();
    if (IsLoggedIn()) return;
    GetAnalytics().FireThirdPartyLoginAttempting(DescribeLogin());
    IFacebookSdk::instance->LogIn(ReadPermissionStrings, [=, this, self = Engine::Hold(this)](const auto& result) {
        if (!CheckLogin(result)) return otherFailCallback();
        UpdateMe(/*isLogin=*/true);   // requests the player's name, picture and friends
        successCallback();
        GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin());
        loggedInChanged({.isLoggedIn = true});
    });
}

// The player has tried to log in with Facebook. Returns true if they are logged in now. Otherwise tells analytics the reason.
bool FBHandler::CheckLogin(const IFacebookSdk::LoginResult& result) {
    const bool hasFailed = !result.error.empty();
    if (hasFailed) GetAnalytics().FireThirdPartyLoginFailed(DescribeLogin().SetErrorCode(result.error));
    if (result.isCancelled) GetAnalytics().FireThirdPartyLoginCancelled(DescribeLogin());
    if (hasFailed || result.isCancelled) return false;
    if (IsLoggedIn()) return true;
    // Facebook's library has reported no error, but says that nobody is logged in. Logs how long it takes until it knows the login.
    GetAnalytics().FireThirdPartyLoginFailed(DescribeLogin().SetErrorCode("IsLoggedIn == false"));
    StartRoutine(CountFramesUntilLogin());
    return false;
}

// Runs if the SDK reports a successful login, but says that nobody is logged in. Logs how long it takes until both agree.
Engine::Routine FBHandler::CountFramesUntilLogin() {
    int frames = 0;
    for (; !IsLoggedIn(); ++frames) co_await Engine::NextFrame{};
    Logger::Log(FbNotLoggedInAtLoginSuccess, fmt::format("Logged in after frames: {}", frames));
}

// Logs the player out. If their picture in the game is the one from Facebook, they get another one, which the backend must know.
void FBHandler::Logout(Action networkErrorCallback) {
    if (!IsLoggedIn()) return;
    if (!Engine::Platform::IsNetworkReachable()) {
        if (networkErrorCallback) networkErrorCallback();
        return;
    }
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    ProfileSettings& profile = userData->GetSettings().GetProfile();
    if (profile.GetPictureSpriteId() == FacebookUserProfile::FacebookProfilePictureId) {
        profile.SetPictureSpriteId(0);   // the picture of new players
        userData->SyncWithServer();
    }
    EndLogin();
}

// Logs the player out of Facebook, and forgets their friends. Listeners are told as soon as the SDK has really logged out.
void FBHandler::EndLogin() {
    IFacebookSdk::instance->LogOut();
    friendsProgressUpdate.Stop();
    cachedFriends.clear();
    me.SetPicture(nullptr);
    StartRoutine(ReportLogout());
}

Engine::Routine FBHandler::ReportLogout() {
    co_await Engine::While{[] { return IsLoggedIn(); }};
    friendsUpdated({});
    // `isAutomatic` means that the player hasn't tapped a login button. After a tap, they would wait for the game's server.
    loggedInChanged({.isLoggedIn = false, .isAutomatic = true});
}

// --- The player and their friends

// Called when the player has logged in with Facebook, and when they return to the game later. Requests their name, picture and
// friends from Facebook.
void FBHandler::UpdateMe(bool isLogin) {
    GetPlayer().GetSettings().GetProfile().SetWasConnectedToFacebook(true);   // after a logout, a button offers to connect again
    me.facebookId = GetUserId();   // from the login; Facebook's answer confirms or replaces it
    if (isLogin) GetAnalytics().FireFacebookIdSet();
    // Until Facebook has sent the player's picture, and as long as there is no connection, uses the one from the last run.
    if (!me.GetPicture()) {
        if (const SpriteRef saved = cache.FindPicture(me.facebookId)) me.SetPicture(saved);
    }
    const auto onId = [this](const Json& id) {
        const std::string confirmedId = ReadText(id);
        me.facebookId = FacebookCache::IsId(confirmedId) ? confirmedId : "";
    };
    FBAPICall("me", {{"id", onId},
                     {"first_name", [this](const Json& name) { me.SetFirstName(ReadFirstName(name)); }},
                     {"picture", [this](const Json& picture) { DownloadMyPicture(picture); }},
                     {"friends", [this](const Json& friends) { UpdateFriends(friends); }}});
}

// Facebook has told where the player's picture is, or that they have none.
void FBHandler::DownloadMyPicture(const Json& picture) {
    if (!picture.is_object()) return me.SetPicture(nullptr);
    Download(picture, [this](const std::string& png) {
        if (!IsLoggedIn()) return;   // the player has logged out meanwhile
        if (const SpriteRef newPicture = Engine::Sprite::ReadPng(png)) me.SetPicture(newPicture);
    });
}

// Facebook has sent the list of the player's friends, or null if it doesn't tell them. Then the friends stay as they are.
void FBHandler::UpdateFriends(const Json& friends) {
    if (friends.is_null()) {
        FireFriendsUpdated();
    } else {
        ReadFriends(friends);   // calls FireFriendsUpdated() later, when the friends' progress is known, too
    }
}

// Facebook has sent a list of the player's friends who also play the game. The game shows their names, pictures and progress, for
// example on the map. Requests what is still unknown.
void FBHandler::ReadFriends(const Json& friends) {
    constexpr Logger::LogCode logCode = FbCouldNotLoadProfilePicture;   // there is no code for a faulty list of friends
    const auto data = friends.find("data");
    if (!friends.is_object() || data == friends.end()) return Logger::Log(logCode, "Friends does not contain data.");
    if (!data->is_array() || data->empty()) return;
    std::map<std::string, Friend> listedFriends;
    for (const Json& entry : *data) {
        const auto id = entry.is_object() && entry.contains("id") ? ReadText(entry["id"]) : std::string();
        if (!FacebookCache::IsId(id)) {
            Logger::Log(logCode, "Friends data is not correctly formatted.");
            continue;
        }
        Friend& cachedFriend = cachedFriends[id];
        if (!cachedFriend) cachedFriend = std::make_shared<FBUser>();
        cachedFriend->facebookId = id;
        const bool isComplete = !cachedFriend->GetFirstName().empty() && cachedFriend->GetPicture();
        if (!isComplete) FindNameAndPicture(cachedFriend);
        listedFriends[id] = cachedFriend;
    }
    friendsProgressUpdate.Stop();   // it may still run for an older list
    friendsProgressUpdate = StartRoutine(UpdateFriendsProgress(std::move(listedFriends)));
}

// Sets a friend's name and picture. Only requests from Facebook what the game doesn't know yet.
void FBHandler::FindNameAndPicture(const Friend& user) {
    Fields unknownFields;
    FindOrRequestPicture(unknownFields, user->facebookId, [user](const SpriteRef& picture) {
        if (picture) user->SetPicture(picture);
    });
    FindOrRequestFirstName(unknownFields, user->facebookId, [user](const std::string& name) { user->SetFirstName(name); });
    if (!unknownFields.empty()) FBAPICall(user->facebookId, std::move(unknownFields));
}

// Requests the progress of the player's Facebook friends from the game's server, because the game shows them on the map.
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
    if (!answer->is_array()) co_return;

    // Read only one friend per frame, because reading takes long if the friend has played many levels.
    for (const Json& progress : *answer) {
        const auto id = progress.is_object() ? progress.find("fbUserId") : progress.end();
        const auto user = id != progress.end() ? friends.find(ReadText(*id)) : friends.end();
        if (user == friends.end()) continue;   // isn't in the list from Facebook
        Engine::Guard([&] { SetProgress(*user->second, progress); }, "while reading a friend's progress");
        co_await Engine::NextFrame{};
    }
    FireFriendsUpdated();
}

// The server has sent the saved progress of a Facebook friend. Updates what the game shows of it: the friend's level on the map,
// and their scores and stars in rankings.
void FBHandler::SetProgress(FBUser& user, const Json& progress) {
    GameConfigurationWrapper& configuration = GetConfiguration();
    // Players win blue stars for a tournament, and only those for the present one count.
    const int tournamentId = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar).GetConfiguredId();
    const std::string tournamentPath = fmt::format("/tournamentScores/{}", static_cast<int>(TournamentTypes::UserBlueStar));
    std::map<std::string, int> scores;
    int goldenStars = 0, blueStars = 0;
    for (const auto* city : configuration.GetCities(/*releasedContentOnly=*/false)) {
        for (int index = 0; index < city->levelCount; ++index) {
            const Json::json_pointer path(fmt::format("/worlds/{}/levels/{}", city->cityId, index));
            if (!progress.contains(path)) continue;   // the friend hasn't won this level
            const Json& level = progress[path];
            scores[WorldLevelIndex{city->cityId, index}.ToString()] = ReadCount(level, "/maxScore");
            goldenStars += ReadCount(level, "/starCount");
            const bool isForTournament = ReadCount(level, tournamentPath + "/id") == tournamentId;
            if (isForTournament) blueStars += ReadCount(level, tournamentPath + "/score");
        }
    }
    const int releasedCities = std::ssize(configuration.GetCities(/*releasedContentOnly=*/true));
    const WorldLevelIndex lastLevel{releasedCities - 1, StandardCity::levels - 1};   // friends who have won all levels stay there
    const WorldLevelIndex furthestLevel{ReadCount(progress, "/maxWorld"), ReadCount(progress, "/maxLevel")};
    const auto userId = progress.find("userId");

    // Each of these functions tells listeners about the change.
    user.SetUserId(userId != progress.end() && userId->is_string() ? userId->get<std::string>() : "");
    user.SetProgressIndices(std::min(furthestLevel, lastLevel));
    user.levelScores = std::move(scores);
    user.SetGoldenStars(goldenStars);
    user.SetBlueStars(blueStars);
}

// --- Pictures and names

// Passes a user's picture to `pictureCallback`: at once if it is cached, otherwise after Facebook has sent it.
void FBHandler::GetPicture(const std::string& fbId, std::function<void(const SpriteRef&)> pictureCallback,
                           Failure errorCallback) {
    const auto fail = [errorCallback](const std::string& error) {
        if (errorCallback) errorCallback(error);
    };
    if (!IsInitialized()) return fail(NotInitializedError);
    Fields fieldsToRequest;   // stays empty if the game already knows the picture
    FindOrRequestPicture(fieldsToRequest, fbId, [=](const SpriteRef& picture) {
        if (picture) {
            pictureCallback(picture);
        } else {
            fail("no picture");
        }
    });
    if (!fieldsToRequest.empty()) FBAPICall(fbId, std::move(fieldsToRequest), errorCallback);
}

// Finds the first name of a Facebook user, and passes it to `firstNameCallback`: at once if the game already knows the name, and
// otherwise after Facebook has answered.
void FBHandler::GetFirstName(const std::string& fbId, std::function<void(const std::string&)> firstNameCallback,
                             Failure errorCallback) {
    if (!IsInitialized()) {
        if (errorCallback) errorCallback(NotInitializedError);
        return;
    }
    Fields fieldsToRequest;   // stays empty if the game already knows the name
    FindOrRequestFirstName(fieldsToRequest, fbId, std::move(firstNameCallback));
    if (!fieldsToRequest.empty()) FBAPICall(fbId, std::move(fieldsToRequest), std::move(errorCallback));
}

// Calls `answered` at once if the picture is cached. Otherwise adds the picture to `fields`, which the caller then requests.
void FBHandler::FindOrRequestPicture(Fields& fields, const std::string& fbId,
                                     std::function<void(const SpriteRef&)> answered) {
    if (const SpriteRef cached = cache.FindPicture(fbId)) return answered(cached);
    fields.emplace_back("picture.type(large)", [=, this](const Json& picture) {
        Download(picture, [=, this](const std::string& png) { answered(cache.KeepPicture(fbId, png)); });
    });
}

// Calls `answered` at once if the name is cached. Otherwise adds the name to `fields`, which the caller then requests. If Facebook
// doesn't tell the name, `answered` isn't called.
void FBHandler::FindOrRequestFirstName(Fields& fields, const std::string& fbId,
                                       std::function<void(const std::string&)> answered) {
    if (const std::string cached = cache.FindFirstName(fbId); !cached.empty()) return answered(cached);
    fields.emplace_back("first_name", [=, this](const Json& value) {
        const std::string name = ReadFirstName(value);
        if (name.empty()) return;
        cache.KeepFirstName(fbId, name);
        answered(name);
    });
}

// Downloads a picture. `picture` is what Facebook says about it: {"data": {"url": …}}. `png` is empty if there is no picture.
void FBHandler::Download(const Json& picture, std::function<void(const std::string& png)> answered) {
    const bool hasData = picture.is_object() && picture.contains("data") && picture["data"].is_object();
    const Json url = hasData ? picture["data"].value("url", Json()) : Json();
    if (!url.is_string()) return answered("");
    const auto request = Engine::WebRequest::Make("GET", url.get<std::string>());
    request->Send([answered, keepAlive = Engine::Hold(this)](Engine::WebRequest& done) {   // `answered` uses this object
        const bool hasSucceeded = done.GetResult() == Engine::WebResult::Success;
        if (!hasSucceeded) Logger::Log(WWWLoadSpriteError, "Error: " + done.GetError());
        answered(hasSucceeded ? done.GetResponse() : "");
    });
}

// --- The Graph API

// Asks Facebook for data about a user, such as their name and picture. `id` is the user's ID, or "me" for the player.
// `queryActions` contains the names of the data, and a callback for each.
void FBHandler::FBAPICall(const std::string& id, Fields queryActions, Failure errorCallback) {
    const auto fail = [errorCallback](const std::string& error) {
        if (errorCallback) errorCallback(error);
    };
    if (!IsInitialized()) return fail(NotInitializedError);
    if (!FacebookCache::IsId(id)) return fail("no id");
    if (!Engine::Platform::IsNetworkReachable()) return fail(NoInternetConnectionError);

    const std::string query = MakeQuery(id, queryActions);
    const std::string asker = GetUserId();   // empty if nobody is logged in; Facebook may still tell names and pictures then
    IFacebookSdk::instance->Ask(query, [=, this, self = Engine::Hold(this)](const IFacebookSdk::GraphResult& result) {
        if (GetUserId() != asker) return fail("logged out");   // meanwhile, so the answer isn't wanted any more
        if (result.error.empty()) return PassOn(result.fields, queryActions);
        Logger::Log(CheckForSpecificFBError(FbApiError, result.error), "Error: " + result.error + ", actions :" + query);
        // Error 400 means that Facebook doesn't accept the player's login any more.
        const bool isLoginInvalid = result.error.find("400") != result.error.npos;
        if (isLoginInvalid && IsLoggedIn()) EndLogin();
        fail(result.error);
    });
}

// Returns a request for data about a Facebook user, such as "me?fields=id,first_name".
std::string FBHandler::MakeQuery(const std::string& id, const Fields& fields) {
    std::string query = id;
    std::string separator = "?fields=";
    for (auto& [field, action] : fields) {
        query += separator + field;
        separator = ",";
    }
    return query;
}

// Facebook has sent data about a user. Passes each value to the callback that belongs to it, or null if the value is missing.
void FBHandler::PassOn(const Json& values, const Fields& fields) {
    for (auto& [field, action] : fields) {
        const std::string name = field.substr(0, field.find('.'));   // the answer to "picture.type(large)" is called "picture"
        const auto value = values.find(name);
        action(value != values.end() ? *value : Json());
    }
}

// Returns a more specific code for an error from Facebook if its text is known. Otherwise returns `errorCode`.
Logger::LogCode FBHandler::CheckForSpecificFBError(Logger::LogCode errorCode, std::string_view error) {
    constexpr std::string_view connectionErrors[] = {
        "UnknownHost", "HttpRetryException", "ConnectException", "SSLHandshakeException", "Unable to resolve", "SSLException",
        "ERR_TIMED_OUT", "PROTOCOL_ERROR", "network error", "timed out", "timeout", "internal server error",
        "Verbindung zum Server konnte nicht hergestellt werden", "connection abort", "unreachable", "kein Server",
        "NoRouteToHostException", "SocketException", "SSLProtocolException", "A conexão à Internet ", "Cannot resolve",
        "Unable to complete SSL", "SSL CA certificate error"};
    const auto isIn = [error](std::string_view part) { return error.find(part) != error.npos; };
    if (std::ranges::any_of(connectionErrors, isIn)) return FBConnectionError;
    return isIn("400") || isIn("404") ? FBInvalidOrExpiredError : errorCode;
}

}  // namespace Corvex
