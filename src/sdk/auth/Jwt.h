#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "sdk/auth/AuthRecords.h"

namespace Vantor::AuthSdk {

// A token of the auth service, and what it says about the player. Its signature isn't checked, because only the
// services can do that.
class JwtPayload {
public:
    explicit JwtPayload(const std::string& token);   // throws if the token is invalid

    const std::string& GetToken() const { return token; }
    std::string GetSubject() const;
    std::int64_t GetExpiration() const;              // Unix milliseconds
    PlayerInfo GetPlayer(bool isAuthenticated) const;

private:
    std::string token;
    Engine::Json claims;
};

// Saves the last token, so that the player is known at the next start, even before the login.
class JwtPayloadPersister {
public:
    explicit JwtPayloadPersister(std::filesystem::path folder) : folder(std::move(folder)) {}

    void Save(const JwtPayload& payload);
    const std::optional<JwtPayload>& Load();
    void Clear();

private:
    std::filesystem::path GetFile() const { return folder / "token"; }

    const std::filesystem::path folder;
    std::optional<JwtPayload> cached;
};

// Returns the id of this device's guest account. It is created once, and then saved. If it can't be saved, each call
// returns a new id.
std::string GetGuestId(const std::filesystem::path& folder);

}  // namespace Vantor::AuthSdk
