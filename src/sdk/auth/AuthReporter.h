#pragma once

#include "sdk/auth/AuthService.h"

namespace Vantor::AuthSdk {

// Sends analytics events about logins. Does nothing if the game has no analytics.
class AuthReporter : public IAnalyticsReporter {
public:
    static void Identify(const PlayerInfoPointer& player);   // sets the player of all later events; can be null

    void SendLogin(const std::string& playerId, AccountType type, LoginResultStatus result) override;
    void SendLink(const std::string& playerId, AccountType type, LinkResultStatus result, bool force) override;
    void SendUnlink(const std::string& playerId, AccountType type, UnlinkResultStatus result) override;
};

}  // namespace Vantor::AuthSdk
