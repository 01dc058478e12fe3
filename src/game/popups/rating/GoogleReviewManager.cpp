#include "game/popups/rating/GoogleReviewManager.h"

#include <optional>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rating/IReviewService.h"

namespace Corvex {

namespace {

constexpr double longestAnswer = 30;

using Ask = void (IReviewService::*)(IReviewService::Answer);

// What a service that stays silent would hold up ends by itself.
Engine::Until WaitForAnswer(Ask ask, std::shared_ptr<std::optional<int>> error) {
    (*IReviewService::instance.*ask)([error](int code) { *error = code; });
    return {[error, until = Engine::Clock::GetRealtime() + longestAnswer] {
        return error->has_value() || Engine::Clock::GetRealtime() > until;
    }};
}

void LogError(const std::optional<int>& error) {
    if (error.value_or(0) != 0) Engine::Log::Error("the review service answers with error {}", *error);
}

}  // namespace

Engine::Routine GoogleReviewManager::RequestReviewFlowAsync() {
    if (!IReviewService::instance) co_return;
    const auto error = std::make_shared<std::optional<int>>();
    co_await WaitForAnswer(&IReviewService::RequestReviewFlow, error);
    LogError(*error);
    hasReviewInfo = *error == 0;
}

Engine::Routine GoogleReviewManager::LaunchReviewFlowAsync() {
    Assertions::Assert::IsTrue(hasReviewInfo, "reviewInfo != null");
    if (!std::exchange(hasReviewInfo, false)) co_return;
    const auto error = std::make_shared<std::optional<int>>();
    co_await WaitForAnswer(&IReviewService::LaunchReviewFlow, error);
    LogError(*error);
}

}  // namespace Corvex
