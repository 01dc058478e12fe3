#pragma once

#include <cstdint>
#include <string>

#include "engine/platform/WebRequest.h"
#include "game/backend/records/SyncRecords.h"

namespace Services {

// Vouches for who people are, in place of Facebook, Google and the games service: it hands out tokens, and its signature
// tells them from others. The key is made at the first start and lies with what the services keep, not with the game.
//
// A phone asks it through LoginsOnPhone, and the backend by IsGenuine.
class LoginServer {
public:
    static LoginServer& Get();
    static constexpr const char* address = "https://logins.localhost/";

    // "token/Facebook/lena" gives a token; "graph/me?fields=id,first_name" what the bearer of one may know; "photo/lena";
    // "achievement/selfie" is noted for the bearer.
    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);

    bool IsGenuine(Corvex::ThirdPartyLoginTypes provider, const std::string& person, const std::string& token) const;
    std::string FindPerson(Corvex::ThirdPartyLoginTypes provider, const std::string& token) const;   // empty: it isn't genuine

private:
    LoginServer();
    std::string MakeToken(const std::string& provider, const std::string& person) const;
    Engine::WebAnswer AnswerGraph(const std::string& query, const std::string& bearer) const;
    Engine::WebAnswer Unlock(const std::string& achievement, const std::string& person) const;

    std::string key;
};

}  // namespace Services
