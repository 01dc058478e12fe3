#include "game/play/hud/GoalUI.h"

#include <stdexcept>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using Engine::Handle;
using Engine::SceneObject;

REGISTER_COMPONENT(Goal)
REGISTER_COMPONENT(GoalUI)

// Templates have other names for some fields: those in quotes.
void Goal::Describe(Engine::Fields& fields) {
    fields("singleGoalOutlineImagePos", singleGoal.outlineImagePos);
    fields("singleGoalTextPos", singleGoal.textPos);
    fields("singleGoalTextScale", singleGoal.textScale);
    fields("multipleGoalsOutlineImagePos", multipleGoals.outlineImagePos);
    fields("multipleGoalsTextPos", multipleGoals.textPos);
    fields("multipleGoalsTextScale", multipleGoals.textScale);
    LIST_FIELDS(fields, goalAnimator, goalOutlineImage, goalImage, goalCompletedImage, goalText, goalEffectTarget, goalValueArea);
}

void Goal::SetLook(Engine::SpriteRef image, Engine::SpriteRef outline) {
    goalOutlineImage->SetSprite(std::move(outline));
    goalOutlineImage->SetNativeSize();
    goalImage->SetSprite(std::move(image));
}

void Goal::SetGoalValue(int value) {
    if (value > 0) SetGoalValue(fmt::format("x{}", value));
    goalCompletedImage->GetObject().SetActive(value < 1);
    goalText->GetObject().SetActive(value > 0);
}

void Goal::SetGoalValue(const std::string& value) { goalText->SetText(value); }

// Places the picture of the goal (`goalOutlineImage`) and its number (`goalValueArea`). The number is below the picture. But if the
// level has only one goal, there is space for a larger number beside the picture.
void Goal::UpdateInnerPosition(bool isSingleGoal) {
    const Layout& layout = isSingleGoal ? singleGoal : multipleGoals;
    goalOutlineImage->GetTransform().SetAnchoredPosition(layout.outlineImagePos);
    goalValueArea->SetAnchoredPosition(layout.textPos);
    goalValueArea->SetLocalScale({layout.textScale, layout.textScale, 0});
    goalText->SetAlignment(isSingleGoal ? Engine::TextAlignment::Left : Engine::TextAlignment::Center);
}

// Lists the fields that are set in XML files. There, the two pictures of each goal have names of their own. Here, they are in a
// list.
void GoalUI::Describe(Engine::Fields& fields) {
    static constexpr struct {
        GoalDefinitions type;
        const char *image, *outline;
    } sprites[] = {
        {GoalDefinitions::Gold, "goldGoalSprite", "goldOutlineGoalSprite"},
        {GoalDefinitions::Teddy, "teddyGoalSprite", "teddyOutlineGoalSprite"},
        {GoalDefinitions::Tiles, "tilesGoalSprite", "tilesOutlineGoalSprite"},
        {GoalDefinitions::Timed, "timedGoalSprite", "timedOutlineGoalSprite"},
        {GoalDefinitions::Trunk, "trunkGoalSprite", "trunkOutlineGoalSprite"},
    };
    for (const auto& [type, image, outline] : sprites) {
        Look& look = looks[static_cast<int>(type)];
        fields(image, look.image);
        fields(outline, look.outline);
    }
    LIST_FIELDS(fields, goalTemplate, timeLowEffectTrigger, distanceBetweenGoals2, distanceBetweenGoals3);
}

void GoalUI::OnCreate() { Assert::IsNotNull(goalTemplate, "goalTemplate"); }

void GoalUI::OnEnable() { ShowTimeIsLow(false); }

Handle<Goal> GoalUI::Find(GoalDefinitions type) const {
    const auto found = goals.find(type);
    return found == goals.end() ? nullptr : found->second;
}

Handle<Engine::Transform> GoalUI::GetTimeGoal() const {
    const auto clock = Find(GoalDefinitions::Timed);
    return clock ? clock->GetGoalEffectTarget() : nullptr;
}

Handle<Engine::Animator> GoalUI::GetTimeGoalAnimator() const {
    const auto clock = Find(GoalDefinitions::Timed);
    return clock ? clock->GetGoalAnimator() : nullptr;
}

// Adds a goal to the row, or removes it.
void GoalUI::SetActiveGoal(GoalDefinitions type, bool active) {
    if (type < GoalDefinitions::Tiles || type > GoalDefinitions::Trunk) {
        throw std::invalid_argument(fmt::format("invalid goal type {}", static_cast<int>(type)));
    }
    if (active == goals.contains(type)) return;
    isLayoutOutdated = true;
    if (!active) {
        goals[type]->GetObject().Destroy();
        goals.erase(type);
        return;
    }
    Goal& goal = SceneObject::Instantiate(goalTemplate, goalTemplate->GetTransform().GetParent());
    goal.GetGoalAnimator()->SetEnabled(type == GoalDefinitions::Timed);   // only the clock is animated
    const Look& look = looks[static_cast<int>(type)];
    goal.SetLook(look.image, look.outline);
    goal.GetObject().SetActive(true);
    goals[type] = goal;
}

void GoalUI::RemoveAllGoals() {
    while (!goals.empty()) SetActiveGoal(goals.begin()->first, /*active=*/false);
}

void GoalUI::UpdateGoalValue(GoalDefinitions type, int value) {
    Assert::IsTrue(type != GoalDefinitions::Timed, "type != GoalDefinitions.Timed");
    if (const auto goal = Find(type)) goal->SetGoalValue(value);
}

void GoalUI::UpdateGoalValue(GoalDefinitions type, const std::string& value) {
    Assert::IsTrue(type == GoalDefinitions::Timed, "type == GoalDefinitions.Timed");
    if (const auto goal = Find(GoalDefinitions::Timed)) goal->SetGoalValue(value);
}

// Places the goals side by side after one was added or removed. If they don't fit, makes the whole row smaller.
void GoalUI::OnUpdate() {
    if (!isLayoutOutdated) return;
    isLayoutOutdated = false;
    const int count = static_cast<int>(goals.size());
    const float distance = count < 3 ? distanceBetweenGoals2 : distanceBetweenGoals3;
    const float scaleThatFits = GetTransform().GetRect().size.x / (distance * std::max(count, 1));
    GetTransform().SetLocalScale(Engine::Vector3(std::min(scaleThatFits, 1.0f)));
    float x = -distance * (count - 1) / 2;
    for (const auto& [type, goal] : goals) {
        goal->UpdateInnerPosition(/*isSingleGoal=*/count == 1);   // a single goal has space for a larger number
        const Engine::Vector3 position = goal->GetTransform().GetLocalPosition();
        goal->GetTransform().SetLocalPosition({x, position.y, position.z});
        x += distance;
    }
}

// In some levels, the player has to win before a clock runs out. Called in each frame with the time that is left. Updates the
// clock, and lets it shake when there is little time left.
void GoalUI::UpdateTime(Extension::TimeSpan span) {
    const double secondsLeft = std::chrono::duration<double>(span).count();
    const bool hasWonTime = secondsLeft > lastUpdatedSecs;
    lastUpdatedSecs = secondsLeft;
    if (!hasWonTime) {   // otherwise, the next frame shows the new time, which is soon enough
        const auto seconds = static_cast<std::int64_t>(secondsLeft);
        UpdateGoalValue(GoalDefinitions::Timed, fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60));
    }
    const bool isLow = secondsLeft <= timeLowEffectTrigger;
    if (isLow == showsLowEffect) return;
    showsLowEffect = isLow;
    ShowTimeIsLow(isLow);
}

void GoalUI::ShowTimeIsLow(bool isLow) const {
    if (const auto animator = GetTimeGoalAnimator()) animator->SetBool("IsLow", isLow);
}

void GoalUI::ClearAssets() { looks = {}; }

}  // namespace Corvex::Zuzivaz
