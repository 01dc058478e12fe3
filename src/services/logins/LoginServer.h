#pragma once

#include <cstdint>
#include <string>

#include "engine/platform/WebRequest.h"
#include "game/backend/records/SyncRecords.h"

namespace Services {

// Stands in for the servers on which players log in: Facebook, Google and the games service. The game sends its requests through
// LoginsOnPhone.
class LoginServer {
public:
    static LoginServer& Get();
    static constexpr const char* address = "https://logins.localhost/";

    // Handles these requests:
    //     token/Facebook/lena             returns a token for this person
    //     graph/me?fields=id,first_name   returns data about the sender
    //     photo/lena                      returns a picture
    //     achievement/selfie              unlocks an achievement for the sender
    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);

    // Returns the id of the person who has got this token at a login. Empty if the token is invalid.
    std::string FindPerson(Corvex::ThirdPartyLoginTypes provider, const std::string& token) const;

private:
    Engine::WebAnswer LogIn(const std::string& account) const;
    Engine::WebAnswer AnswerGraph(const std::string& query, const std::string& caller) const;
    Engine::WebAnswer Unlock(const std::string& achievement, const std::string& person) const;
};

}  // namespace Services
