#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Json.h"
#include "engine/scene/Component.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/foundation/hub/IStartable.h"
#include "game/foundation/logging/Logger.h"
#include "game/logins/FBUser.h"
#include "game/logins/FacebookCache.h"
#include "game/logins/IFacebookSdk.h"

namespace Corvex {

// Handles login and logout on Facebook. Also knows the player's Facebook profile, and those of friends who play the
// game, with their pictures and progress.
class FBHandler : public Engine::Component, public ISocialLogin, public IStartable {
public:
    using Action = std::function<void()>;
    using Failure = std::function<void(const std::string& error)>;
    using Friend = std::shared_ptr<FBUser>;

    static constexpr const char* NoInternetConnectionError = "No Internet Connection";
    static constexpr const char* NotInitializedError = "FB Not Initialized";

    static bool IsLoggedIn();
    void Login(Action successCallback, Action networkErrorCallback, Action otherFailCallback);
    void Logout(Action networkErrorCallback = {});

    void UpdateMe(bool isLogin);   // requests the player's profile and friends
    FBUser& GetMe() { return me; }
    std::vector<Friend> GetFriends() const;
    int GetFriendsCount() const { return static_cast<int>(cachedFriends.size()); }
    Engine::Event<const std::vector<Friend>&> friendsUpdated;
    void FireFriendsUpdated() { friendsUpdated(GetFriends()); }

    // These functions call back immediately if the data is cached. If the user doesn't exist any more, the error contains "404".
    void GetPicture(const std::string& fbId, std::function<void(const Engine::SpriteRef&)> pictureCallback,
                    Failure errorCallback = {});
    void GetFirstName(const std::string& fbId, std::function<void(const std::string&)> firstNameCallback,
                      Failure errorCallback = {});

    static Engine::Routine WaitForSdk();   // waits at most two seconds for the SDK to start
    static Logger::LogCode CheckForSpecificFBError(Logger::LogCode errorCode, std::string_view error);

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::Facebook; }
    bool IsSignedIn() const override { return IsLoggedIn(); }
    std::string GetUserId() const override;
    std::string GetToken() const override;
    void SignOut() override { Logout(); }

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;

protected:
    void OnPause(bool isPaused) override;

private:
    // The fields to request from the Graph API, with their callbacks. `value` is null if the response doesn't contain the field.
    using Fields = std::vector<std::pair<std::string, std::function<void(const Engine::Json& value)>>>;
    void FBAPICall(const std::string& id, Fields queryActions, Failure errorCallback = {});
    static std::string MakeQuery(const std::string& id, const Fields& fields);
    static void PassOn(const Engine::Json& values, const Fields& fields);

    void Init(Action finished);
    void OnFacebookInitialized();
    bool CheckLogin(const IFacebookSdk::LoginResult& result);
    Engine::Routine CountFramesUntilLogin();
    void EndLogin();
    Engine::Routine ReportLogout();

    void DownloadMyPicture(const Engine::Json& picture);
    void UpdateFriends(const Engine::Json& friends);
    void ReadFriends(const Engine::Json& friends);
    void FindNameAndPicture(const Friend& user);
    Engine::Routine UpdateFriendsProgress(std::map<std::string, Friend> friends);
    static void SetProgress(FBUser& user, const Engine::Json& progress);

    void FindOrRequestPicture(Fields& fields, const std::string& fbId, std::function<void(const Engine::SpriteRef&)> answered);
    void FindOrRequestFirstName(Fields& fields, const std::string& fbId, std::function<void(const std::string&)> answered);
    void Download(const Engine::Json& picture, std::function<void(const std::string& png)> answered);

    FBUser me{true};
    std::map<std::string, Friend> cachedFriends;   // by Facebook ID
    FacebookCache cache;
    Engine::RunningRoutine friendsProgressUpdate;   // restarted for each new list of friends
};

}  // namespace Corvex
