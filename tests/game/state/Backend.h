#pragma once

#include <deque>

#include "game/foundation/hub/ManagersToCome.h"

namespace Corvex {

// Answers when a test wants it to.
class Backend : public AWSCognitoLambda {
public:
    struct Sync {
        Engine::Json userData;
        std::vector<LevelScore> levelScores;
        bool forceOverride, isThirdPartyLogin;
        Engine::Json localProgressToBackup;
        std::function<void(const SyncProgressResult&)> onResult;
        Handler onError;
    };
    struct Login {
        ThirdPartyLoginTypes type;
        std::string id, token;
        std::function<void(const ThirdPartyLoginResult&)> onResult;
        Handler onError;
    };

    struct Configuration {
        Handler onResult, onError;
        ExceptionHandler onException;
    };

    void GetConfigurationAsync(bool isAtEndOfCurrentContent, bool isAdOriented, const Handler& onResult,
                               const Handler& onError, const ExceptionHandler& onException) override {
        configurations.push_back({onResult, onError, onException});
    }
    void SyncUserAsync(const Engine::Json& userData, const std::vector<LevelScore>& levelScores, bool forceOverride,
                       bool isThirdPartyLogin, std::function<void(const SyncProgressResult&)> onResult, Handler onError,
                       std::function<void(const CloudFrontException&)> onException,
                       const Engine::Json& localProgressToBackup) override {
        syncs.push_back(
            {userData, levelScores, forceOverride, isThirdPartyLogin, localProgressToBackup, onResult, onError});
    }
    void ThirdPartyLoginAsync(ThirdPartyLoginTypes type, const std::string& id, const std::string& token,
                              bool removeLinkedAccount, std::function<void(const ThirdPartyLoginResult&)> onResult,
                              Handler onError, std::function<void(const CloudFrontException&)> onException) override {
        logins.push_back({type, id, token, onResult, onError});
    }

    std::deque<Configuration> configurations;
    std::deque<Sync> syncs;     // an answer may bring another request
    std::deque<Login> logins;
};

}  // namespace Corvex
