#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

enum class DeploymentStage { Develop = 0, Private = 0, Production = 2 };

// What the service that tells which advertisement brought the player needs to know the game.
struct AdjustCredentials {
    struct AdjustAppSecret {
        std::int64_t secretId = 0, info1 = 0, info2 = 0, info3 = 0, info4 = 0;
    };
    struct AdjustPlatform {
        std::string applicationCd;
        AdjustAppSecret appSecret;
    };
    struct AdjustPlatforms {
        AdjustPlatform ios, android;
    };

    std::string appToken;
    AdjustPlatforms platforms;
    std::map<std::string, std::string> eventTokens;   // by the event's name
};

// By what the game is known to its backend and to outside services. They differ from build to build.
struct JsonCredentials {
    static constexpr const char* hostWithin = "backend.localhost";   // where none is set: this program answers itself

    std::string cognitoIdentityPoolId;
    std::string facebookAppId, facebookClientToken;
    std::string admobUseTestAds;
    std::string engineProjectId, engineIOSGameId, engineAndroidGameId;
    std::string deploymentStage;
    std::string apiGatewayApiKey;
    std::string cloudfrontApiUrl;   // the backend's host
    AdjustCredentials adjustDefault, adjustAmazon;

    // {"Credentials": [{"CredentialKey": "DeploymentStage", "CredentialValue": "develop"}]}; fails if one is missing.
    static JsonCredentials CreateFromJson(const Engine::Json& data);
    void CheckValidation() const;

    DeploymentStage GetDeployment() const;   // fails for what names no stage
    bool IsProduction() const { return GetDeployment() == DeploymentStage::Production; }
};

}  // namespace Corvex
