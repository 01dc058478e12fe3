#pragma once

#include <functional>
#include <memory>

namespace Corvex {

// The store's review dialog, in which players can rate the game without leaving it.
class IReviewService {
public:
    virtual ~IReviewService() = default;

    using Answer = std::function<void(int errorCode)>;   // called in a later frame; errorCode is 0 on success
    virtual void RequestReviewFlow(Answer answer) = 0;   // asks the store for permission to open the dialog once
    virtual void LaunchReviewFlow(Answer answer) = 0;    // opens the dialog; `answer` doesn't tell whether the player has rated

    static inline std::shared_ptr<IReviewService> instance;   // null if there is no dialog; then the store's page opens instead
};

}  // namespace Corvex
