#pragma once

#include <chrono>
#include <string>

#include "services/backend/BackendState.h"

namespace Services {

// Letters between friends in the inbox. They ask for a life, or bring one. A friend can send one letter of each kind per
// day.
enum class HeartLetter { RequestForLife, GiftOfLife };

void SendHeartLetter(Account& to, HeartLetter kind, const std::string& senderId, std::chrono::minutes wait = {});

// Sends a life from one real player to another. It answers a request from `to`, if there is one. Requests can be answered
// even if `sender` has already sent a life that day.
void SendHeart(const Account& sender, const std::string& senderId, Account& to, const std::string& toId);

// Simulates the letters of invented Facebook friends: each day, one friend asks for a life, and another friend sends a life.
// Also deletes requests that are older than a week.
void AddLettersFromFriends(Account& to, const std::string& facebookId);

std::string GetFacebookLogin(const std::string& id);   // the key in BackendState::logins

}  // namespace Services
