#pragma once

#include <array>
#include <map>
#include <string>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex::Zuzivaz {

enum class GoalDefinitions { Tiles, Teddy, Gold, Timed, Trunk };

// One goal of the level: a picture with the number of tiles that are left, or a clock.
class Goal : public Engine::Component {
public:
    void SetLook(Engine::SpriteRef image, Engine::SpriteRef outline);
    void SetGoalValue(int value);   // shows a tick if `value` is 0
    void SetGoalValue(const std::string& value);
    void UpdateInnerPosition(bool isSingleGoal);   // a single goal has more space for its number

    const Engine::Handle<Engine::Animator>& GetGoalAnimator() const { return goalAnimator; }   // only used for the clock
    const Engine::Handle<Engine::Transform>& GetGoalEffectTarget() const { return goalEffectTarget; }

    void Describe(Engine::Fields& fields) override;

private:
    struct Layout {
        Engine::Vector2 outlineImagePos = {0, 0}, textPos = {0, 0};
        float textScale = 1;
    };

    Layout singleGoal, multipleGoals;
    Engine::Handle<Engine::Animator> goalAnimator;
    Engine::Handle<Engine::Image> goalOutlineImage, goalImage, goalCompletedImage;
    Engine::Handle<Engine::Text> goalText;
    Engine::Handle<Engine::Transform> goalEffectTarget, goalValueArea;
};

// The row of goals. It only contains the goals of the current level. When a goal is added or removed, the layout is updated
// in the next frame. If the goals don't fit, the whole row gets smaller.
class GoalUI : public Engine::Component {
public:
    void SetActiveGoal(GoalDefinitions type, bool active);
    void RemoveAllGoals();
    void UpdateGoalValue(GoalDefinitions type, int value);
    void UpdateGoalValue(GoalDefinitions type, const std::string& value);   // only for the clock
    void UpdateTime(Extension::TimeSpan span);                              // call this in each frame, with the time that is left
    void ClearAssets();

    Engine::Handle<Engine::Transform> GetTimeGoal() const;   // null in levels without a clock
    Engine::Handle<Engine::Animator> GetTimeGoalAnimator() const;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct Look {
        Engine::SpriteRef image, outline;
    };

    Engine::Handle<Goal> Find(GoalDefinitions type) const;
    void ShowTimeIsLow(bool isLow) const;

    std::array<Look, 5> looks;   // indexed by GoalDefinitions
    Engine::Handle<Goal> goalTemplate;
    float timeLowEffectTrigger = 0;   // in seconds; the clock starts to warn the player when this much time is left
    float distanceBetweenGoals2 = 0, distanceBetweenGoals3 = 0;   // distance for up to two goals, and for more

    std::map<GoalDefinitions, Engine::Handle<Goal>> goals;
    bool isLayoutOutdated = false;
    bool showsLowEffect = false;
    double lastUpdatedSecs = 0;
};

}  // namespace Corvex::Zuzivaz
