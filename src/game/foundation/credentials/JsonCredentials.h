#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

enum class DeploymentStage { Develop = 0, Private = 0, Production = 2 };

// Credentials for Adjust, the service that tells which advertisement brought the player to the game.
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
    std::map<std::string, std::string> eventTokens;   // event name -> token
};

// Identifies the game to its backend and to other services. Each build may have its own credentials.
struct JsonCredentials {
    static constexpr const char* simulatedHost = "backend.localhost";   // default host: a simulated backend inside this program

    std::string cognitoIdentityPoolId;
    std::string facebookAppId, facebookClientToken;
    std::string admobUseTestAds;
    std::string engineProjectId, engineIOSGameId, engineAndroidGameId;
    std::string deploymentStage;
    std::string apiGatewayApiKey;
    std::string cloudfrontApiUrl;   // host name of the backend
    AdjustCredentials adjustDefault, adjustAmazon;

    // Reads {"Credentials": [{"CredentialKey": "DeploymentStage", "CredentialValue": "develop"}]}. Throws if a
    // credential is missing.
    static JsonCredentials CreateFromJson(const Engine::Json& data);
    void CheckValidation() const;

    DeploymentStage GetDeployment() const;   // throws if deploymentStage is unknown
    bool IsProduction() const { return GetDeployment() == DeploymentStage::Production; }
};

}  // namespace Corvex
