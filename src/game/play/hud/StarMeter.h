#pragma once

#include <array>
#include <vector>

#include "engine/animation/Animator.h"

namespace Corvex {

namespace Zuzivaz {
class LevelData;
}

using StarScores = std::array<float, 3>;   // the score that is needed for each star

// Places the stars along the score bar, at the scores that are needed for them.
class StarMeter : public Engine::Component {
public:
    // Position of the last star, as a fraction of the bar. At 1, the star would stick out.
    static constexpr float MaxFillForLastStar = 0.951f;
    static constexpr float SmallestStar = 0.6f;

    void SetPositionsForScores(const StarScores& scores, const Zuzivaz::LevelData& levelData);

    int GetStarCount() const { return static_cast<int>(stars.size()); }
    void EnableStar(int index, bool isNew);
    void DisableStar(int index);

    void Describe(Engine::Fields& fields) override;

private:
    void MakeRoomForPossibleMatches();
    void FitStars();

    std::vector<Engine::Handle<Engine::Animator>> stars;
    float startOffset = 0, endOffset = 0;   // margins at the ends of the bar
    Engine::Handle<Engine::Transform> foreground;
};

}  // namespace Corvex
