#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "sdk/auth/AuthRecords.h"

namespace Vantor::AuthSdk {

// A token of the auth service, and what it says of the player. Whether it is genuine only the services can tell.
class JwtPayload {
public:
    explicit JwtPayload(const std::string& token);   // throws if it is none

    const std::string& GetToken() const { return token; }
    std::string GetSubject() const;
    std::int64_t GetExpiration() const;              // Unix milliseconds
    PlayerInfo GetPlayer(bool isAuthenticated) const;

private:
    std::string token;
    Engine::Json claims;
};

// Keeps the last token, so that the player is known at the next start before he is logged in.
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

// The id of this device's guest: made once, and then for ever the same. Where it can't be kept, a new one each time.
std::string GetGuestId(const std::filesystem::path& folder);

}  // namespace Vantor::AuthSdk
