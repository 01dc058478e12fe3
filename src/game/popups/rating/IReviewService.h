#pragma once

#include <functional>
#include <memory>

namespace Corvex {

// The store's own dialog, in which players rate a game without leaving it.
class IReviewService {
public:
    virtual ~IReviewService() = default;

    using Answer = std::function<void(int errorCode)>;   // 0: none; in a later frame
    virtual void RequestReviewFlow(Answer answer) = 0;   // gives a ticket for one dialog
    virtual void LaunchReviewFlow(Answer answer) = 0;    // it doesn't tell whether the player has rated

    static inline std::shared_ptr<IReviewService> instance;   // none: the store's page opens instead
};

}  // namespace Corvex
