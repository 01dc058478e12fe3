#include <gmock/gmock.h>

#include "game/foundation/hub/DataFramework.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/buttons/Indicator.h"
#include "game/widgets/buttons/Toggle.h"
#include "game/widgets/buttons/YieldButton.h"
#include "game/widgets/help/HighlightWobbleComponent.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex::UI {
namespace {

using Engine::Handle;
using Zuzivaz::ButtonBlockManager;

class Controls : public ScreenTest {
protected:
    Handle<ButtonBlockManager> block = DataFramework::Get<ButtonBlockManager>();
    int clicks = 0;
};

TEST_F(Controls, ControlsAcceptOneClickAtATime) {
    auto& shown = Show(R"(
        <object name="Button" size="100 100"><Image/><Button/></object>
        <object name="Switch" size="100 100" position="0 200"><Image/><Toggle/></object>)");
    const auto button = shown.Find("Button")->GetComponent<Button>();
    const auto toggle = shown.Find("Switch")->GetComponent<Toggle>();
    button->clicked.Add([this] { ++clicks; });
    const Engine::Vector2 switchPlace = center + Engine::Vector2(0, 200);

    Tap();
    Tap();             // 0.15 seconds later, too soon for another click
    Tap(switchPlace);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(toggle->IsOn());
    Frames(5);

    block->BlockButtons(true, ButtonTag::MenuBar);
    Tap();
    Tap(switchPlace);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(toggle->IsOn());
    button->tag = ButtonTag::MenuBar;
    Tap();
    EXPECT_EQ(clicks, 2);
}

TEST_F(Controls, OnlyTheLatestTouchDecidesWhetherAControlWasLocked) {
    for (const char* control : {"<Button/>", "<Toggle/>"}) {
        SCOPED_TRACE(control);
        auto& shown = Show(fmt::format("<object name='Control' size='100 100'><Image/>{}</object>", control));
        int taps = 0;
        if (const auto button = shown.Find("Control")->GetComponent<Button>()) button->clicked.Add([&] { ++taps; });
        if (const auto toggle = shown.Find("Control")->GetComponent<Toggle>()) toggle->changed.Add([&](bool) { ++taps; });
        const auto selectable = shown.Find("Control")->GetComponent<Engine::Selectable>();
        selectable->SetInteractable(false);
        Tap();
        Frames(10);
        selectable->SetInteractable(true);

        block->BlockButtons(false, ButtonTag::None);   // ends while the finger is down
        Engine::Input::Press(center);
        Frames(10);
        Engine::Input::Release(center);
        Frames(10);
        EXPECT_EQ(taps, 1);
        shown.SetActive(false);
    }
}

TEST_F(Controls, PressedControlsShrink) {
    const char* overPicture = "<object name='Touch' anchor='all'><TapArea/><Button pressedPart='..'/></object>";
    for (const char* control : {"<Button/>", "<Button/><Animator animation='Invite'/>", "<Toggle/>", overPicture}) {
        SCOPED_TRACE(control);
        auto& shown = Show(fmt::format("<object name='Control' size='100 100'><Image/>{}</object>", control));
        // The animation beats every 1.6 seconds, so look at the largest scale of several beats.
        const auto getSize = [place = &shown.Find("Control")->GetTransform()] {
            float largest = 0;
            for (int i = 0; i < 80; ++i, Frames()) largest = std::max(largest, place->GetLocalScale().x);
            return largest;
        };
        getSize();   // the animation has begun
        const float size = getSize();
        Engine::Input::Press(center);
        Frames(10);
        EXPECT_NEAR(getSize(), 0.94f * size, 0.01f);
        Engine::Input::Release(center);
        Frames(10);
        EXPECT_NEAR(getSize(), size, 0.01f);
        shown.SetActive(false);
    }
}

TEST_F(Controls, WobblingButtonReturnsToItsSize) {
    const auto button =
        Show("<object name='Help' size='100 100'><Image/><Button/><HighlightWobbleComponent/></object>").Find("Help");
    const auto wobble = button->GetComponent<Zuzivaz::HighlightWobbleComponent>();
    wobble->SetPauseSeconds(0.1f);
    Engine::Input::Press(center);
    Frames(100);
    Engine::Input::Release(center);
    Frames(10);
    wobble->SetEnabled(false);
    EXPECT_FLOAT_EQ(button->GetTransform().GetLocalScale().x, 1);
}

TEST_F(Controls, LongTapAtTheEdgeIsAClick) {
    Show("<object name='Button' size='100 100'><Image/><Button/></object>")
        .Find("Button")->GetComponent<Button>()->clicked.Add([this] { ++clicks; });
    const Engine::Vector2 edge = center + Engine::Vector2(48, 0);   // the pressed button no longer reaches this place
    Engine::Input::Press(edge);
    Frames(10);
    Engine::Input::Release(edge);
    Frames();
    EXPECT_EQ(clicks, 1);
}

class YieldButtons : public Controls {
protected:
    void SetUp() override {
        button = Show("<object name='Join' extends='YieldButton'/>").Find("Join")->GetComponent<YieldButton>();
        busy = button->GetObject().Find("Busy");
    }
    void Run(YieldAction action, bool unlockAfterAction) {
        button->SetYieldListener(std::move(action), unlockAfterAction);
        Tap();
        Frames(4);
    }
    std::string GetPicture() const { return button->GetComponent<Engine::Image>()->GetSprite()->name; }

    static Engine::Routine WaitFor(const bool* isOver) {
        co_await Engine::Until{[isOver] { return *isOver; }};
    }

    Handle<YieldButton> button;
    Handle<Engine::SceneObject> busy;
    bool isOver = false;
};

TEST_F(YieldButtons, ButtonIsBusyUntilItsActionIsOver) {
    for (const bool unlocks : {true, false}) {
        isOver = false;
        Run([this] { return ++clicks, WaitFor(&isOver); }, unlocks);
        EXPECT_TRUE(button->IsYielding());
        EXPECT_TRUE(busy->IsActive());
        EXPECT_EQ(GetPicture(), "ui/button_grey");
        Tap();
        button->GetObject().SetActive(false);   // hiding the button doesn't stop its action

        isOver = true;
        Frames(2);
        button->GetObject().SetActive(true);
        EXPECT_FALSE(button->IsYielding());
        EXPECT_FALSE(busy->IsActive());
        EXPECT_EQ(button->IsInteractable(), unlocks);
        EXPECT_EQ(GetPicture(), unlocks ? "ui/button_green" : "ui/button_grey");
    }
    EXPECT_EQ(clicks, 2);
}

TEST_F(YieldButtons, ButtonIsReleasedIfItsActionFails) {
    Engine::Log::SetPrinting(false);
    const std::pair<const char*, YieldAction> failing[] = {
        {"fails at once", []() -> Engine::Routine { throw std::runtime_error("fails at once"); }},
        {"fails later",
         []() -> Engine::Routine {
             co_await Engine::NextFrame{};
             throw std::runtime_error("fails later");
         }},
    };
    for (auto& [error, action] : failing) {
        std::string log;
        const int listener = Engine::Log::AddListener([&](auto& message, auto&, auto) { log += message; });
        Run(action, false);
        Engine::Log::RemoveListener(listener);
        EXPECT_THAT(log, testing::HasSubstr(error));
        EXPECT_TRUE(button->IsInteractable());
        EXPECT_FALSE(busy->IsActive());
    }
}

TEST_F(YieldButtons, ButtonMayBeDestroyedDuringItsAction) {
    Run([this] { return WaitFor(&isOver); }, true);
    button->GetObject().DestroyImmediately();
    isOver = true;
    Frames(2);
    EXPECT_FALSE(button);
}

TEST_F(Controls, ButtonPartsShrinkWhilePressed) {
    auto& shown = Show(R"(
        <object name="Button" size="100 100"><Image/><Button/><ButtonScaleEffect effectTransform="Part"/>
            <object name="Part" scale="2 2 1"/>
        </object>)");
    const auto getScale = [part = shown.Find("Button/Part")] { return part->GetTransform().GetLocalScale().x; };
    Engine::Input::Press(center);
    Frames(4);
    EXPECT_FLOAT_EQ(getScale(), 1.8f);
    Engine::Input::Move(center + Engine::Vector2(200, 0));   // the finger slides off the button, and later back
    Frames(30);
    EXPECT_FLOAT_EQ(getScale(), 2);
    Engine::Input::Move(center);
    Frames(4);
    EXPECT_FLOAT_EQ(getScale(), 1.8f);
    shown.Find("Button")->SetActive(false);
    EXPECT_FLOAT_EQ(getScale(), 2);
}

TEST_F(Controls, BadgesShowTheirCounts) {
    const auto badge = Show("<object name='Badge' extends='Indicator'/>").Find("Badge");
    const auto indicator = badge->GetComponent<Indicator>();
    const auto getText = [&](const char* label) { return badge->Find(label)->GetComponent<Engine::Text>()->GetText(); };
    EXPECT_EQ(badge->GetTransform().GetLocalScale().x, 0);

    constexpr struct {
        int amount;
        bool isForced;
        const char *text, *oldText, *state;
    } steps[] = {
        {3, false, "3", "0", "IndicatorShow"},      {5, false, "5", "3", "IndicatorChange"},
        {6, true, "6", "5", "IndicatorChange"},     {12, false, "+9", "6", "IndicatorChange"},
        {0, false, "+9", "6", "IndicatorHide"},     {4, true, "4", "0", "IndicatorShow"},
    };
    for (auto& step : steps) {
        indicator->SetAmount(step.amount, step.isForced, 9);
        Frames(10);
        EXPECT_EQ(getText("Label"), step.text);
        EXPECT_EQ(getText("OldLabel"), step.oldText);
        EXPECT_EQ(badge->GetComponent<Engine::Animator>()->GetState(), step.state);
        EXPECT_NEAR(badge->GetTransform().GetLocalScale().x, step.amount ? 1 : 0, 1e-4);
    }

    badge->SetActive(false);
    indicator->SetAmount(8, false);
    badge->SetActive(true);
    Frames(10);
    EXPECT_EQ(getText("Label"), "8");
}

}  // namespace
}  // namespace Corvex::UI
