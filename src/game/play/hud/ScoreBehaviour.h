#pragma once

#include <cstdint>

#include "engine/animation/Animator.h"
#include "game/play/hud/StarMeter.h"

namespace Corvex::Zuzivaz {

class ScoreBar;

// The score of the level that is played, shown by the score bar on the same object.
class ScoreBehaviour : public Engine::Component {
public:
    void ResetStars(const StarScores& scores, const LevelData& levelData);

    std::uint32_t GetScore() const { return score; }
    void SetScore(std::uint32_t newScore);      // one that is lower is not animated
    void ReduceScore(std::uint32_t amount);     // never more than there is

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
