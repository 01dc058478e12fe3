#include "game/play/popups/entry/GoalIndicators.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(GoalIndicators)

void GoalIndicators::Describe(Engine::Fields& fields) {
    AUTHORED(fields, normalTilesGoalText, goldenTilesGoalText, teddyTilesGoalText, timedGoalText, trunkGoalText);
}

int GoalIndicators::UpdateGoals(const LevelData& level) {
    const GoalDefinition goal = level.GetGoalDefinition();
    const bool hasSpecialTiles = goal.goldenTilesToClear > 0 || goal.teddyTilesToClear > 0 || goal.trunksToPack > 0;
    const int seconds = static_cast<int>(goal.timedSecondsToClear);
    const auto count = [](int amount) { return amount > 0 ? fmt::format("x{}", amount) : ""; };

    const std::pair<Engine::Text&, std::string> goals[] = {
        {*normalTilesGoalText, hasSpecialTiles ? "" : count(goal.faceTilesToClear)},
        {*goldenTilesGoalText, count(goal.goldenTilesToClear)},
        {*teddyTilesGoalText, count(goal.teddyTilesToClear)},
        {*timedGoalText, seconds > 0 ? fmt::format("{:02}:{:02}", seconds / 60, seconds % 60) : ""},
        {*trunkGoalText, count(goal.trunksToPack)},
    };
    int shown = 0;
    for (const auto& [text, value] : goals) {
        Engine::Transform& item = *text.GetTransform().GetParent();
        item.GetObject().SetActive(!value.empty());
        if (value.empty()) continue;
        text.SetText(value);
        item.SetAnchoredPosition({DistanceBetweenItems * static_cast<float>(shown++), 0});
    }
    const float middle = static_cast<float>(shown - 1) * DistanceBetweenItems / 2;
    GetTransform().SetAnchoredPosition({-middle, GetTransform().GetAnchoredPosition().y});
    return shown;
}

}  // namespace Corvex::Zuzivaz
