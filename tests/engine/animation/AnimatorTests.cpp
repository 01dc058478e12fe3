#include "engine/animation/Animator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/AuthoredXml.h"
#include "engine/core/Clock.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

class Listener : public Component {
public:
    std::string heard;

    void Describe(Fields& fields) override { fields.AddMethod("Hear", &Listener::Hear); }
    void Hear(const std::string& text) { heard += text; }
};
REGISTER_COMPONENT(Listener)

class AnimatorTest : public testing::Test {
protected:
    void SetUp() override {
        World::Reset();
        Clock::Stop();
        std::filesystem::create_directories(folder / "animations");
        Resources::SetFolders({folder});
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    void Write(const std::string& animation, const std::string& text) {
        std::ofstream(folder / "animations" / (animation + ".xml")) << text;
    }

private:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("animator-" + std::to_string(getpid()));
};

TEST_F(AnimatorTest, StatesAnimateFieldsCallMethodsAndFollowTransitions) {
    Write("Door", R"(
        <animation>
          <clip name="Closed"><track target="Leaf" field="position.x" keys="0 0"/></clip>
          <clip name="Opening">
            <track target="Leaf" field="position.x" keys="0 0 linear; 1 10"/>
            <track target="Leaf" field="active" keys="0 true; 0.5 false"/>
            <event at="0" call="Hear" argument="creak "/>
            <event at="1" call="Hear" argument="bang "/>
          </clip>
          <clip name="Swinging" loops="true" length="0.5"><event at="0.25" call="Hear" argument="swing "/></clip>
          <change from="Closed" to="Opening" on="open"/>
          <change from="Opening" to="Swinging"/>
          <change from="*" to="Closed" on="!isWindy"/>
        </animation>)");

    SceneObject& door = SceneObject::Create("Door");
    Transform& leaf = SceneObject::Create("Leaf", &door).GetTransform();
    Listener& listener = door.AddComponent<Listener>();
    Animator& animator = door.AddComponent<Animator>();
    std::string exited;
    animator.stateExited.Add([&](std::string_view name) { exited += name; });
    animator.SetBool("isWindy", true);
    animator.SetAnimation("Door");
    EXPECT_EQ(animator.GetState(), "Closed");

    animator.SetTrigger("open");
    World::Get().Step(0.25);
    EXPECT_EQ(animator.GetState(), "Opening");
    World::Get().Step(0.25);
    EXPECT_FLOAT_EQ(leaf.GetAnchoredPosition().x, 2.5f);
    EXPECT_TRUE(leaf.GetObject().IsActive());
    World::Get().Step(0.25);
    EXPECT_FALSE(leaf.GetObject().IsActive());
    World::Get().Step(0.25);
    World::Get().Step(0.25);
    EXPECT_EQ(listener.heard, "creak bang ");
    EXPECT_EQ(animator.GetState(), "Swinging");
    for (int i = 0; i < 5; ++i) World::Get().Step(0.25);
    EXPECT_EQ(listener.heard, "creak bang swing swing swing ");
    animator.SetBool("isWindy", false);
    World::Get().Step(0.1);
    EXPECT_EQ(animator.GetState(), "Closed");
    EXPECT_EQ(exited, "ClosedOpeningSwinging");
}

TEST_F(AnimatorTest, FlagThatWasNeverSetDoesNotRestartItsState) {
    Write("Lamp", R"(
        <animation>
          <clip name="Fading" length="1"/>
          <change from="*" to="Fading" on="!isLit"/>
        </animation>)");
    Animator& lamp = SceneObject::Create("Lamp").AddComponent<Animator>();
    lamp.SetAnimation("Lamp");
    for (int i = 0; i < 2; ++i) lamp.Update(0.25f);
    EXPECT_FLOAT_EQ(lamp.GetNormalizedTime(), 0.5f);
}

TEST_F(AnimatorTest, ReactivatedAnimationContinuesOrRestarts) {
    for (const std::string restartsWhenShown : {"false", "true"}) {
        Write("Burst " + restartsWhenShown, "<animation restartsWhenShown='" + restartsWhenShown + R"('>
            <clip name="Grow"><track field="scale" keys="0 0 linear; 1 1"/></clip></animation>)");
        SceneObject& burst = SceneObject::Create("Burst");
        Animator& animator = burst.AddComponent<Animator>();
        animator.SetAnimation("Burst " + restartsWhenShown);
        animator.Update(2);
        burst.SetActive(false);
        burst.SetActive(true);
        EXPECT_FLOAT_EQ(burst.GetTransform().GetLocalScale().x, restartsWhenShown == "true" ? 0 : 1);
    }
}

TEST_F(AnimatorTest, LoopStillAdvancesAfterAWeek) {
    Write("Mill", R"(
        <animation>
          <clip name="Turning" loops="true"><track field="position.x" keys="0 0 linear; 1 60"/></clip>
        </animation>)");
    SceneObject& mill = SceneObject::Create("Mill");
    Animator& animator = mill.AddComponent<Animator>();
    animator.SetAnimation("Mill");
    animator.Update(7 * 86400);
    for (int i = 0; i < 30; ++i) animator.Update(1 / 60.0f);
    EXPECT_NEAR(mill.GetTransform().GetAnchoredPosition().x, 30, 0.1);
}

TEST_F(AnimatorTest, MistakesInAnAnimationAreLoggedOnceAndTheRestPlays) {
    Write("Gate", R"(<animation>
        <clip name="Open">
            <track field="scale" keys="0 1; soon 2; 1 3"/>
            <track target="Bolt" field="scale" keys="0 1"/>
            <event at="0" call="Shout"/>
        </clip>
        <state name="Shut" clip="Close"/>
        <change from="Open" to="Gone"/>
    </animation>)");
    Log::SetPrinting(false);
    SceneObject* gate = nullptr;
    for (int i = 0; i < 2; ++i) {
        gate = &SceneObject::Create("Gate");
        gate->AddComponent<Animator>().SetAnimation("Gate");
        gate->GetComponent<Animator>()->Play("Open");
    }
    for (int i = 0; i < 4; ++i) World::Get().Step(0.25);
    EXPECT_EQ(gate->GetTransform().GetLocalScale().x, 3);
    EXPECT_THAT(AuthoredXml::GetMistakes(), testing::ElementsAre("animations/Gate.xml:3: invalid key \"soon 2\"",
                                                                 "animations/Gate.xml:7: there is no clip Close",
                                                                 "animations/Gate.xml:8: there is no state Gone",
                                                                 "animations/Gate.xml:4: Gate has no scale at \"Bolt\"",
                                                                 "animations/Gate.xml:5: no component on Gate has a method Shout"));
}

}  // namespace
}  // namespace Engine
