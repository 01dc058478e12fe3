#pragma once

#include "engine/scene/Component.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

class LevelData;

// The goals of a level, in a centered row.
class GoalIndicators : public Engine::Component {
public:
    void UpdateGoals(const LevelData& level);

    void Describe(Engine::Fields& fields) override;

private:
    static constexpr float DistanceBetweenItems = 145;

    // The parent of each text is the object of the goal.
    Engine::Handle<Engine::Text> normalTilesGoalText, goldenTilesGoalText, teddyTilesGoalText, timedGoalText, trunkGoalText;
};

}  // namespace Corvex::Zuzivaz
