#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Json.h"

namespace Corvex {

// Facebook's SDK, as far as the game uses it. It answers in a later frame.
class IFacebookSdk {
public:
    static inline std::shared_ptr<IFacebookSdk> instance;   // none where there is no such service

    struct LoginResult {
        std::string error;
        bool isCancelled = false;
    };
    struct GraphResult {
        std::string error;      // empty if there is none
        Engine::Json fields;
    };

    virtual ~IFacebookSdk() = default;
    virtual void Init(const std::string& appId, const std::string& clientToken, std::function<void()> completed) = 0;
    virtual bool IsInitialized() const = 0;
    virtual void ActivateApp() = 0;   // counts a start of the game, for Facebook's campaigns

    virtual void LogIn(const std::vector<std::string>& permissions,
                       std::function<void(const LoginResult& result)> completed) = 0;
    virtual void LogOut() = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual std::string GetUserId() const = 0;
    virtual std::string GetToken() const = 0;   // proves who the player is; empty if he isn't logged in

    virtual void Ask(const std::string& query, std::function<void(const GraphResult& result)> answered) = 0;
};

}  // namespace Corvex
