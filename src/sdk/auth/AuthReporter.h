#pragma once

#include "sdk/auth/AuthService.h"

namespace Vantor::AuthSdk {

// Tells the maker's collector how logins went. A game without analytics tells nobody.
class AuthReporter : public IAnalyticsReporter {
public:
    static void Identify(const PlayerInfoPointer& player);   // in all that is told from now on; may be none

    void SendLogin(const std::string& playerId, AccountType type, LoginResultStatus result) override;
    void SendLink(const std::string& playerId, AccountType type, LinkResultStatus result, bool force) override;
    void SendUnlink(const std::string& playerId, AccountType type, UnlinkResultStatus result) override;
};

}  // namespace Vantor::AuthSdk
