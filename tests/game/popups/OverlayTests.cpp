#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/PopupTest.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::Popup {
namespace {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Zuzivaz::DragDetector;

std::string story;

CommandEnumerator Tell(std::string name) {
    story += name + "+ ";
    EXPECT_TRUE(DragDetector::GetPreventDragging());
    co_yield nullptr;
    if (name == "b") throw std::runtime_error("on purpose");
    story += name + "- ";
}

}  // namespace

TEST_F(PopupTest, BlockingCommandsWaitForTheMapAndRunInOrder) {
    manager.ShowPopup<Zuzivaz::PopupMessage>(OpenFlags::None, Zuzivaz::MessageData());
    for (const char* name : {"a", "b", "c"}) manager.EnqueueUiBlockingCommands(Tell(name));
    Wait(1);
    manager.ClosePopup();
    Wait(1);
    EXPECT_EQ(story, "");   // the commands wait, because there is no map yet

    EmptyMap::Show();
    Play::Until([] { return story.ends_with("c- "); }, 1);
    Wait(0.1);
    EXPECT_EQ(story, "a+ a- b+ c+ c- ");   // an error only ends its own sequence
    EXPECT_FALSE(DragDetector::GetPreventDragging());

    manager.EnqueueUiBlockingCommands(Tell("d"));
    manager.FlushUiBlockingCommands();
    Wait(0.5);
    EXPECT_TRUE(story.ends_with("d+ "));
    EXPECT_FALSE(DragDetector::GetPreventDragging());
}

TEST_F(PopupTest, PopupsWaitWhileThePlaneCoversTheScreen) {
    bool isCovered = false, isFree = false;
    const auto run = [&](CommandEnumerator commands, bool& isOver) {
        Commands::RunOn(Commands::Sequence(std::move(commands), Commands::Do([&isOver] { isOver = true; })), manager);
    };
    run(manager.WaitForTransitionIn(TransitionType::Plane), isCovered);
    manager.ShowPopup<Zuzivaz::PopupMessage>(OpenFlags::None, Zuzivaz::MessageData());
    EXPECT_FALSE(isCovered);
    Wait(2);
    EXPECT_TRUE(isCovered);
    EXPECT_TRUE(manager.IsClear());

    run(manager.WaitForTransitionOut(), isFree);
    EXPECT_FALSE(isFree);
    Wait(2);
    EXPECT_TRUE(isFree);
    EXPECT_FALSE(manager.IsClear());

    isFree = false;
    manager.TransitionOut([&] { isFree = true; });   // the callback runs at once, because nothing covers the screen
    EXPECT_TRUE(isFree);
}

TEST_F(PopupTest, TapAnywhereIsReportedWithoutAPopup) {
    int taps = 0;
    manager.ListenForTapAnywhere([&] { ++taps; }, true);
    for (int i = 0; i < 2; ++i) {
        Wait(0.1);
        Engine::Input::Tap({100, 100});
    }
    Wait(0.1);
    EXPECT_EQ(taps, 1);
    EXPECT_FALSE(manager.GetPopupCamera()->IsEnabled());
}

TEST_F(PopupTest, SpinnerStaysUntilAllTokensAreReleased) {
    CommandLibrary::Token first = manager.ShowSpinner(), second = manager.ShowSpinner();
    first = nullptr;
    EXPECT_TRUE(manager.GetShowSpinner() && DragDetector::GetPreventDragging());
    second = nullptr;
    EXPECT_FALSE(manager.GetShowSpinner() || DragDetector::GetPreventDragging());
}

TEST_F(PopupTest, ToastStaysLongEnoughToReadIt) {
    manager.ShowToast(std::string(60, 'a'));
    Wait(1);
    EXPECT_TRUE(manager.IsShowingToast());
    for (const auto& [length, readingSeconds] : {std::pair(5, 1.5), {60, 3.0}}) {   // the first one replaces the toast above
        const double begin = Engine::Clock::GetTime();
        manager.ShowToast(std::string(length, 'a'));
        Play::Until([this] { return !manager.IsShowingToast(); });
        const double seconds = Engine::Clock::GetTime() - begin;
        EXPECT_GT(seconds, 0.9 * readingSeconds) << length;
        EXPECT_LT(seconds, readingSeconds + 1.2) << length;
    }
}

TEST_F(PopupTest, OnlyNewToastsMoveIn) {
    manager.ShowToast(std::string(60, 'a'));
    Wait(1);
    const Engine::Transform& toast = Play::Find("PopupManager/Toast")->GetTransform();
    manager.ShowToast(std::string(60, 'a'));   // the player has tapped the same button again
    EXPECT_EQ(toast.GetLocalPosition().y, 0);
    manager.ShowToast(std::string(60, 'b'));
    EXPECT_LT(toast.GetLocalPosition().y, -700);
}

}  // namespace Corvex::Popup
