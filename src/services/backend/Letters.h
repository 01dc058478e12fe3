#pragma once

#include <chrono>
#include <string>

#include "services/backend/BackendState.h"

namespace Services {

// What friends send each other through the inbox: lives, and questions for one. A friend writes one of each kind a day.
enum class HeartLetter { Ask, Receive };

void SendHeartLetter(Account& to, HeartLetter kind, const std::string& from, std::chrono::minutes wait = {});

// From one player to another: each question is answered, whatever else was sent that day.
void SendHeart(const Account& sender, const std::string& from, Account& to, const std::string& toId);

// The friends of who is logged in at Facebook play, too: each day one of them asks for a life, and another sends one.
// Who got no answer in a week doesn't wait for it any more.
void LetFriendsWrite(Account& to, const std::string& facebookId);

std::string GetFacebookLogin(const std::string& id);   // as the backend's state knows it

}  // namespace Services
