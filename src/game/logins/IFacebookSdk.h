#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Json.h"

namespace Corvex {

// The part of Facebook's SDK that the game uses. All callbacks are called in a later frame.
class IFacebookSdk {
public:
    static inline std::shared_ptr<IFacebookSdk> instance;   // null if this service isn't available

    struct LoginResult {
        std::string error;
        bool isCancelled = false;
    };
    struct GraphResult {
        std::string error;      // empty on success
        Engine::Json fields;
    };

    virtual ~IFacebookSdk() = default;
    virtual void Init(const std::string& appId, const std::string& clientToken, std::function<void()> completed) = 0;
    virtual bool IsInitialized() const = 0;
    virtual void ActivateApp() = 0;   // reports a start of the game, for advertising campaigns

    virtual void LogIn(const std::vector<std::string>& permissions,
                       std::function<void(const LoginResult& result)> completed) = 0;
    virtual void LogOut() = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual std::string GetUserId() const = 0;
    virtual std::string GetToken() const = 0;   // proves the player's identity; empty if they aren't logged in

    virtual void Ask(const std::string& query, std::function<void(const GraphResult& result)> answered) = 0;
};

}  // namespace Corvex
