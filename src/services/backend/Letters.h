#pragma once

#include <chrono>
#include <string>

#include "services/backend/BackendState.h"

namespace Services {

// Letters between friends in the inbox. They ask for a life, or bring one. A friend can send one letter of each kind per
// day.
enum class HeartLetter { RequestForLife, GiftOfLife };

void SendHeartLetter(Account& to, HeartLetter kind, const std::string& senderId, std::chrono::minutes wait = {});

// Simulates the letters of invented Facebook friends: each day, one friend asks for a life, and another friend sends a life.
// Also deletes requests that are older than a week.
void AddLettersFromFriends(Account& to, const std::string& facebookId);

std::string GetFacebookLogin(const std::string& id);   // the key in BackendState::logins

}  // namespace Services
