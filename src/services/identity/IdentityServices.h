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

    Troubles troubles;
    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);

protected:
    struct Call {
        std::vector<std::string> path;   // "usernames", "Bob"
        std::string query;
        Engine::Json body;
        std::string token;               // that it bears
    };
    virtual Engine::WebAnswer Run(const Call& call) = 0;
    static Engine::WebAnswer Reply(const Engine::Json& body, int status = 200);
};

// Gives players the tokens that the other services take. It knows guests by what their device has signed, and signs tokens
// with a key that the game doesn't have.
class LoginService : public IdentityService {
public:
    LoginService();

    int tokenSeconds = 3600;
    std::string FindPlayer(const std::string& token) const;   // empty if it isn't genuine, or has ended

protected:
    Engine::WebAnswer Run(const Call& call) override;

private:
    struct State {
        std::string key;                              // what tokens are signed with
        std::map<std::string, std::string> players;   // by account: "guest 1234"
        int count = 0;
    };
    std::string MakeToken(const std::string& player, const char* use, int seconds) const;
    Engine::WebAnswer LogIn(const std::string& account);
    Engine::WebAnswer Link(const std::string& account, const Call& call);
    Engine::WebAnswer Unlink(const std::string& account, const Call& call);
    void Save() const;

    State state;
};

// Remembers what players allow.
class ComplianceServer : public IdentityService {
public:
    std::map<std::string, Engine::Json> options;      // by device

protected:
    Engine::WebAnswer Run(const Call& call) override;
};

class CcpaServer : public IdentityService {
public:
    bool showAds = true;

protected:
    Engine::WebAnswer Run(const Call& call) override { return Reply({{"showAds", showAds}}); }
};

// Refuses texts with one of a few words. Only who is logged in may ask.
class ModerationServer : public IdentityService {
public:
    explicit ModerationServer(const LoginService& logins) : logins(logins) {}

    std::set<std::string> badWords = {"damn", "idiot", "stupid"};
    bool isFallingBack = false;                       // it can't tell, and says so
    bool IsClean(std::string text) const;

protected:
    Engine::WebAnswer Run(const Call& call) override;

private:
    const LoginService& logins;
};

// All of them, each on a host of its own, where the settings name no others.
struct IdentityServices {
    static IdentityServices& Get();
    static void Install();

    LoginService logins;
    ComplianceServer compliance;
    CcpaServer ccpa;
    ModerationServer moderation{logins};
};

}  // namespace Services
