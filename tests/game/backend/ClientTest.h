#pragma once

#include <deque>

#include "engine/platform/Platform.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/CompressionWrapper.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/state/PlayerTest.h"

namespace Corvex {

// Tests the client with a fake backend, which sends the answers in `answers`.
class ClientTest : public PlayerTest {
protected:
    using Json = Engine::Json;

    ClientTest() {
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Engine::WebRequest::Serve(fmt::format("https://{}/", JsonCredentials::simulatedHost),
                                  [this](const Engine::WebRequest& request, const std::string& path) {
                                      calls.push_back({path, request.headers, Json::parse(request.body)});
                                      if (answers.empty()) return Engine::WebAnswer{.body = "{}"};
                                      const auto answer = answers.front();
                                      answers.pop_front();
                                      return answer;
                                  });
    }
    ~ClientTest() override { Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable); }

    void FetchConfiguration() {   // must be called before other functions
        client.GetConfigurationAsync(false, false, {});
        Step();
        EXPECT_TRUE(client.HasFinishedGetConfiguration());
        calls.clear();
        analytics->events.clear();
    }
    void Answer(std::string body, int status = 200) { answers.push_back({.status = status, .body = std::move(body)}); }

    // Returns callbacks that append their result to `heard`, for example "result 5, ".
    LambdaCallbacks<Json> Note(const std::string& name = {}) {
        const auto note = [=, this](const std::string& what) { heard += name + what + ", "; };
        return {.onResult = [=](const Json& result) { note("result " + result.dump()); },
                .onFailure = [=](const ComposedErrorCode& failure) {
                    const auto& silence = failure.originCFException;
                    note(silence ? fmt::format("exception {} {}", silence->responseCode, silence->responseText)
                                 : "error " + failure.originJsonData.dump());
                }};
    }
    // Returns the new analytics events about backend calls, for example "LambdaStarted, LambdaEnded True, ".
    std::string TakeReports() {
        std::string text;
        for (const auto& [event, data] : std::exchange(analytics->events, {})) {
            if (!event.starts_with("Lambda")) continue;
            const auto success = static_cast<const AnalyticsDataDispatching::AnalyticsLambdaData&>(*data).GetSuccess();
            text += fmt::format("{}{}, ", event, !success ? "" : *success ? " True" : " False");
        }
        return text;
    }
    std::string TakeHeard() { return std::exchange(heard, {}); }

    struct Call {
        std::string path;
        std::map<std::string, std::string> headers;
        Json body;

        Json Read() const { return CompressionWrapper::Unwrap(body); }
    };
    std::deque<Call> calls;
    std::deque<Engine::WebAnswer> answers;
    std::string heard;
    AWSCognitoLambda& client = hub->GetObject().AddComponent<AWSCognitoLambda>();
};

}  // namespace Corvex
