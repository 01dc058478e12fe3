#pragma once

#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>

#include "engine/core/JsonRecord.h"
#include "engine/platform/WebRequest.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/Lambdas.h"
#include "game/backend/records/SyncRecords.h"
#include "services/backend/BackendState.h"

namespace Services {

// The game's backend within this program, for when the settings name no other: it answers the same calls in the same
// envelope, and keeps what it knows in the player's data folder.
//
// It takes from a call only who makes it and what he wants. Prices, amounts, names of senders and the time are its own.
class Backend {
public:
    // Who can tell whether a login is the caller's. A kind of login without one is refused.
    using Voucher = std::function<bool(const std::string& id, const std::string& token)>;
    std::map<Corvex::ThirdPartyLoginTypes, Voucher> vouchers;

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);

private:
    std::string Run(const std::string& function, const Engine::Json& parameters, const std::string& identity);
    std::string FindFunction(const std::string& path);   // empty if there is none

    std::optional<BackendStore> store;   // opened by the first call
    std::optional<Corvex::Lambdas> lambdas;
};

struct BackendCall {
    const Engine::Json& parameters;
    const std::string& identity;   // of the device that asks
    const std::string& accountId;
    Account& account;
    BackendState& state;
    const Backend& backend;
    std::string packed;   // by a function that knows its whole reply from an earlier call, in place of a result

    template <class T>
    T Read() const {
        return Engine::FromJson<T>(parameters);
    }
};

// A function refuses a call by throwing this.
class HandledError : public std::runtime_error {
public:
    HandledError(Corvex::ErrorCodes identifier, const std::string& message,
                 Engine::Json details = Engine::Json::object())
        : runtime_error(message), identifier(identifier), details(std::move(details)) {}

    Engine::Json ToJson() const;

private:
    Corvex::ErrorCodes identifier;
    Engine::Json details;   // more members of the error
};

// The functions register themselves under the names that the client has for them:
//
//     const BackendFunction getInbox("GetInbox", [](BackendCall& call) -> Json { … });
struct BackendFunction {
    using Body = Engine::Json (*)(BackendCall& call);

    BackendFunction(const std::string& name, Body body) { GetAll().emplace(name, body); }
    static std::map<std::string, Body>& GetAll();
    static std::string Pack(const Engine::Json& reply);   // as it travels
};

}  // namespace Services
