#include "game/play/popups/entry/GoalIndicators.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(GoalIndicators)

void GoalIndicators::Describe(Engine::Fields& fields) {
    AUTHORED(fields, normalTilesGoalText, goldenTilesGoalText, teddyTilesGoalText, timedGoalText, trunkGoalText);
}

// Shows each goal that the level has, with the number of tiles or the time. Normal tiles only count as a goal if there are no
// special ones to clear.
void GoalIndicators::UpdateGoals(const LevelData& level) {
    const GoalDefinition goal = level.GetGoalDefinition();
    const bool hasSpecialTiles = goal.goldenTilesToClear > 0 || goal.teddyTilesToClear > 0 || goal.trunksToPack > 0;
    const int seconds = static_cast<int>(goal.timedSecondsToClear);
    const auto formatCount = [](int amount) { return amount > 0 ? fmt::format("x{}", amount) : ""; };

    const std::pair<Engine::Text&, std::string> goals[] = {   // goals with an empty text are hidden
        {*normalTilesGoalText, hasSpecialTiles ? "" : formatCount(goal.faceTilesToClear)},
        {*goldenTilesGoalText, formatCount(goal.goldenTilesToClear)},
        {*teddyTilesGoalText, formatCount(goal.teddyTilesToClear)},
        {*timedGoalText, seconds > 0 ? fmt::format("{:02}:{:02}", seconds / 60, seconds % 60) : ""},
        {*trunkGoalText, formatCount(goal.trunksToPack)},
    };
    int goalCount = 0;
    for (const auto& [text, value] : goals) {
        Engine::Transform& item = *text.GetTransform().GetParent();
        item.GetObject().SetActive(!value.empty());
        if (value.empty()) continue;
        text.SetText(value);
        item.SetAnchoredPosition({DistanceBetweenItems * static_cast<float>(goalCount), 0});
        ++goalCount;
    }
    const float middle = static_cast<float>(goalCount - 1) * DistanceBetweenItems / 2;
    GetTransform().SetAnchoredPosition({-middle, GetTransform().GetAnchoredPosition().y});
}

}  // namespace Corvex::Zuzivaz
