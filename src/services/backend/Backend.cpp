#include "services/backend/Backend.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Random.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/CompressionWrapper.h"
#include "game/config/documents/Encryption.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "services/ServerClock.h"
#include "services/backend/ClubCalls.h"
#include "services/tournaments/PlayerTournaments.h"

namespace Services {

using Corvex::BackendTroubles;
using Corvex::CompressionWrapper;
using Corvex::ErrorCodes;
using Engine::Json;
using Engine::WebAnswer;

namespace {

constexpr int badRequest = 400, forbidden = 403, notFound = 404, unavailable = 503;

bool Happens(float share) { return share > 0 && Engine::Random::Value() <= share; }

bool IsUnderMaintenance(const std::string& function) {
    const BackendTroubles& troubles = BackendTroubles::Get();
    return troubles.isUnderMaintenance || (troubles.clubMaintenanceUntil > 0 && function.starts_with("ClubsApi"));
}

// Returns the error that the game gets during maintenance. For clubs, it can say when the maintenance ends.
Json MakeMaintenanceError(const std::string& function) {
    if (function.starts_with("ClubsApi")) {
        if (const std::int64_t until = BackendTroubles::Get().clubMaintenanceUntil) {
            const Json details = {{"data", {{"maintenanceUntil", until}}}};
            return HandledError(ErrorCodes::clubsUnderMaintenanceUntil, "Clubs are under maintenance", details).ToJson();
        }
        return HandledError(ErrorCodes::clubsUnderMaintenance, "Clubs are under maintenance").ToJson();
    }
    const Json details = {{"name", "update Version Error"}};   // the game recognizes maintenance by this name
    return HandledError(ErrorCodes::genericUpdateVersionError, "Maintenance", details).ToJson();
}

// Returns the reply that tells the game why its call was refused.
std::string PackRefusal(const HandledError& error) { return BackendFunction::Pack({{"handledError", error.ToJson()}}); }

}  // namespace

Json HandledError::ToJson() const {
    Json error = {{"identifier", identifier}, {"message", what()}};
    error.update(details);
    return error;
}

std::map<std::string, BackendFunction::Body>& BackendFunction::GetAll() {
    static std::map<std::string, Body> functions;
    return functions;
}

std::string BackendFunction::Pack(const Json& reply) { return CompressionWrapper::Wrap(reply).dump(); }

// This backend is built into the game, and takes the place of a server. Answers a web request in the same way as a server would.
// Testers can simulate problems ("troubles"): each of them then happens with a certain probability.
WebAnswer Backend::Answer(const Engine::WebRequest& request, const std::string& path) {
    const BackendTroubles& troubles = BackendTroubles::Get();
    const double delay = Happens(troubles.hasty) ? 0 : troubles.delay;   // without a delay, the answer can overtake earlier ones
    const auto refuse = [&](int status) { return WebAnswer{.status = status, .delay = delay}; };
    if (Happens(troubles.refused)) return refuse(unavailable);

    const std::string apiKey = request.GetHeader("x-api-key");   // all copies of the game have the same key
    const std::string deviceId = request.GetHeader("cognito-identity-id");
    if (apiKey != Corvex::CredentialsObject::GetData().apiGatewayApiKey) return refuse(forbidden);
    if (deviceId.empty()) return refuse(forbidden);
    const std::string function = FindFunction(path);
    if (function.empty()) return refuse(notFound);

    Json parameters;
    try {
        parameters = CompressionWrapper::Unwrap(Json::parse(request.body));
    } catch (const std::exception&) {
        return refuse(badRequest);
    }

    WebAnswer answer{.delay = delay, .date = std::chrono::round<std::chrono::seconds>(GetServerDate())};
    if (IsUnderMaintenance(function)) {
        answer.body = BackendFunction::Pack({{"handledError", MakeMaintenanceError(function)}});
    } else {
        answer.body = Run(function, parameters, deviceId);
    }
    answer.isCut = Happens(troubles.lost);   // the game gets no answer, although the function has run
    if (Happens(troubles.garbled)) answer.body.resize(answer.body.size() / 2);
    return answer;
}

// Returns the name of the function that the game calls with this path. The game's settings list the path of each function.
std::string Backend::FindFunction(const std::string& path) {
    using Corvex::Lambdas;
    if (!lambdas) lambdas = Lambdas::CreateFromJson(Corvex::Encryption::GetCheckedJsonData("lambdaAsset").value());
    std::string found;
    Engine::ForEachField(*lambdas, [&](std::string_view name, const std::string& pathOfFunction) {
        if (pathOfFunction == path) found = name;
    });
    return found;
}

BackendStore& Backend::GetStore() {
    if (!store) store.emplace();
    return *store;
}

// The game has called a function of the backend, for example to join a club. Runs this function, and returns the reply to the game.
// The backend saves the data of all players ("accounts"). `deviceId` says which device has called.
std::string Backend::Run(const std::string& function, const Json& parameters, const std::string& deviceId) {
    BackendStore& store = GetStore();
    BackendState& state = store.state;
    // Several devices can share an account. A new device gets a new account, with the same id as the device.
    const std::string& newAccountId = deviceId;
    const std::string accountId = state.devices.try_emplace(deviceId, newAccountId).first->second;
    Account& account = state.accounts[accountId];
    const bool isNewAccount = account.createdAt == 0;
    if (isNewAccount) account.createdAt = GetServerTime();

    BackendCall call{parameters, deviceId, accountId, account, state};
    try {
        // The backend does nothing between calls. So first do what is due by now, such as giving prizes for finished tournaments.
        CatchUpWithClubs(call);
        CatchUpWithTournaments(call);
        Json result = BackendFunction::GetAll().at(function)(call);
        store.Save();
        return BackendFunction::Pack({{"result", std::move(result)}});
    } catch (const HandledError& error) {
        // The function has refused the call. Its changes stay in `state`, and the next successful call saves them. For example, the
        // player has now been told that they were kicked out.
        return PackRefusal(error);
    } catch (const Engine::JsonError& error) {   // for example if a parameter has the wrong type
        store.Discard();   // the function may have failed halfway, so undo its changes
        return PackRefusal({ErrorCodes::genericAssertionError, error.what()});
    } catch (const Json::exception& error) {   // for example if a parameter is missing
        store.Discard();
        return PackRefusal({ErrorCodes::genericAssertionError, error.what()});
    } catch (const std::exception& error) {
        store.Discard();
        return BackendFunction::Pack({{"unhandledError", {{"code", "InternalServerError"}, {"message", error.what()}}}});
    }
}

}  // namespace Services
