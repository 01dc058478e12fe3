#pragma once

#include "engine/core/Log.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/popups/rating/IReviewService.h"

namespace Services {

// Stands in for the store's rating dialog. It answers in a later frame. Tests can set an `errorCode`.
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
