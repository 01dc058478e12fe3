#pragma once

#include <functional>
#include <memory>

#include "sdk/adnetwork/TrackingStatus.h"

namespace Corvex {

// The system's question about whether the game may track the player. The answer arrives in a later frame.
class ITrackingPrompt {
public:
    using TrackingStatus = Vantor::AppleAdNetworkSdk::TrackingStatus;

    static inline std::shared_ptr<ITrackingPrompt> instance;   // null if the system doesn't ask

    virtual ~ITrackingPrompt() = default;
    virtual TrackingStatus GetStatus() const = 0;
    virtual void Ask(std::function<void(TrackingStatus status)> answered) = 0;   // the system only asks once
};

}  // namespace Corvex
