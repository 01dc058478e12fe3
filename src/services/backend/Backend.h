#pragma once

#include <map>
#include <memory>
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

// The built-in backend, used if the settings name no other. It has the same interface as a real server.
//
// Prices, amounts and the time never come from a request.
class Backend {
public:
    static inline std::shared_ptr<Backend> instance;   // the one that answers the game's requests

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
    BackendStore& GetStore();   // reads the saved state at the first call

private:
    std::string Run(const std::string& function, const Engine::Json& parameters, const std::string& deviceId);
    std::string FindFunction(const std::string& path);   // empty if `path` isn't a known function

    std::optional<BackendStore> store;
    std::optional<Corvex::Lambdas> lambdas;
};

struct BackendCall {
    const Engine::Json& parameters;
    const std::string& identity;   // the id of the device that sent the request
    const std::string& accountId;
    Account& account;
    BackendState& state;

    template <class T>
    T Read() const {
        return Engine::FromJson<T>(parameters);
    }
};

// A backend function throws this to refuse a call.
class HandledError : public std::runtime_error {
public:
    HandledError(Corvex::ErrorCodes identifier, const std::string& message,
                 Engine::Json details = Engine::Json::object())
        : runtime_error(message), identifier(identifier), details(std::move(details)) {}

    Engine::Json ToJson() const;

private:
    Corvex::ErrorCodes identifier;
    Engine::Json details;   // additional members of the error's JSON object
};

// Registers a backend function under the name that the game uses for it:
//
//     const BackendFunction getInbox("GetInbox", [](BackendCall& call) -> Json { … });
struct BackendFunction {
    using Body = Engine::Json (*)(BackendCall& call);

    BackendFunction(const std::string& name, Body body) { GetAll().emplace(name, body); }
    static std::map<std::string, Body>& GetAll();
    static std::string Pack(const Engine::Json& reply);   // returns the reply in the format in which it is sent
};

}  // namespace Services
