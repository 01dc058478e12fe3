#include <fmt/format.h>
#include <gtest/gtest.h>

#include "engine/core/AuthoredXml.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

namespace Engine {
namespace {

// The screen has the size of the reference canvas, so that canvas units are equal to pixels.
class Interface : public testing::Test {
protected:
    void SetUp() override {
        World::Reset();
        Step(30);   // otherwise, the first tap would belong to a double tap that began in the last test
        Screen::SetSize(Canvas::referenceSize);
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetTag("MainCamera");
        camera.AddComponent<Camera>();
        canvas = &SceneObject::Create("Canvas");
        canvas->AddComponent<Canvas>();
    }

    SceneObject& Show(const std::string& objects) {
        original = Templates::Parse("<object name='Shown' anchor='all'>" + objects + "</object>");
        EXPECT_TRUE(AuthoredXml::GetMistakes().empty()) << AuthoredXml::GetMistakes().front();
        SceneObject& shown = SceneObject::Instantiate(*original, &canvas->GetTransform());
        Step(2);
        return shown;
    }

    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) World::Get().Step(1 / 60.0);
    }
    void Tap(Vector2 place) {
        Input::Tap(place);
        Step(6);
    }
    void Drag(Vector2 from, Vector2 to, int frames = 10) {
        Input::Press(from);
        for (int i = 0; i <= frames; ++i) {
            Input::Move(from + (to - from) * (static_cast<float>(i) / frames));
            Step();
        }
    }

    static constexpr Vector2 center = {375, 667};
    SceneObject* canvas = nullptr;
    std::shared_ptr<SceneObject> original;
};

TEST_F(Interface, TouchReachesTheTopmostObject) {
    SceneObject& shown = Show(R"(
        <object name="Low" size="300 300"><Image/><Button/></object>
        <object name="High" size="100 100"><Image/><Button/>
            <object name="Icon" position="0 100" size="50 50"><Image/></object>
        </object>
        <object name="Veil" size="700 700"><CanvasGroup blocksRaycasts="false"/><Image/></object>)");
    const auto at = [](Vector2 offset) {
        const auto met = Input::Raycast(center + offset);
        return met ? met->GetName() : "";
    };
    EXPECT_EQ(at({0, 0}), "High");
    EXPECT_EQ(at({0, 100}), "Icon");
    EXPECT_EQ(at({100, 0}), "Low");
    EXPECT_EQ(at({200, 0}), "");

    int low = 0, high = 0;
    shown.Find("Low")->GetComponent<Button>()->clicked.Add([&] { ++low; });
    shown.Find("High")->GetComponent<Button>()->clicked.Add([&] { ++high; });
    Tap(center);
    Tap(center + Vector2(0, 100));   // the icon passes the tap on to its parent, a button
    Tap(center + Vector2(100, 0));
    EXPECT_EQ(high, 2);
    EXPECT_EQ(low, 1);

    shown.Find("High")->GetComponent<Button>()->SetInteractable(false);
    Tap(center);
    EXPECT_EQ(high, 2);
    EXPECT_EQ(low, 1);
}

TEST_F(Interface, ObjectWithZeroScaleReceivesNoTouch) {
    SceneObject& shown = Show("<object name='Button' size='100 100'><TapArea/></object>");
    EXPECT_EQ(Input::Raycast(center), shown.Find("Button"));
    shown.Find("Button")->GetTransform().SetLocalScale({0, 0, 0});
    EXPECT_FALSE(Input::Raycast(center));
}

TEST_F(Interface, DoubleTapPressesNothingThatHasJustAppeared) {
    SceneObject& shown = Show(R"(
        <object name="Below" size="300 300"><Image/><Button/></object>
        <object name="Popup" size="300 300"><Image/><Button/></object>)");
    SceneObject& popup = *shown.Find("Popup");
    std::string story;
    shown.Find("Below")->GetComponent<Button>()->clicked.Add([&] { story += "below "; });
    popup.GetComponent<Button>()->clicked.Add([&] {
        story += "popup ";
        if (story == "popup popup ") popup.SetActive(false);
    });
    for (int tap = 0; tap < 4; ++tap) {
        Tap(center);
        Step(12);
    }
    EXPECT_EQ(story, "popup popup below ");
}

TEST_F(Interface, ClickMustEndOnTheButtonWhereItBegan) {
    SceneObject& shown = Show("<object name='Button' size='100 100'><Image/><Button/></object>");
    int clicks = 0;
    shown.Find("Button")->GetComponent<Button>()->clicked.Add([&] { ++clicks; });
    Drag(center, center + Vector2(200, 0));
    Input::Release(center + Vector2(200, 0));
    Step(2);
    EXPECT_EQ(clicks, 0);
    Drag(center, center + Vector2(30, 0));   // moves a little, but stays on the button
    Input::Release(center + Vector2(30, 0));
    Step(2);
    EXPECT_EQ(clicks, 1);
}

TEST_F(Interface, WithoutMultiTouchTheFirstFingerOnAButtonCounts) {
    SceneObject& shown = Show(R"(
        <object name="Left" position="-100 0" size="100 100"><Image/><Button/></object>
        <object name="Right" position="100 0" size="100 100"><Image/><Button/></object>)");
    std::string clicked;
    for (const char* name : {"Left", "Right"}) {
        shown.Find(name)->GetComponent<Button>()->clicked.Add([&clicked, name] { clicked += name; });
    }
    const auto tapWithTwoFingers = [&](Vector2 first, Vector2 second) {
        clicked.clear();
        Step(30);
        Input::Press(center + first);
        Input::Press(center + second, 1);
        Step(3);
        Input::Release(center + first);
        Input::Release(center + second, 1);
        Step(3);
        return clicked;
    };
    Input::isMultiTouch = false;
    EXPECT_EQ(tapWithTwoFingers({-100, 0}, {100, 0}), "Left");
    EXPECT_EQ(tapWithTwoFingers({0, 0}, {100, 0}), "Right");
    Input::isMultiTouch = true;
}

TEST_F(Interface, TouchThatBeganOnALockedButtonDoesNotClickIt) {
    SceneObject& shown = Show("<object name='Button' size='100 100'><Image/><Button isInteractable='false'/></object>");
    const auto button = shown.Find("Button")->GetComponent<Button>();
    int clicks = 0;
    button->clicked.Add([&] { ++clicks; });
    Input::Press(center);
    Step();
    button->SetInteractable(true);
    Input::Release(center);
    Step(2);
    EXPECT_EQ(clicks, 0);
    Tap(center);
    EXPECT_EQ(clicks, 1);
}

TEST_F(Interface, ExactlyOneToggleOfAGroupIsOn) {
    SceneObject& shown = Show(R"(
        <ToggleGroup/>
        <object name="A" position="-100 0" size="100 100"><Image/><Toggle group=".." isOn="true"/></object>
        <object name="B" position="100 0" size="100 100"><Image/><Toggle group=".."/></object>)");
    std::string story;
    const auto a = shown.Find("A")->GetComponent<Toggle>(), b = shown.Find("B")->GetComponent<Toggle>();
    a->changed.Add([&](bool on) { story += on ? "A" : "a"; });
    b->changed.Add([&](bool on) { story += on ? "B" : "b"; });
    Tap(center + Vector2(-100, 0));   // the toggle is already on, and stays on
    Tap(center + Vector2(100, 0));
    EXPECT_EQ(story, "aB");
    a->SetOnWithoutNotify(true);
    EXPECT_EQ(story, "aB");
    EXPECT_FALSE(b->IsOn());
}

constexpr const char* list = R"(
    <object name="List" size="300 400"><Image/><Mask/><ScrollView content="Content"/>
        <object name="Content" anchor="wide-top" pivot="0.5 1">
            <VerticalLayout fitsHeight="true" spacing="20" padding="0 10 0 10" controlsWidth="true" expandsWidth="true"/>
            <object name="Row1" size="0 280"><Image/><Button/></object>
            <object name="Row2" size="0 280"><Image/><Button/></object>
            <object name="Row3" size="0 280"><Image/><Button/></object>
        </object>
    </object>)";

TEST_F(Interface, ListLaysOutItsRowsAndScrollingDoesNotClickThem) {
    SceneObject& shown = Show(list);
    Transform& content = shown.Find("List/Content")->GetTransform();
    const auto view = shown.Find("List")->GetComponent<ScrollView>();
    EXPECT_EQ(content.GetSize(), Vector2(300, 900));
    EXPECT_EQ(content.GetChild(1).GetSize(), Vector2(300, 280));
    EXPECT_EQ(content.GetChild(1).GetAnchoredPosition().y, -450);
    EXPECT_NEAR(view->GetNormalizedPosition().y, 1, 1e-4);

    int clicks = 0;
    for (auto& button : shown.GetComponentsInChildren<Button>()) button->clicked.Add([&] { ++clicks; });
    Drag(center, center + Vector2(0, 150), 5);
    EXPECT_NEAR(content.GetAnchoredPosition().y, 150, 32);   // the list only moves once the touch counts as a drag
    Input::Release(center + Vector2(0, 150));
    Step();
    const float released = content.GetAnchoredPosition().y;
    Step(10);
    EXPECT_GT(content.GetAnchoredPosition().y, released + 20);   // the list keeps gliding
    EXPECT_EQ(clicks, 0);

    Drag(center, center - Vector2(0, 600), 5);
    EXPECT_LT(content.GetAnchoredPosition().y, -50);             // the list was dragged beyond its end
    Input::Release(center - Vector2(0, 600));
    Step(90);
    EXPECT_NEAR(content.GetAnchoredPosition().y, 0, 0.5f);       // the list springs back
    view->SetNormalizedPosition({0, 0});
    EXPECT_NEAR(content.GetAnchoredPosition().y, 500, 0.01f);

    content.GetChild(2).GetObject().SetActive(false);
    Step();
    EXPECT_EQ(content.GetSize().y, 600);
    EXPECT_FALSE(Input::Raycast(center + Vector2(0, 250)));      // the mask hides this row
}

TEST_F(Interface, FingerMaySlipWhileItSlowlyTapsAButtonInAList) {
    SceneObject& shown = Show(list);
    Transform& content = shown.Find("List/Content")->GetTransform();
    int clicks = 0;
    for (auto& button : shown.GetComponentsInChildren<Button>()) button->clicked.Add([&] { ++clicks; });
    struct Case { float distance; int frames; bool isTap; };
    for (const auto& [distance, frames, isTap] : {Case{25, 40, true}, {25, 5, false}, {60, 40, false}}) {
        SCOPED_TRACE(fmt::format("{} units in {} frames", distance, frames));
        clicks = 0;
        const float before = content.GetAnchoredPosition().y;
        const Vector2 end = center + Vector2(0, distance);
        Drag(center, end, frames);
        EXPECT_EQ(content.GetAnchoredPosition().y == before, isTap);
        Input::Release(end);
        Step(60);
        EXPECT_EQ(clicks, isTap ? 1 : 0);
    }
}

TEST_F(Interface, TouchThatStopsAListOnlyPressesWhatDoesNotMove) {
    SceneObject& shown = Show(R"(
        <object name="List" size="300 400"><Image/><ScrollView content="Content"/>
            <object name="Content" anchor="wide-top" pivot="0.5 1" size="0 3000"><Image/><Button/></object>
            <object name="Pinned" anchor="bottom" pivot="0.5 0" size="300 60"><Image/><Button/></object>
        </object>)");
    std::string story;
    shown.Find("List/Content")->GetComponent<Button>()->clicked.Add([&] { story += "content "; });
    shown.Find("List/Pinned")->GetComponent<Button>()->clicked.Add([&] { story += "pinned "; });
    for (const Vector2 place : {center, center - Vector2(0, 170)}) {
        Drag(center, center + Vector2(0, 150), 5);
        Input::Release(center + Vector2(0, 150));
        Step(10);
        Tap(place);   // while the list glides
    }
    EXPECT_EQ(story, "pinned ");
    Tap(center);
    EXPECT_EQ(story, "pinned content ");
}

// This happens with wet fingers, gloves and cracked screens.
TEST_F(Interface, RestOfAnInterruptedDragPressesNothing) {
    SceneObject& shown = Show(R"(
        <object name="List" size="300 400"><Image/><ScrollView content="Content"/>
            <object name="Content" anchor="wide-top" pivot="0.5 1" size="0 3000"><Image/><Button/></object>
        </object>)");
    int clicks = 0;
    shown.Find("List/Content")->GetComponent<Button>()->clicked.Add([&] { ++clicks; });
    for (const int pause : {3, 30}) {
        Drag(center, center + Vector2(0, 60), 30);   // so slowly that the list hardly glides
        Input::Release(center + Vector2(0, 60));
        Step(pause);
        Tap(center + Vector2(0, 60));
        EXPECT_EQ(clicks, pause == 30);
    }
}

// Players often tap twice to stop a list. The second tap mustn't buy what has stopped under their finger.
TEST_F(Interface, TapRightAfterStoppingAListIsNotAimed) {
    SceneObject& shown = Show(R"(
        <object name="List" size="300 400"><Image/><ScrollView content="Content"/>
            <object name="Content" anchor="wide-top" pivot="0.5 1" size="0 3000"><Image/><Button/></object>
        </object>)");
    std::vector<bool> areAimed;
    shown.Find("List/Content")->GetComponent<Button>()->clicked.Add([&] { areAimed.push_back(Input::IsTapAimed()); });
    Drag(center, center + Vector2(0, 150), 5);
    Input::Release(center + Vector2(0, 150));
    Step(10);
    Tap(center);   // stops the list
    Tap(center);
    Step(12);
    Tap(center);   // 0.4 s after the list has stopped
    EXPECT_EQ(areAimed, (std::vector{false, true}));
}

TEST_F(Interface, DragGoesOnFromWhereTheGameMovesTheList) {
    SceneObject& shown = Show(R"(
        <object name="List" size="300 400"><Image/><ScrollView content="Content"/>
            <object name="Content" anchor="wide-top" pivot="0.5 1" size="0 3000"/>
        </object>)");
    const auto view = shown.Find("List")->GetComponent<ScrollView>();
    Drag(center, center + Vector2(0, 100));
    view->content->SetAnchoredPosition({0, 1000});
    Step();
    Input::Move(center + Vector2(0, 110));
    Step();
    EXPECT_NEAR(view->content->GetAnchoredPosition().y, 1010, 0.1f);
    EXPECT_LT(view->velocity.y, 600);   // the speed of the finger

    view->isVertical = false;           // during an animation, for example
    Input::Move(center + Vector2(0, 200));
    Step();
    view->isVertical = true;
    Input::Move(center + Vector2(0, 210));
    Step();
    EXPECT_NEAR(view->content->GetAnchoredPosition().y, 1020, 0.1f);
    Input::Release(center + Vector2(0, 210));
    Step();
}

TEST_F(Interface, MouseWheelScrollsTheList) {
    SceneObject& shown = Show(R"(
        <object name="List" size="300 300"><Image/><ScrollView content="Content"/>
            <object name="Content" anchor="top-left" pivot="0 1" size="900 900"/>
        </object>)");
    const auto view = shown.Find("List")->GetComponent<ScrollView>();
    Transform& content = shown.Find("List/Content")->GetTransform();
    const struct { bool isHorizontal; Vector2 notches, moved; } cases[] = {
        {false, {0, -1}, {0, 90}}, {false, {0, 1}, {0, 0}},   // turns the mouse wheel towards the player, and back
        {true, {0, -1}, {-90, 0}}, {true, {0, 1}, {0, 0}},
        {true, {1, 0}, {-90, 0}},  {true, {-1, 0}, {0, 0}},   // turns a horizontal wheel
    };
    for (const auto& [isHorizontal, notches, moved] : cases) {
        view->isHorizontal = isHorizontal;
        view->isVertical = !isHorizontal;
        Input::Scroll(center, notches);
        Step();
        EXPECT_EQ(content.GetAnchoredPosition(), moved) << isHorizontal << notches.x << notches.y;
    }
}

TEST_F(Interface, ScrollbarShowsAndControlsTheVisiblePart) {
    SceneObject& shown = Show(R"(
        <object name="List" size="300 300"><Image/>
            <ScrollView content="Content" verticalScrollbar="../Bar" verticalScrollbarVisibility="AutoHideAndExpandViewport"/>
            <object name="Content" anchor="wide-top" pivot="0.5 1" size="0 1200"/>
        </object>
        <object name="Bar" position="160 0" size="20 300"><Image/><Scrollbar handle="Handle"/>
            <object name="Handle" anchor="all"/>
        </object>)");
    const Transform& handle = shown.Find("Bar/Handle")->GetTransform();
    const Transform& list = shown.Find("List")->GetTransform();
    Transform& content = shown.Find("List/Content")->GetTransform();
    EXPECT_EQ(handle.GetSize(), Vector2(20, 75));
    EXPECT_EQ(handle.GetAnchorMax().y, 1);

    const Vector2 bar = center + Vector2(160, 0);
    Drag(bar + Vector2(0, 140), bar + Vector2(0, 30));   // drags the handle by its upper end
    Input::Release(bar + Vector2(0, 30));
    Step(2);
    EXPECT_NEAR(content.GetAnchoredPosition().y, 110 * 900 / 225.0f, 1);
    Tap(bar - Vector2(0, 149));                          // touches the bar below the handle
    EXPECT_NEAR(content.GetAnchoredPosition().y, 900, 1);
    EXPECT_NEAR(handle.GetAnchorMin().y, 0, 0.01f);

    content.SetHeight(200);
    Step(2);
    EXPECT_FALSE(shown.Find("Bar")->IsActive());
    EXPECT_EQ(list.GetSize(), Vector2(320, 300));
    content.SetHeight(400);
    Step(2);
    EXPECT_TRUE(shown.Find("Bar")->IsActive());
    EXPECT_EQ(list.GetSize(), Vector2(300, 300));
}

TEST_F(Interface, UnrestrictedScrollViewStaysBeyondItsEnd) {
    SceneObject& shown = Show(list);
    const auto view = shown.Find("List")->GetComponent<ScrollView>();
    view->movementType = MovementType::Unrestricted;
    view->scrollSensitivity = 2;
    Input::Scroll(center, {0, 3});
    Step(90);
    EXPECT_EQ(view->content->GetAnchoredPosition().y, -540);
}

TEST_F(Interface, LayoutsPlaceAndResizeTheirChildren) {
    struct Case {
        const char* layout;
        std::vector<float> sizes, places;   // widths and left edges of the children
    };
    const Case cases[] = {
        {"<HorizontalLayout spacing='10'/>", {50, 100}, {0, 60}},
        {"<HorizontalLayout spacing='-20' alignment='MiddleCenter'/>", {50, 100}, {85, 115}},
        {"<HorizontalLayout expandsWidth='true' alignment='UpperCenter'/>", {50, 100}, {37.5f, 162.5f}},
        {"<HorizontalLayout expandsWidth='true' controlsWidth='true'/>", {125, 175}, {0, 125}},
        {"<GridLayout cellSize='140 60' spacing='20 0'/>", {140, 140}, {0, 160}},
        {"<GridLayout cellSize='160 60' alignment='UpperRight'/>", {160, 160}, {140, 140}},
    };
    for (auto& [layout, sizes, places] : cases) {
        SceneObject& shown = Show(std::string("<object name='Row' size='300 200'>") + layout +
                                  "<object size='50 50'/><object size='100 50'/></object>");
        const Transform& row = shown.Find("Row")->GetTransform();
        for (int i = 0; i < 2; ++i) {
            const Transform& child = row.GetChild(i);
            EXPECT_FLOAT_EQ(child.GetSize().x, sizes[i]) << layout << i;
            EXPECT_FLOAT_EQ(child.GetLocalPosition().x + child.GetRect().min.x + 150, places[i]) << layout << i;
        }
        shown.DestroyImmediately();
    }
}

TEST_F(Interface, ShrunkChildrenOfACentredLayoutFillItExactly) {
    SceneObject& shown = Show(R"(
        <object name="Row" size="300 200">
            <HorizontalLayout alignment="MiddleCenter" controlsWidth="true"/>
            <object><LayoutElement preferredSize="200 50"/></object>
            <object><LayoutElement preferredSize="400 50"/></object>
        </object>)");
    const Transform& first = shown.Find("Row")->GetTransform().GetChild(0);
    EXPECT_FLOAT_EQ(first.GetSize().x, 100);
    EXPECT_FLOAT_EQ(first.GetLocalPosition().x + first.GetRect().min.x, -150);
}

TEST_F(Interface, RowsGrowWithTheirTexts) {
    SceneObject& shown = Show(R"(
        <object name="List" size="300 500">
            <VerticalLayout controlsWidth="true" expandsWidth="true" controlsHeight="true"/>
            <object name="Message" text="Hello"/>
            <object name="Next" text="And so on"/>
        </object>)");
    Transform& message = shown.Find("List/Message")->GetTransform();
    const float line = message.GetSize().y;
    EXPECT_GT(line, 30);
    message.GetComponent<Text>()->SetText("Hello to all who came so far and read on");
    Step();
    EXPECT_NEAR(message.GetSize().y, 3 * line, 1);
    EXPECT_NEAR(shown.Find("List/Next")->GetTransform().GetAnchoredPosition().y, -3.5f * line, 1);
}

TEST_F(Interface, DropdownOpensSelectsAndCloses) {
    Show("<object name='Choice' extends='Dropdown' options='Bomb, Hint, Dart'/>");
    const auto choice = World::Get().FindComponent<Dropdown>();
    std::vector<int> chosen;
    choice->changed.Add([&](int value) { chosen.push_back(value); });
    const Vector2 second = center + Vector2(0, -38 - 14 - 96);
    Tap(second);
    EXPECT_FALSE(choice->list->IsActive());
    Tap(center);
    EXPECT_TRUE(choice->list->IsActive());
    Tap(second);
    EXPECT_FALSE(choice->list->IsActive());
    Tap(center);
    Tap(center + Vector2(0, 200));
    EXPECT_FALSE(choice->list->IsActive());
    EXPECT_EQ(chosen, std::vector{1});
    EXPECT_EQ(choice->label->GetText(), "Hint");
}

TEST_F(Interface, TextFieldReceivesTypedTextOnlyWhileSelected) {
    SceneObject& shown = Show(R"(
        <object name="Field" size="300 60"><Image/><InputField label="Label" characterLimit="5"/>
            <object name="Label" anchor="all"><Text/></object>
        </object>)");
    const auto field = shown.Find("Field")->GetComponent<InputField>();
    std::string submitted;
    field->submitted.Add([&](const std::string& text) {
        submitted = text;
        field->SetText("");
    });
    Input::Type("lost");
    Step();
    EXPECT_EQ(field->GetText(), "");
    Tap(center);
    Input::Type("né\bè<b>uf");
    Step();
    EXPECT_EQ(field->GetText(), "nè<b>");
    EXPECT_TRUE(field->label->GetText().starts_with("nè&lt;b>"));
    Input::Type("\nok");
    Step();
    EXPECT_EQ(submitted, "nè<b>");
    EXPECT_EQ(field->GetText(), "ok");

    int backs = 0;
    Input::backPressed.Add([&] { ++backs; });
    Input::PressBack();
    Step();
    EXPECT_FALSE(field->IsSelected());
    EXPECT_EQ(backs, 0);
    Input::PressBack();
    Step();
    EXPECT_EQ(backs, 1);
}

TEST_F(Interface, TextFieldThatWasHiddenWhileSelectedShowsItsPlaceholder) {
    const auto field = Show(R"(
        <object name="Field" size="300 60"><Image/><InputField label="Label" placeholder="Hint"/>
            <object name="Label" anchor="all"><Text/></object>
            <object name="Hint" anchor="all"><Text text="Name"/></object>
        </object>)").Find("Field")->GetComponent<InputField>();
    Tap(center);
    EXPECT_FALSE(field->placeholder->IsEnabled());
    for (const bool isShown : {false, true}) field->GetObject().SetActive(isShown);
    EXPECT_TRUE(field->placeholder->IsEnabled());
    EXPECT_EQ(field->label->GetText(), "");
}

TEST_F(Interface, TapSetsTheCaret) {
    const std::string whole = "Zoë & 12345 <3";
    const auto field = Show(R"(
        <object name="Field" size="600 60"><Image/><InputField label="Label"/>
            <object name="Label" anchor="all"><Text alignment="Left"/></object>
        </object>)").Find("Field")->GetComponent<InputField>();
    for (const std::string before : {"Zoë", "", "Zoë & 123", "Z", "Zoë & 12345 <3"}) {
        field->Deselect();
        field->SetText(before);
        const float width = field->label->GetPreferredSize().x;
        for (const std::string& beforeCaret : {whole, before}) {   // the first tap places the caret at the end
            field->SetText(whole);
            Tap(center + Vector2(std::max(width, 1.0f) - 300, 0));
            Input::Type("!");
            Step();
            EXPECT_EQ(field->GetText(), beforeCaret + "!" + whole.substr(beforeCaret.size()));
        }
    }
}

TEST_F(Interface, TextIsEditedAtTheCaret) {
    using Key = TypedKey;
    const auto field = Show(R"(
        <object name="Field" size="300 60"><Image/><InputField label="Label" characterLimit="9"/>
            <object name="Label" anchor="all"><Text/></object>
        </object>)").Find("Field")->GetComponent<InputField>();
    field->changed.Add([&](const std::string& text) {   // this callback removes exclamation marks
        if (const auto found = text.find('!'); found != std::string::npos) field->SetText(std::string(text).erase(found, 1));
    });
    Tap(center);
    const std::pair<std::string, const char*> typed[] = {
        {{'n', 'o', 't', Key::left, Key::left, 'e'}, "neot"},
        {{Key::remove, '!'}, "net"},
        {{'s', Key::home, Key::left, Key::backspace, Key::remove, 'l'}, "lest"},
        {{Key::end, Key::right, Key::remove, Key::backspace, 's'}, "less"},
        {std::string("é") + Key::left + "ü" + Key::backspace + Key::right + "?", "lessé?"},
    };
    for (const auto& [keys, text] : typed) {
        Input::Type(keys);
        Step();
        EXPECT_EQ(field->GetText(), text);
    }
    bool isSubmitted = false;
    field->submitted.Add([&](const std::string&) { isSubmitted = true; });
    Input::Type({&Key::home, 1});
    Input::Paste("a\nb\x7f");
    Step();
    EXPECT_EQ(field->GetText(), "a blessé?");
    EXPECT_FALSE(isSubmitted);
}

}  // namespace
}  // namespace Engine
