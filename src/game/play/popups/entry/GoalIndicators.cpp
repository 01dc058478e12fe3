#include "game/play/popups/entry/GoalIndicators.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(GoalIndicators)

void GoalIndicators::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, normalTilesGoalText, goldenTilesGoalText, teddyTilesGoalText, timedGoalText, trunkGoalText);
}

// Called before a level. Shows what the player has to do in it: each goal has an icon, with the number of tiles or the time. The
// icons are in a row.
void GoalIndicators::UpdateGoals(const LevelData& level) {
    const GoalDefinition goal = level.GetGoalDefinition();
    // If there are special tiles to clear, the normal ones don't count as a goal.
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
        Engine::Transform& icon = *text.GetTransform().GetParent();
        icon.GetObject().SetActive(!value.empty());
        if (value.empty()) continue;
        text.SetText(value);
        icon.SetAnchoredPosition({DistanceBetweenItems * static_cast<float>(goalCount), 0});
        ++goalCount;
    }
    // The row begins at this object's position. So move the object to the left by half the row, to center the icons.
    const float rowWidth = static_cast<float>(goalCount - 1) * DistanceBetweenItems;
    GetTransform().SetAnchoredPosition({-rowWidth / 2, GetTransform().GetAnchoredPosition().y});
}

}  // namespace Corvex::Zuzivaz
