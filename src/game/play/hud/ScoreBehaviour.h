#pragma once

#include <cstdint>

#include "engine/animation/Animator.h"
#include "game/play/hud/StarMeter.h"

namespace Corvex::Zuzivaz {

class ScoreBar;

// The score of the current level. The score bar on the same object displays it.
class ScoreBehaviour : public Engine::Component {
public:
    void ResetStars(const StarScores& scores, const LevelData& levelData);

    std::uint32_t GetScore() const { return score; }
    void SetScore(std::uint32_t newScore);    // if the score gets lower, it changes without an animation
    void ReduceScore(std::uint32_t amount);   // must not be larger than the score

    StarScores starScores = {};

protected:
    void OnCreate() override;

private:
    void ScoreAdded(std::uint32_t delta);

    Engine::Handle<ScoreBar> progress;
    Engine::Handle<Engine::Animator> animator;
    std::uint32_t score = 0;
};

}  // namespace Corvex::Zuzivaz
