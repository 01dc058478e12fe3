#pragma once

#include "engine/scene/Component.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

class LevelData;

// The row of a level's goals, in its middle.
class GoalIndicators : public Engine::Component {
public:
    int UpdateGoals(const LevelData& level);   // how many there are

    void Describe(Engine::Fields& fields) override;

private:
    static constexpr float DistanceBetweenItems = 145;

    // Texts; each goal's object is the one above.
    Engine::Handle<Engine::Text> normalTilesGoalText, goldenTilesGoalText, teddyTilesGoalText, timedGoalText, trunkGoalText;
};

}  // namespace Corvex::Zuzivaz
