#pragma once

#include <array>
#include <vector>

#include "engine/animation/Animator.h"

namespace Corvex {

namespace Zuzivaz {
class LevelData;
}

using StarScores = std::array<float, 3>;   // what each star of a level needs

// Stands the stars of a level along its score bar, where their scores are reached.
class StarMeter : public Engine::Component {
public:
    static constexpr float MaxFillForLastStar = 0.951f;   // of the bar: the last star doesn't stick out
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
    float startOffset = 0, endOffset = 0;   // margins of the bar
    Engine::Handle<Engine::Transform> foreground;
};

}  // namespace Corvex
