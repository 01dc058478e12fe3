#include "game/popups/rating/GoogleReviewManager.h"

#include <optional>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rating/IReviewService.h"

namespace Corvex {

namespace {

constexpr double timeoutSeconds = 30;

constexpr int success = 0;
using Response = std::shared_ptr<std::optional<int>>;   // an error code, or `success`; empty until the service has responded

// Calls one of the service's functions. The result is filled in later, when the service responds.
Response Send(void (IReviewService::*request)(IReviewService::Answer)) {
    const auto response = std::make_shared<std::optional<int>>();
    (*IReviewService::instance.*request)([response](int errorCode) { *response = errorCode; });
    return response;
}

// Waits until the service has responded, but at most 30 seconds.
Engine::Routine WaitFor(Response response) {
    const double end = Engine::Clock::GetRealtime() + timeoutSeconds;
    co_await Engine::Until{[response, end] { return response->has_value() || Engine::Clock::GetRealtime() > end; }};
    if (response->value_or(success) != success) Engine::Log::Error("the review service returned error {}", **response);
}

}  // namespace

// Asks the app store whether it can show its own dialog for rating the game.
Engine::Routine GoogleReviewManager::RequestReviewFlowAsync() {
    if (!IReviewService::instance) co_return;
    const Response response = Send(&IReviewService::RequestReviewFlow);
    co_await WaitFor(response);
    const std::optional<int> errorCode = *response;   // empty if the store hasn't responded in time
    canLaunchReviewFlow = errorCode == success;
}

Engine::Routine GoogleReviewManager::LaunchReviewFlowAsync() {
    Assertions::Assert::IsTrue(canLaunchReviewFlow, "reviewInfo != null");
    canLaunchReviewFlow = false;   // the store's answer is only valid once
    return WaitFor(Send(&IReviewService::LaunchReviewFlow));
}

}  // namespace Corvex
