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
    static constexpr const char* address = "https://logins.localhost/";

    // Handles these requests:
    //     token/Facebook/lena             returns a token for this person
    //     graph/me?fields=id,first_name   returns data about the sender
    //     photo/lena                      returns a picture
    static Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);

    // Returns the id of the person who has got this token at a login. Empty if the token is invalid.
    static std::string FindPerson(Corvex::ThirdPartyLoginTypes provider, const std::string& token);

private:
    static Engine::WebAnswer LogIn(const std::string& account);
    static Engine::WebAnswer AnswerGraph(const std::string& query, const std::string& caller);
};

}  // namespace Services
