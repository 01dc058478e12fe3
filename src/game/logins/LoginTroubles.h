#pragma once

#include <string>

namespace Corvex {

// What goes wrong with the logins that this program vouches for itself: for tests, and for people who want to see what the
// game makes of it.
struct LoginTroubles {
    enum class Answer { Given, Cancelled, Refused, Offline };
    enum class Token { Genuine, Expired, Forged };

    double delay = 0.3;               // seconds until an answer comes
    Answer answer = Answer::Given;
    Token token = Token::Genuine;     // that a login brings
    bool areRevoked = false;          // those that were given before

    std::string person;               // who signs in without being asked: "lena"

    static LoginTroubles& Get() {
        static LoginTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
