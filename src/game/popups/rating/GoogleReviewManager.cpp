#include "game/popups/rating/GoogleReviewManager.h"

#include <optional>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rating/IReviewService.h"

namespace Corvex {

namespace {

constexpr double timeoutSeconds = 30;

using Error = std::shared_ptr<std::optional<int>>;   // empty until the service has answered

Error Ask(void (IReviewService::*question)(IReviewService::Answer)) {
    const auto error = std::make_shared<std::optional<int>>();
    (*IReviewService::instance.*question)([error](int code) { *error = code; });
    return error;
}

// Waits until the service has answered, but at most 30 seconds.
Engine::Routine WaitFor(Error error) {
    const double end = Engine::Clock::GetRealtime() + timeoutSeconds;
    co_await Engine::Until{[error, end] { return error->has_value() || Engine::Clock::GetRealtime() > end; }};
    if (error->value_or(0) != 0) Engine::Log::Error("the review service returned error {}", **error);
}

}  // namespace

Engine::Routine GoogleReviewManager::RequestReviewFlowAsync() {
    if (!IReviewService::instance) co_return;
    const Error error = Ask(&IReviewService::RequestReviewFlow);
    co_await WaitFor(error);
    hasReviewInfo = *error == 0;
}

Engine::Routine GoogleReviewManager::LaunchReviewFlowAsync() {
    Assertions::Assert::IsTrue(hasReviewInfo, "reviewInfo != null");
    hasReviewInfo = false;
    return WaitFor(Ask(&IReviewService::LaunchReviewFlow));
}

}  // namespace Corvex
