#include <gtest/gtest.h>

#include "engine/core/AuthoredXml.h"
#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

std::string story;

struct Rumour {
    std::string text;
    int truth = 0;
    void Describe(Fields& fields) { LIST_FIELDS(fields, text, truth); }
};

class Teller : public Component {
public:
    Handle<Teller> friendly;
    std::vector<Rumour> rumours;
    Event<> told;

    void Describe(Fields& fields) override {
        LIST_FIELDS(fields, friendly, rumours, told);
        fields.AddMethod("Say", &Teller::Say);
    }
    void Say(const std::string& text) { story += text; }
    void Note(const char* what) { story += std::string(what) + GetName() + " "; }

protected:
    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnUpdate() override { Note("update"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
};
REGISTER_COMPONENT(Teller)

class Sign : public Component {
public:
    Handle<Teller> title, text;
    void Describe(Fields& fields) override { LIST_FIELDS(fields, title, text); }

protected:
    void OnCreate() override { title->Say(""); }
};
REGISTER_COMPONENT(Sign)

class Heir : public Component {
protected:
    void OnDestroy() override { GetObject().AddComponent<Teller>(); }
};

std::string TakeStory() { return std::exchange(story, ""); }

class LifeCycle : public testing::Test {
protected:
    void SetUp() override {
        World::Reset();
        TakeStory();
    }

    std::shared_ptr<SceneObject> pair = Templates::Parse(R"(
        <object name="A"><Teller friendly="B"/>
            <object name="B" active="false"><Teller friendly=".."/></object>
        </object>)");
};

TEST_F(LifeCycle, CallbacksRunInOrderAndInactiveObjectsAreCreatedToo) {
    SceneObject& a = SceneObject::Instantiate(*pair);
    EXPECT_EQ(TakeStory(), "createA createB enableA ");
    World::Get().Step(0.1);
    EXPECT_EQ(TakeStory(), "startA updateA ");
    a.Find("B")->SetActive(true);
    EXPECT_EQ(TakeStory(), "enableB ");
    World::Get().Step(0.1);
    EXPECT_EQ(TakeStory(), "startB updateA updateB ");

    const Handle<Teller> b = a.Find("B")->GetComponent<Teller>();
    a.Destroy();
    EXPECT_TRUE(b);
    World::Get().Step(0.1);
    EXPECT_EQ(TakeStory(), "updateA updateB disableA disableB destroyA destroyB ");
    EXPECT_FALSE(b);
    EXPECT_THROW(b->Note(""), MissingReferenceError);
}

TEST_F(LifeCycle, CopiesReferToTheirOwnPartsAndKeepOutsideListeners) {
    Teller& outside = SceneObject::Create("Outside").AddComponent<Teller>();
    const Handle<Teller> original = pair->GetComponent<Teller>();
    original->told.Add(&outside, &Teller::OnFieldsChanged);
    original->told.Add(original.Get(), &Teller::OnFieldsChanged);

    SceneObject& copy = SceneObject::Instantiate(*pair);
    const Handle<Teller> a = copy.GetComponent<Teller>(), b = copy.Find("B")->GetComponent<Teller>();
    EXPECT_EQ(a->friendly, b);
    EXPECT_EQ(b->friendly, a);
    EXPECT_FALSE(a->told.IsEmpty());
    a->told.Remove(&outside, &Teller::OnFieldsChanged);
    EXPECT_TRUE(a->told.IsEmpty());

    TakeStory();
    EXPECT_TRUE(copy.SendMessage("Say", "hello"));
    EXPECT_EQ(TakeStory(), "hello");
}

TEST_F(LifeCycle, MissingReferencesInTemplatesAreLogged) {
    std::string warnings;
    Log::SetPrinting(false);
    const int listener = Log::AddListener([&](auto& message, auto&, LogType type) {
        if (type == LogType::Warning) warnings += message;
    });
    SceneObject::Instantiate(*Templates::Parse("<object><Teller/><Sign text='.'/></object>"));
    Log::RemoveListener(listener);
    EXPECT_EQ(warnings, "Sign has null references: title");
}

TEST_F(LifeCycle, ImmediateDestroyOverridesADelayedOne) {
    SceneObject& object = SceneObject::Create("Late");
    const Handle<SceneObject> handle = object;
    object.Destroy(1);
    World::Get().Step(0.3);
    EXPECT_TRUE(handle);
    object.Destroy();
    for (int i = 0; i < 5; ++i) World::Get().Step(0.3);
    EXPECT_FALSE(handle);
}

TEST_F(LifeCycle, ComponentsAddedByOnDestroyAreDestroyedToo) {
    SceneObject& object = SceneObject::Create("A");
    object.AddComponent<Heir>();
    object.DestroyImmediately();
    EXPECT_EQ(TakeStory(), "createA destroyA ");
}

TEST_F(LifeCycle, TemplateMistakesAreReportedWithTheirLine) {
    Log::SetPrinting(false);
    const auto before = AuthoredXml::GetMistakes().size();
    Templates::Parse(R"(<object>
        <Teller friendly="Nobody">
            <rumours>
                <rumour text="Rain" truth="1"/>
                <rumour txet="Snow"/>
                <rumour text="Hail" truth="half"/>
            </rumours>
        </Teller>
        <NoSuchType/></object>)", "broken.xml");
    std::string endless;
    for (int i = 0; i < 100'000; ++i) endless += "<object>";
    for (int i = 0; i < 100'000; ++i) endless += "</object>";
    Templates::Parse(endless, "endless.xml");
    EXPECT_EQ(std::vector(AuthoredXml::GetMistakes().begin() + before, AuthoredXml::GetMistakes().end()),
              (std::vector<std::string>{
                  "broken.xml:9: there is no component type NoSuchType",
                  "broken.xml:2: Teller.friendly can't be \"Nobody\"",
                  "broken.xml:5: rumour has no field txet",
                  "broken.xml:6: rumour.truth can't be \"half\"",
                  "endless.xml:1: nested too deeply",
              }));
}

class Runner : public Component {
public:
    Routine Run(std::string name) {
        story += name + "1 ";
        co_await NextFrame{};
        story += name + "2 ";
        co_await Seconds{0.25};
        story += name + "3 ";
        co_await Inner();
        story += name + "4 ";
    }
    Routine Inner() {
        co_await NextFrame{};
        throw std::runtime_error("inside");
    }
};

TEST_F(LifeCycle, RoutinesCanWaitAndStopWithTheirObject) {
    Log::SetPrinting(false);
    Runner& runner = SceneObject::Create("Runner").AddComponent<Runner>();
    const RunningRoutine running = runner.StartRoutine(runner.Run("r"));
    EXPECT_EQ(story, "r1 ");
    World::Get().Step(0.1);
    EXPECT_EQ(story, "r1 r2 ");
    World::Get().Step(0.1);
    World::Get().Step(0.1);
    EXPECT_EQ(story, "r1 r2 ");
    World::Get().Step(0.1);
    EXPECT_EQ(story, "r1 r2 r3 ");
    EXPECT_TRUE(running.IsRunning());
    World::Get().Step(0.1);   // Inner() throws, which also ends Run()
    EXPECT_EQ(story, "r1 r2 r3 ");
    EXPECT_FALSE(running.IsRunning());

    const RunningRoutine second = runner.StartRoutine(runner.Run("s"));
    runner.GetObject().SetActive(false);
    EXPECT_FALSE(second.IsRunning());
}

TEST(Transform, RectFollowsItsAnchorsAndReparentingKeepsThePosition) {
    World::Reset();
    SceneObject& parent = SceneObject::Create("Parent");
    SceneObject& child = SceneObject::Create("Child", &parent);
    Transform& outer = parent.GetTransform();
    Transform& inner = child.GetTransform();

    outer.SetSizeDelta({100, 200});
    inner.SetAnchors({0, 1}, {1, 1});
    inner.SetOffsets({10, -30}, {-10, -5});
    EXPECT_EQ(inner.GetSize(), Vector2(80, 25));
    EXPECT_EQ(inner.GetLocalPosition(), Vector3(0, 82.5f, 0));
    outer.SetSizeDelta({200, 200});
    EXPECT_EQ(inner.GetSize(), Vector2(180, 25));

    outer.SetPosition({5, 5, 0});
    outer.SetLocalScale({2, 2, 0});   // a scale of 0 on one axis must not break the inverse
    outer.SetEuler({0, 0, 90});
    const Vector3 before = inner.GetPosition();
    EXPECT_NEAR(glm::length(inner.InverseTransformPoint(before)), 0, 1e-4);
    inner.SetParent(nullptr);
    EXPECT_NEAR(glm::length(inner.GetPosition() - before), 0, 1e-3);
    EXPECT_NEAR(inner.GetEuler().z, 90, 1e-3);
    EXPECT_NEAR(inner.GetLocalScale().x, 2, 1e-3);
}

}  // namespace
}  // namespace Engine
