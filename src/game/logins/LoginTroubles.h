#pragma once

#include <string>

namespace Corvex {

// Makes the built-in login services simulate errors. Used by tests and the debug menu.
struct LoginTroubles {
    enum class Answer { Given, Cancelled, Refused, Offline };
    enum class Token { Genuine, Expired, Forged };

    double delay = 0.3;               // seconds before each response
    Answer answer = Answer::Given;
    Token token = Token::Genuine;     // the token that a login returns
    bool areRevoked = false;          // true if all earlier tokens are invalid

    std::string person;               // if set, logins use this person's account instead of asking the player; for example "lena"

    static LoginTroubles& Get() {
        static LoginTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
