#include "engine/animation/Animator.h"

#include <gtest/gtest.h>

#include "engine/animation/Animation.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

class Listener : public Component {
public:
    std::string heard;

    void Describe(Fields& fields) override { fields.Method("Hear", &Listener::Hear); }
    void Hear(const std::string& text) { heard += text; }
};
REGISTER_COMPONENT(Listener)

TEST(Animator, StatesMoveFieldsCallMethodsAndFollowTriggersFlagsAndEnds) {
    World::Reset();
    const auto folder = std::filesystem::temp_directory_path() / ("animator-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "animations");
    std::ofstream(folder / "animations/Door.xml") << R"(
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
        </animation>)";
    Resources::SetFolders({folder});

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
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace Engine
