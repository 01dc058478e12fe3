#pragma once

#include "engine/core/Clock.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/CompressionWrapper.h"
#include "game/config/documents/Encryption.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/state/StateTest.h"
#include "services/backend/Backend.h"

namespace Corvex {

// Tests the built-in backend with requests of several devices.
class BuiltInBackendTest : public StateTest {
protected:
    using Json = Engine::Json;

    BuiltInBackendTest() { Engine::Clock::Stop(); }
    ~BuiltInBackendTest() override { BackendTroubles::Get() = {}; }

    Engine::WebAnswer Send(const std::string& identity, const std::string& path, const std::string& body,
                           const std::string& key = CredentialsObject::GetData().apiGatewayApiKey) {
        const auto request = Engine::WebRequest::Make("POST", "https://within/" + path);
        request->headers = {{"cognito-identity-id", identity}, {"x-api-key", key}};
        request->body = body;
        return backend->Answer(*request, path);
    }
    Json Ask(const std::string& identity, std::string Lambdas::*function, const Json& parameters) {
        const auto answer = Send(identity, paths.*function, CompressionWrapper::Wrap(parameters).dump());
        EXPECT_EQ(answer.status, 200);
        return CompressionWrapper::Unwrap(Json::parse(answer.body));
    }
    static Json Get(const Json& reply, const char* error = "handledError") {   // returns the result, or the number of the error
        return reply.contains("result") ? reply["result"] : reply.at(error).value("identifier", Json(error));
    }

    Json Sync(const std::string& identity, int level, Json more = Json::object()) {
        Json parameters = {{"userData", {{"maxWorld", 0}, {"maxLevel", level}}}, {"progressVersion", 2}};
        parameters.update(more);
        return Get(Ask(identity, &Lambdas::SyncUser, parameters));
    }
    Json Login(const std::string& identity, ThirdPartyLoginTypes type, const std::string& id) {
        return Get(Ask(identity, &Lambdas::ThirdPartyLogin, {{"thirdPartyType", type}, {"thirdPartyId", id}}));
    }
    void Restart() { backend = std::make_unique<Services::Backend>(); }

    const Lambdas paths = Lambdas::CreateFromJson(*Encryption::GetCheckedJsonData("lambdaAsset"));
    std::unique_ptr<Services::Backend> backend = std::make_unique<Services::Backend>();
};

}  // namespace Corvex
