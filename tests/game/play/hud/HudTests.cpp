#include "engine/animation/Animator.h"
#include "game/board/DrawnLevel.h"
#include "game/board/model/ComboCounterModel.h"
#include "game/play/hud/ComboCounterView.h"
#include "game/play/hud/GoalUI.h"
#include "game/play/hud/ScoreBehaviour.h"
#include "game/play/hud/UIStageIndicator.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex::Zuzivaz {

using Engine::Animator;
using Engine::Image;
using Engine::SceneObject;
using Engine::Text;
using enum GoalDefinitions;

class HudTest : public ScreenTest {
protected:
    template <class T>
    Engine::Handle<T> Find(std::string_view path) const { return shown->Find(path)->GetComponent<T>(); }
    std::string GetText(std::string_view path) const { return Find<Text>(path)->GetText(); }

    SceneObject* shown = nullptr;
};

class GoalTest : public HudTest {
protected:
    GoalTest() {
        shown = &Show(
            "<object name='Goals' size='600 90'><GoalUI goalTemplate='Goal' timeLowEffectTrigger='10' distanceBetweenGoals2='200' "
            "distanceBetweenGoals3='150'/><object name='Goal' extends='Goal'/></object>");
        goals = shown->GetComponentInChildren<GoalUI>();
    }

    void SetGoals(std::initializer_list<GoalDefinitions> types) {
        for (const GoalDefinitions type : {Tiles, Teddy, Gold, Timed, Trunk}) {
            goals->SetActiveGoal(type, std::ranges::find(types, type) != types.end());
        }
        Frames(2);
    }
    std::vector<float> GetPlaces() const {
        std::vector<float> places;
        for (auto& child : goals->GetObject().GetChildren()) {
            if (child->IsActive()) places.push_back(child->GetTransform().GetLocalPosition().x);
        }
        return places;
    }
    SceneObject& GetGoal(int index) const {
        return *goals->GetObject().GetChildren()[index + 1];   // the first child is the template
    }
    std::string GetClock() const { return GetGoal(0).Find("Value/Text")->GetComponent<Text>()->GetText(); }

    Engine::Handle<GoalUI> goals;
};

TEST_F(GoalTest, GoalsAreCenteredInARow) {
    SetGoals({Tiles});
    EXPECT_EQ(GetPlaces(), std::vector<float>({0}));
    SetGoals({Tiles, Gold});
    EXPECT_EQ(GetPlaces(), std::vector<float>({-100, 100}));
    SetGoals({Tiles, Gold, Trunk});
    EXPECT_EQ(GetPlaces(), std::vector<float>({-150, 0, 150}));
    SetGoals({Trunk});
    EXPECT_EQ(GetPlaces(), std::vector<float>({0}));

    SetGoals({Tiles, Teddy, Gold, Timed, Trunk});
    EXPECT_FLOAT_EQ(goals->GetTransform().GetLocalScale().x, 0.8f) << "five goals are scaled down to fit";
}

TEST_F(GoalTest, TickReplacesTheNumberOfACompletedGoal) {
    SetGoals({Teddy});
    const auto isShown = [&](std::string_view part) { return GetGoal(0).Find(part)->IsActive(); };
    goals->UpdateGoalValue(Teddy, 12);
    EXPECT_EQ(GetGoal(0).Find("Value/Text")->GetComponent<Text>()->GetText(), "x12");
    EXPECT_TRUE(isShown("Value/Text") && !isShown("Outline/Completed"));
    goals->UpdateGoalValue(Teddy, 0);
    EXPECT_TRUE(!isShown("Value/Text") && isShown("Outline/Completed"));
}

TEST_F(GoalTest, ClockWarnsWhenTimeIsShort) {
    SetGoals({Timed});
    const auto isLow = [&] { return goals->GetTimeGoalAnimator()->GetBool("IsLow"); };
    using std::chrono::milliseconds;
    goals->UpdateTime(milliseconds(3'725'000));
    goals->UpdateTime(milliseconds(3'725'000));
    EXPECT_EQ(GetClock(), "02:05") << "hours are left out";
    goals->UpdateTime(milliseconds(10'000));
    EXPECT_EQ(GetClock(), "00:10");
    EXPECT_TRUE(isLow());
    goals->UpdateTime(milliseconds(25'000));
    EXPECT_EQ(GetClock(), "00:10") << "time that was gained shows in the next frame";
    EXPECT_FALSE(isLow());
    goals->UpdateTime(milliseconds(24'950));
    EXPECT_EQ(GetClock(), "00:24");
}

class ScoreTest : public HudTest {
protected:
    ScoreTest() {
        shown = Show("<object name='Score' extends='ScoreBar'/>").Find("Score").Get();
        score = shown->GetComponent<ScoreBehaviour>();
        score->starScores = {100, 200, 300};
        score->ResetStars(score->starScores, DrawLevel({{"aa", "aa"}}));
        Frames(2);
    }

    void SetScore(int points) {
        score->SetScore(points);
        Frames(4);
    }
    float GetFill() const { return Find<Image>("Meter/Frame/Fill")->GetFillAmount(); }
    int CountStars() const {
        const auto isShown = [&](const char* star) { return Find<Animator>(star)->GetState() == "ShowStar"; };
        return isShown("Meter/Star1") + isShown("Meter/Star2") + isShown("Meter/Star3");
    }

    Engine::Handle<ScoreBehaviour> score;
};

TEST_F(ScoreTest, ScoreFillsTheBarAndShowsStars) {
    const struct {
        int score;
        float fill;
        int stars;
    } cases[] = {{150, 0.4755f, 1}, {290, 0.9193f, 2}, {300, 1, 3}, {420, 1, 3}};
    for (const auto& each : cases) {
        SetScore(each.score);
        EXPECT_NEAR(GetFill(), each.fill, 0.001f) << each.score;
        EXPECT_EQ(CountStars(), each.stars) << each.score;
        EXPECT_EQ(GetText("Number"), std::to_string(each.score));
    }
}

TEST_F(ScoreTest, ReducedScoreRemovesItsStars) {
    SetScore(310);
    score->ReduceScore(60);
    Frames(4);
    EXPECT_EQ(CountStars(), 2);
    EXPECT_NEAR(GetFill(), 0.7925f, 0.001f);
    EXPECT_EQ(GetText("Number"), "250");
    SetScore(300);
    EXPECT_EQ(CountStars(), 3);
}

TEST_F(ScoreTest, ScoreBarContinuesFromItsCurrentFill) {
    score->SetScore(90);
    Frames();
    SetScore(250);   // changes the score during the first animation, and reaches two stars at once
    EXPECT_NEAR(GetFill(), 0.7925f, 0.001f);
    EXPECT_EQ(CountStars(), 2);
}

class ComboTest : public HudTest {
protected:
    ComboTest() {
        shown = Show("<object name='Combo' extends='ComboCounter'/>").Find("Combo").Get();
        combo = shown->GetComponent<ComboCounterView>();
        combo->ResetComboCounter(ComboCounterView::Boosts());
        ComboCounterView::comboAnimationEnded.Add(*combo, [this] { ++ends; });
    }

    float GetFill() const { return Find<Image>("Ring")->GetFillAmount(); }

    Engine::Handle<ComboCounterView> combo;
    int ends = 0;
};

TEST_F(ComboTest, ComboRisesAndDrainsUntilItIsOver) {
    combo->UpdateComboCounter({3, 2, 0.8f}, false, 1);
    Frames(3);
    EXPECT_NEAR(GetFill(), 0.8f, 0.05f);
    Frames(8);
    EXPECT_EQ(GetText("Button/Text"), "x3");
    EXPECT_EQ(ends, 0);
    Frames(36);
    EXPECT_EQ(GetFill(), 0);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(GetText("Button/Text"), "x1");
}

TEST_F(ComboTest, ComboDoesntDrainDuringEffectsOrPauses) {
    combo->UpdateComboCounter({2, 1, 1}, false, 1);
    combo->isFallDownPaused = true;
    Frames(60);
    EXPECT_EQ(GetFill(), 1);
    EXPECT_EQ(GetText("Button/Text"), "x2") << "the button is still updated";
    combo->isFallDownPaused = false;
    Frames(8);
    combo->isPaused = true;
    const float fill = GetFill();
    EXPECT_GT(fill, 0);
    Frames(60);
    EXPECT_EQ(GetFill(), fill);
}

TEST_F(ComboTest, NewLevelHidesThePictureOfTheLastCombo) {
    combo->UpdateComboCounter({3, 2, 1}, false, 1);
    const auto picture = Find<Image>("Button/Next");
    for (int i = 0; i < 20 && picture->GetAlpha() == 0; ++i) Frames(1);
    ASSERT_GT(picture->GetAlpha(), 0);
    combo->ResetComboCounter(ComboCounterView::Boosts());   // the level ends while the picture appears
    EXPECT_EQ(picture->GetAlpha(), 0);
}

TEST_F(ComboTest, LuckyStreakComboNeverFallsBelowFour) {
    combo->ResetComboCounter(ComboCounterView::Boosts{BoostTypes::LuckyStreakUniqueExtraCombo});
    EXPECT_EQ(GetText("Button/Text"), "x1") << "the combo must be x1 until its animation";
    bool isOver = false;
    combo->PlayLuckyStreakAnimation([&] { isOver = true; });
    Frames(55);
    EXPECT_FALSE(isOver);
    EXPECT_EQ(GetText("Button/Text"), "x4");
    Frames(10);
    EXPECT_TRUE(isOver);
    combo->UpdateComboCounter({5, 0, 1}, false, 1);
    Frames(20);
    EXPECT_EQ(GetText("Button/Text"), "x4");
}

TEST_F(HudTest, StageDotsRunFromRightToLeft) {
    shown = Show("<object name='Stages' extends='StageIndicator'/>").Find("Stages").Get();
    const auto stages = shown->GetComponent<UIStageIndicator>();
    const auto getDots = [&] {
        std::string dots;
        for (auto& dot : shown->GetChildren())
            dots += !dot->IsActive() ? ' ' : dot->Find("active")->IsActive() ? '*' : '.';
        return dots;
    };
    stages->SetStageCount(4);
    EXPECT_EQ(getDots(), "...* ");
    stages->SetCurrentStage(3);
    EXPECT_EQ(getDots(), "*... ");
    stages->SetStageCount(1);
    EXPECT_EQ(getDots(), "     ");
    stages->SetStageCount(0);
    EXPECT_EQ(getDots(), "     ");
}

}  // namespace Corvex::Zuzivaz
