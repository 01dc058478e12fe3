#pragma once

#include <map>
#include <memory>
#include <set>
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
        std::string query;
        Engine::Json body;
        std::string token;               // from the header "Authorization"
    };
    virtual Engine::WebAnswer Run(const Call& call) = 0;
    static Engine::WebAnswer Reply(const Engine::Json& body, int status = 200);
};

// Logs players in and gives them tokens for the other services. It runs on the player's own phone, so it believes everything
// that the game says about the player.
class LoginService : public IdentityService {
public:
    LoginService();

    int tokenSeconds = 3600;
    std::string FindPlayer(const std::string& token) const;   // empty if the token is invalid or has expired

protected:
    Engine::WebAnswer Run(const Call& call) override;

private:
    struct State {
        std::map<std::string, std::string> players;   // player ids by account, for example "guest 1234"
        int count = 0;
    };
    std::string MakeToken(const std::string& player, int seconds) const;
    Engine::WebAnswer LogIn(const std::string& account);
    Engine::WebAnswer Link(const std::string& account, const Call& call);
    Engine::WebAnswer Unlink(const std::string& account, const Call& call);
    void Save() const;

    State state;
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
    explicit ModerationServer(const LoginService& logins) : logins(logins) {}

    std::set<std::string> badWords = {"damn", "idiot", "stupid"};
    bool isFallingBack = false;                       // if set, the service answers that it can't check texts now
    bool IsClean(std::string text) const;

protected:
    Engine::WebAnswer Run(const Call& call) override;

private:
    const LoginService& logins;
};

// All identity services. Install() serves their hosts, unless the settings name others.
struct IdentityServices {
    static IdentityServices& Get();
    static void Install();

    LoginService logins;
    ComplianceServer compliance;
    CcpaServer ccpa;
    ModerationServer moderation{logins};
};

}  // namespace Services
