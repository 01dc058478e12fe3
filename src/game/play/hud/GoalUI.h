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

// What is left to do of one kind: a picture and a count, or the clock.
class Goal : public Engine::Component {
public:
    void SetLook(Engine::SpriteRef image, Engine::SpriteRef outline);
    void SetGoalValue(int value);                  // a tick once nothing is left
    void SetGoalValue(const std::string& value);
    void UpdateInnerPosition(bool isSingleGoal);   // one that stands alone has room for a large number

    const Engine::Handle<Engine::Animator>& GetGoalAnimator() const { return goalAnimator; }        // of the clock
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

// The row of goals. It has those that the level has, and lays itself out in the frame after one came or went: many are
// drawn smaller, to fit its width.
class GoalUI : public Engine::Component {
public:
    void SetActiveGoal(GoalDefinitions type, bool active);
    void UpdateGoalValue(GoalDefinitions type, int value);
    void UpdateGoalValue(GoalDefinitions type, const std::string& value);   // of the clock alone
    void UpdateTime(Extension::TimeSpan span);                              // what is left, in each frame
    void ClearAssets();

    Engine::Handle<Engine::Transform> GetTimeGoal() const;                  // none in a level without a clock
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

    std::array<Look, 5> looks;                                   // by GoalDefinitions
    Engine::Handle<Goal> goalTemplate;
    float timeLowEffectTrigger = 0;                              // seconds
    float distanceBetweenGoals2 = 0, distanceBetweenGoals3 = 0;   // for up to two of them, and for more

    std::map<GoalDefinitions, Engine::Handle<Goal>> goals;
    bool updateUI = false;
    bool showsLowEffect = false;
    double lastUpdatedSecs = 0;
};

}  // namespace Corvex::Zuzivaz
