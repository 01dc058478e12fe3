#pragma once

#include "sdk/auth/AuthService.h"

namespace Vantor::AuthSdk {

// Tells the maker's analytics who logged in, and with what success. Without them it says nothing.
class AvroAnalyticsReporter : public IAnalyticsReporter {
public:
    void SendLogin(const std::string& playerId, AccountType type, LoginResultStatus result) override;
    void SendLink(const std::string& playerId, AccountType type, LinkResultStatus result, bool force) override;
    void SendUnlink(const std::string& playerId, AccountType type, UnlinkResultStatus result) override;

    static void SetPlayer(const std::string& playerId);   // of all events to come; empty: nobody
};

}  // namespace Vantor::AuthSdk
