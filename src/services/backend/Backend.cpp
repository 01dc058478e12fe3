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

constexpr std::size_t maxIdentityLength = 100;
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

// Answers a web request in the same way as a real server would. Testers can add troubles, such as lost or damaged answers.
WebAnswer Backend::Answer(const Engine::WebRequest& request, const std::string& path) {
    const BackendTroubles& troubles = BackendTroubles::Get();
    const double delay = Happens(troubles.hasty) ? 0 : troubles.delay;   // a hasty answer can overtake earlier ones
    const auto refuse = [&](int status) { return WebAnswer{.status = status, .delay = delay}; };
    if (Happens(troubles.refused)) return refuse(unavailable);
    const std::string key = request.GetHeader("x-api-key"), identity = request.GetHeader("cognito-identity-id");
    if (key != Corvex::CredentialsObject::GetData().apiGatewayApiKey) return refuse(forbidden);
    if (identity.empty() || identity.size() > maxIdentityLength) return refuse(forbidden);
    const std::string function = FindFunction(path);
    if (function.empty()) return refuse(notFound);

    Json parameters;
    try {
        parameters = CompressionWrapper::Unwrap(Json::parse(request.body));
    } catch (const std::exception&) {
        return refuse(badRequest);
    }
    WebAnswer answer{.delay = delay, .date = std::chrono::round<std::chrono::seconds>(GetServerDate())};
    answer.body = IsUnderMaintenance(function) ? BackendFunction::Pack({{"handledError", MakeMaintenanceError(function)}})
                                               : Run(function, parameters, identity);
    answer.isCut = Happens(troubles.lost);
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

// Runs a backend function for the device `identity`, and returns the reply in the format in which it is sent. Creates an account if
// the device is new.
std::string Backend::Run(const std::string& function, const Json& parameters, const std::string& identity) {
    if (!store) store.emplace();
    const auto storeLock = store->Open();
    BackendState& state = store->state;
    // The account of a new device gets the device's identity as its id.
    const std::string accountId = state.devices.try_emplace(identity, identity).first->second;
    Account& account = state.accounts[accountId];
    if (account.createdAt == 0) account.createdAt = GetServerTime();

    const auto refuse = [](const HandledError& error) { return BackendFunction::Pack({{"handledError", error.ToJson()}}); };
    const auto refuseParameters = [&](const std::exception& error) {
        return refuse({ErrorCodes::genericAssertionError, error.what()});
    };
    BackendCall call{parameters, identity, accountId, account, state, *this};
    try {
        CatchUpWithClubs(call);
        CatchUpWithTournaments(call);
        Json result = BackendFunction::GetAll().at(function)(call);
        store->Save();
        const bool hasPackedReply = !call.packed.empty();   // some functions prepare the reply themselves, to cache it
        return hasPackedReply ? call.packed : BackendFunction::Pack({{"result", std::move(result)}});
    } catch (const HandledError& error) {
        return refuse(error);
    } catch (const Engine::JsonError& error) {
        return refuseParameters(error);
    } catch (const Json::exception& error) {
        return refuseParameters(error);
    } catch (const std::exception& error) {
        return BackendFunction::Pack({{"unhandledError", {{"code", "InternalServerError"}, {"message", error.what()}}}});
    }
}

}  // namespace Services
