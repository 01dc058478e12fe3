#include "engine/ui/Button.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::Zuzivaz {
namespace {

using UI::ButtonTag;

class ButtonBlock : public ScreenTest {
protected:
    static bool IsBlockedAfter(int frames, ButtonTag tag = ButtonTag::Default) {
        Frames(frames);
        return ButtonBlockManager::IsBlocked(tag);
    }

    Engine::Handle<ButtonBlockManager> manager = DataFramework::Get<ButtonBlockManager>();
};

TEST_F(ButtonBlock, ButtonBlockLastsAMomentOrUntilItIsLifted) {
    manager->BlockButtons(false, ButtonTag::None);
    EXPECT_TRUE(IsBlockedAfter(2));
    EXPECT_FALSE(IsBlockedAfter(4));

    manager->BlockButtons(false, ButtonTag::None);
    Frames(2);
    manager->BlockButtons(true, ButtonTag::None);   // this block has no time limit, unlike the previous block
    EXPECT_TRUE(IsBlockedAfter(20));
    manager->UnBlockButtons();
    // UnBlockButtons() only takes effect after 0.2 seconds, and must not end this new block.
    manager->BlockButtons(true, ButtonTag::None);
    EXPECT_TRUE(IsBlockedAfter(20));
    manager->UnBlockButtons();
    EXPECT_TRUE(IsBlockedAfter(2));
    EXPECT_FALSE(IsBlockedAfter(4));
}

TEST_F(ButtonBlock, ButtonsStayBlockedUntilTheLastHoldIsReleased) {
    std::optional<ButtonHold> first(std::in_place), second(std::in_place);
    first.reset();
    EXPECT_TRUE(IsBlockedAfter(20));
    second.reset();
    EXPECT_FALSE(IsBlockedAfter(6));
}

TEST_F(ButtonBlock, FirstExcludedTagStaysExcluded) {
    manager->BlockButtons(true, ButtonTag::MenuBar);
    manager->BlockButtons(true, ButtonTag::None);
    EXPECT_TRUE(IsBlockedAfter(1, ButtonTag::Default));
    EXPECT_FALSE(IsBlockedAfter(1, ButtonTag::MenuBar));
    manager->UnBlockButtons();
    EXPECT_TRUE(IsBlockedAfter(1, ButtonTag::MenuBar));
}

class Dragging : public ScreenTest {
protected:
    void SetUp() override {
        detector = Show(R"(
            <object name="Bottom" anchor="bottom" pivot="0.5 0" size="750 100"><BottomUiPointerDetector/></object>
            <object name="Detector"><DragDetector blockers="../Bottom"/></object>)")
                       .Find("Detector")->GetComponent<DragDetector>();
        detector->inputDragged.Add([this](const DragEventArgs& args) { heard.push_back(args); });
        Engine::Input::Press(center);
        Frames();
        heard.clear();
    }
    void Move(Engine::Vector2 by) {
        Engine::Input::Move(at += by);
        Frames();
    }
    DragPhase GetLastPhase() const { return heard.empty() ? DragPhase::None : heard.back().phase; }

    Engine::Handle<DragDetector> detector;
    Engine::Vector2 at = center;
    std::vector<DragEventArgs> heard;
};

TEST_F(Dragging, DragKeepsItsFirstDirection) {
    Move({0, 17});
    EXPECT_EQ(GetLastPhase(), DragPhase::None);
    Move({5, 5});   // the finger has moved far enough, but diagonally
    EXPECT_EQ(GetLastPhase(), DragPhase::None);
    Move({-6, 2});
    EXPECT_EQ(GetLastPhase(), DragPhase::Started);
    EXPECT_EQ(heard.back().amount, -6);
    EXPECT_TRUE(DragDetector::IsDraggingHorizontal());
    EXPECT_TRUE(ButtonBlockManager::GetButtonsBlocked());

    Move({3, 50});
    EXPECT_EQ(GetLastPhase(), DragPhase::Ongoing);
    EXPECT_EQ(heard.back().amount, 3);
    EXPECT_EQ(heard.back().direction, DragDirection::Horizontal);

    Engine::Input::Release(at);
    Frames();
    EXPECT_EQ(GetLastPhase(), DragPhase::Ended);
    EXPECT_FALSE(DragDetector::IsDraggingHorizontal());
    Frames(5);
    EXPECT_EQ(heard.size(), 3u);
    EXPECT_FALSE(ButtonBlockManager::GetButtonsBlocked());
}

TEST_F(Dragging, DragCanStartAndEndWithinOneFrame) {
    const auto slip = [this](bool isTap) {
        Engine::Input::Release(at);
        Frames(6);
        heard.clear();
        Engine::Input::Press(at);
        Frames();
        // Each click blocks the buttons for a moment.
        if (isTap) DataFramework::Get<ButtonBlockManager>()->BlockButtons(false, ButtonTag::None);
        Engine::Input::Move(at - Engine::Vector2(60, 0));
        Engine::Input::Release(at - Engine::Vector2(60, 0));
        Frames();
    };
    slip(true);
    EXPECT_TRUE(heard.empty());
    slip(false);
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard.front().phase, DragPhase::Started);
    EXPECT_EQ(heard.front().amount, -60);
    EXPECT_EQ(GetLastPhase(), DragPhase::Ended);
    EXPECT_FALSE(DragDetector::IsDraggingHorizontal());
}

TEST_F(Dragging, DragEndsWhereItIsNotAllowed) {
    const std::pair<const char*, std::function<void(bool)>> obstacles[] = {
        {"a popup", [popup = CommandLibrary::Token()](bool isThere) mutable {
             popup = isThere ? DragDetector::SetActiveBlock(Popup::UiBlocker::Popup) : nullptr;
         }},
        {"a text field",
         [](bool isThere) { DataFramework::Get<ButtonBlockManager>()->MarkButtonInteraction(isThere); }},
        {"the bottom bar", [this](bool isThere) { Move({0, isThere ? 95 - at.y : center.y - at.y}); }},
    };
    for (auto& [name, set] : obstacles) {
        SCOPED_TRACE(name);
        Move({0, 20});
        EXPECT_NE(GetLastPhase(), DragPhase::Ended);
        set(true);
        Move({1, 0});
        EXPECT_EQ(GetLastPhase(), DragPhase::Ended);
        const auto count = heard.size();
        Move({1, 0});
        EXPECT_EQ(heard.size(), count);
        set(false);
    }
}

TEST_F(Dragging, TwoFingersThatZoomDragNothing) {
    const auto touchWithSecond = [this](int framesLater) {
        Engine::Input::Release(at);
        Frames(60);
        heard.clear();
        Engine::Input::Press(at);
        Frames(framesLater);
        Engine::Input::Press(at + Engine::Vector2(50, 0), 1);
        Move({-60, 0});
        Engine::Input::Release(at, 1);
        return GetLastPhase();
    };
    EXPECT_EQ(touchWithSecond(3), DragPhase::None);
    EXPECT_EQ(touchWithSecond(60), DragPhase::Started);   // the first finger has only rested there
}

TEST_F(Dragging, FingerMaySlipWhileItTapsAButton) {
    Engine::Input::Release(at);
    auto& shown = Show("<object name='Button' extends='GreenButton' size='300 120'/>");
    int clicks = 0;
    shown.Find("Button")->GetComponent<Engine::Button>()->clicked.Add([&] { ++clicks; });
    const auto pressAndSlip = [&](float distance) {
        Frames(30);
        Engine::Input::Press(at = center);
        Frames();
        for (int i = 0; i < 10; ++i) Move({distance / 10, 0});
        Engine::Input::Release(at);
        Frames();
    };
    for (const float distance : {25.0f, -25.0f}) pressAndSlip(distance);
    EXPECT_EQ(clicks, 2);
    EXPECT_TRUE(heard.empty());
    pressAndSlip(60);   // a drag that begins on the button
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(GetLastPhase(), DragPhase::Ended);
}

TEST_F(Dragging, DragIsBlockedUntilAllPartnerScreensAreClosed) {
    CommandLibrary::Token ad = DragDetector::SetActiveBlock(Popup::UiBlocker::PartnerScreen);
    CommandLibrary::Token store = DragDetector::SetActiveBlock(Popup::UiBlocker::PartnerScreen);
    ad = nullptr;
    Move({0, 20});
    EXPECT_TRUE(heard.empty());
    store = nullptr;
    Move({0, 20});
    EXPECT_EQ(GetLastPhase(), DragPhase::Started);
}

TEST_F(Dragging, DestroyedScreenLeavesNothingBlocked) {
    Move({30, 0});
    EXPECT_TRUE(ButtonBlockManager::GetButtonsBlocked());
    detector->GetObject().Destroy();
    Frames(6);
    EXPECT_FALSE(ButtonBlockManager::GetButtonsBlocked());
    EXPECT_FALSE(DragDetector::IsDraggingHorizontal());

    auto& shown = Show("<object name='Field' extends='TextField'/>");
    Engine::Input::Release(at);
    Frames();
    Engine::Input::Press(center);
    Frames();
    EXPECT_TRUE(ButtonBlockManager::IsUserInteracting());
    shown.Find("Field")->Destroy();
    Frames();
    EXPECT_FALSE(ButtonBlockManager::IsUserInteracting());
}

TEST_F(Dragging, DragDoesNotLiftOtherButtonBlocks) {
    DataFramework::Get<ButtonBlockManager>()->BlockButtons(true, ButtonTag::None);
    Engine::Input::Release(at);   // this was only a tap, not a drag
    Frames(10);
    EXPECT_TRUE(ButtonBlockManager::GetButtonsBlocked());
}

}  // namespace
}  // namespace Corvex::Zuzivaz
