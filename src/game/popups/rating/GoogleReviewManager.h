#pragma once

#include "engine/scene/Routine.h"

namespace Corvex {

// Lets the player rate the game in the store's review dialog. Call RequestReviewFlowAsync() in advance, because the
// dialog only opens after the store has accepted the request.
class GoogleReviewManager {
public:
    static Engine::Routine RequestReviewFlowAsync();
    static Engine::Routine LaunchReviewFlowAsync();   // requires CanLaunchReviewFlow()
    static bool CanLaunchReviewFlow() { return canLaunchReviewFlow; }

private:
    static inline bool canLaunchReviewFlow = false;   // true if the store has accepted a request that wasn't used yet
};

}  // namespace Corvex
