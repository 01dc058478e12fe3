#pragma once

#include <functional>
#include <memory>

#include "sdk/adnetwork/TrackingStatus.h"

namespace Corvex {

// The system's own question whether the game may track the player. It answers in a later frame.
class ITrackingPrompt {
public:
    using TrackingStatus = Vantor::AppleAdNetworkSdk::TrackingStatus;

    static inline std::shared_ptr<ITrackingPrompt> instance;   // none where the system doesn't ask

    virtual ~ITrackingPrompt() = default;
    virtual TrackingStatus GetStatus() const = 0;
    virtual void Ask(std::function<void(TrackingStatus status)> answered) = 0;   // it does so once
};

}  // namespace Corvex
