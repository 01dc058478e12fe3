#pragma once

#include "engine/scene/Routine.h"

namespace Corvex {

// Has a ticket ready by the time when the player wants to rate.
class GoogleReviewManager {
public:
    static Engine::Routine RequestReviewFlowAsync();
    static Engine::Routine LaunchReviewFlowAsync();   // throws if there is no dialog
    static bool CanLaunchReviewFlow() { return hasReviewInfo; }

private:
    static inline bool hasReviewInfo = false;   // the ticket, which serves once
};

}  // namespace Corvex
