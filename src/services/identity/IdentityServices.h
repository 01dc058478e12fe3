#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Json.h"
#include "services/Troubles.h"

namespace Services {

class IdentityService {
public:
    virtual ~IdentityService() = default;

    Troubles simulatedTroubles;
    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);

protected:
    struct Call {
        std::vector<std::string> path;   // for example {"usernames", "Bob"}
        Engine::Json body;
        std::string token;               // from the header "Authorization"
    };
    virtual Engine::WebAnswer Run(const Call& call) = 0;
    static Engine::WebAnswer Reply(const Engine::Json& body, int status = 200);
};

// Logs players in as guests, which is the only way that the game uses, and gives them tokens for the other services. It runs on
// the player's own device, so it believes everything that the game says about the player.
class LoginService : public IdentityService {
public:
    int tokenSeconds = 3600;
    static std::string FindGuest(const std::string& token);   // empty if the token is invalid or has expired

protected:
    Engine::WebAnswer Run(const Call& call) override;

private:
    static std::string MakeToken(const std::string& guestId, int seconds);
};

// Saves for which purposes players allow the use of their data.
class ComplianceServer : public IdentityService {
public:
    std::map<std::string, Engine::Json> options;      // by device id

protected:
    Engine::WebAnswer Run(const Call& call) override;
};

class CcpaServer : public IdentityService {
public:
    bool showAds = true;

protected:
    Engine::WebAnswer Run(const Call& call) override { return Reply({{"showAds", showAds}}); }
};

// Rejects texts that contain one of the bad words. Requests need a valid token.
class ModerationServer : public IdentityService {
public:
    static bool IsClean(std::string text);

protected:
    Engine::WebAnswer Run(const Call& call) override;
};

// All identity services. Install() serves their hosts, unless the settings name others.
struct IdentityServices {
    static IdentityServices& Get();
    static void Install();

    LoginService logins;
    ComplianceServer compliance;
    CcpaServer ccpa;
    ModerationServer moderation;
};

}  // namespace Services
