#pragma once

#include "engine/core/Log.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/popups/rating/IReviewService.h"

namespace Services {

// The store's dialog for ratings. It answers in a later frame, and with an error if it is told to.
class ReviewService : public Corvex::IReviewService {
public:
    int errorCode = 0;

    void RequestReviewFlow(Answer answer) override { AnswerLater(std::move(answer)); }
    void LaunchReviewFlow(Answer answer) override {
        Engine::Log::Info("The player is asked to rate the game");
        AnswerLater(std::move(answer));
    }

private:
    void AnswerLater(Answer answer) const {
        Corvex::MainThreadDispatcher::Enqueue([answer = std::move(answer), code = errorCode] { answer(code); });
    }
};

}  // namespace Services
