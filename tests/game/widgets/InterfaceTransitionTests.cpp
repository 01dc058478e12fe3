#include "game/widgets/motion/InterfaceTransition.h"

#include "game/tutorials/FTUEManager.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex::Zuzivaz {
namespace {

class Transitions : public ScreenTest {
protected:
    InterfaceTransition& Make(const std::string& settings) {
        group = Show("<object name='Group'><InterfaceTransition duration='0.5' " + settings + R"(><transitionsList>
            <part transform="Part" moveVector="100 0" manualOverrideMoveVector="30 0"/></transitionsList>
            </InterfaceTransition><object name="Part" position="5 0"/></object>
            <object name="Button" size="100 100" sprite="ui/close">
                <Button/><InterfaceTransitionButton button="." transitionController="../Group" iconImage="."
                                                    showIcon="ui/badge" hideIcon="ui/close"/>
            </object>)").Find("Group");
        part = &group->Find("Part")->GetTransform();
        return *group->GetComponent<InterfaceTransition>();
    }
    float GetPlace() const { return part->GetAnchoredPosition().x; }

    Engine::Handle<Engine::SceneObject> group;
    Engine::Handle<Engine::Transform> part;
};

TEST_F(Transitions, PartsSlideOutAndIn) {
    InterfaceTransition& transition = Make("");
    std::string heard;
    transition.onTransitionChanged.Add([&](bool isIn) { heard += isIn ? "in " : "out "; });
    Frames(2);
    EXPECT_TRUE(transition.IsReady());
    transition.ShowAll();
    transition.HideAll();
    Frames(5);
    EXPECT_GT(GetPlace(), -95);
    EXPECT_LT(GetPlace(), 5);
    transition.ShowAll();   // the previous transition jumps to its end
    EXPECT_FLOAT_EQ(GetPlace(), -95);
    Frames(12);
    EXPECT_FLOAT_EQ(GetPlace(), 5);

    transition.HideAll(true, true);
    EXPECT_FLOAT_EQ(GetPlace(), -25);
    transition.HideAll();
    Frames(12);
    EXPECT_FLOAT_EQ(GetPlace(), -95);
    EXPECT_FALSE(transition.IsHiddenByPlayer());
    EXPECT_EQ(heard, "out in out ");

    transition.UpdateTransition(part, {50, 0});   // the part stays outside of the screen
    Frames(12);
    EXPECT_FLOAT_EQ(GetPlace(), -95);
    transition.ShowAll();
    Frames(12);
    EXPECT_FLOAT_EQ(GetPlace(), 50);
}

TEST_F(Transitions, PositionSetBeforeTheFirstLayoutIsKept) {
    InterfaceTransition& transition = Make("isTransitedIn='false'");
    transition.UpdateTransition(part, {50, 0});   // for example, to make room for an ad from the start
    transition.ShowAll();
    Frames(3);
    EXPECT_FLOAT_EQ(GetPlace(), 50);
}

TEST_F(Transitions, ObjectIsInactiveWhileItIsOut) {
    InterfaceTransition& transition = Make("handleActivation='true' isTransitedIn='false'");
    EXPECT_FALSE(group->IsActive());
    Frames(2);
    transition.ShowAll();
    Frames(13);
    EXPECT_FLOAT_EQ(GetPlace(), 105);
    transition.HideAll();
    Frames(5);
    EXPECT_TRUE(group->IsActive());
    Frames(10);
    EXPECT_FALSE(group->IsActive());
}

TEST_F(Transitions, PartsReturnEvenIfMovedOutBeforeTheFirstFrame) {
    InterfaceTransition& transition = Make("");
    EXPECT_FALSE(transition.IsReady());
    transition.HideAll(true);
    Frames(3);
    EXPECT_FLOAT_EQ(GetPlace(), -95);
    transition.ShowAll();
    Frames(12);
    EXPECT_FLOAT_EQ(GetPlace(), 5);
}

TEST_F(Transitions, ManualTransitionIsUndoneWhenATutorialStarts) {
    InterfaceTransition& transition = Make("");
    Frames(3);
    Tap();
    EXPECT_TRUE(transition.IsHiddenByPlayer());
    FTUEManager::GetInstance()->onFTUEStart();
    EXPECT_TRUE(transition.IsShown());
}

}  // namespace
}  // namespace Corvex::Zuzivaz
