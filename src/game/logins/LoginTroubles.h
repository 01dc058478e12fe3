#pragma once

#include <string>

namespace Corvex {

// Makes the built-in login services simulate errors. Used by tests and the debug menu.
struct LoginTroubles {
    enum class Answer { Given, Cancelled, Refused, Offline };

    double delay = 0.3;               // seconds before each response
    Answer answer = Answer::Given;
    bool areRevoked = false;          // true if the tokens of all logins are invalid

    std::string person;               // if set, logins use this person's account instead of asking the player; for example "lena"

    static LoginTroubles& Get() {
        static LoginTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
