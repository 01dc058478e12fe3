#pragma once

#include <deque>

#include "engine/core/JsonRecord.h"
#include "game/backend/AWSCognitoLambda.h"

namespace Corvex {

// Fake backend that holds all requests until the test answers them.
class Backend : public AWSCognitoLambda {
public:
    struct Configuration {
        std::function<void(const Json&)> onResult, onError;
        std::function<void(const CloudFrontException&)> onException;
    };
    struct Sync {
        Json userData;
        std::vector<LevelScore> levelScores;
        bool forceOverride, isThirdPartyLogin;
        Json localProgressToBackup;
        std::function<void(const SyncProgressResult&)> onResult;
        std::function<void(const Json&)> onError;
    };
    struct Login {
        ThirdPartyLoginTypes type;
        std::string id, token;
        std::function<void(const ThirdPartyLoginResult&)> onResult;
        std::function<void(const Json&)> onError;
    };

    struct Leaderboard {
        std::string id;
        std::function<void(const Json&)> onResult;
        std::function<void(const Json&)> onError;
    };

    Request RunLambdaFunction(const std::string& functionPath, Json parameters, LambdaInvocationType, int,
                              Callbacks<Json> callbacks) override {
        const auto& onResult = callbacks.onResult;
        const auto onError = [onFailure = callbacks.onFailure](const Json& error) { onFailure(ComposedErrorCode(error)); };
        const auto onException = [onFailure = callbacks.onFailure](const CloudFrontException& e) {
            onFailure(ComposedErrorCode(e));
        };
        const auto answer = [onResult](const auto& result) { onResult(Engine::ToJson(result)); };
        if (functionPath == GetLambdas().GetConfiguration) {
            configurations.push_back({onResult, onError, onException});
        } else if (functionPath == GetLambdas().SyncUser) {
            syncs.push_back({parameters["userData"], Engine::FromJson<std::vector<LevelScore>>(parameters["levelScores"]),
                             parameters["forceOverride"], parameters["isThirdPartyLogin"],
                             parameters["localProgressToBackup"], answer, onError});
        } else if (functionPath == GetLambdas().ThirdPartyLogin) {
            logins.push_back({parameters["thirdPartyType"], parameters["thirdPartyId"], parameters["thirdPartyToken"],
                              answer, onError});
        } else if (functionPath == GetLambdas().GetLeaderboardRanking) {
            const Json& id = parameters["leaderboardId"];   // null if there is no leaderboard yet
            leaderboards.push_back({id.is_null() ? "" : id, onResult, onError});
        }
        return nullptr;
    }

    std::deque<Configuration> configurations;
    std::deque<Sync> syncs;     // a deque keeps references valid if an answer causes another request
    std::deque<Login> logins;
    std::deque<Leaderboard> leaderboards;
};

}  // namespace Corvex
