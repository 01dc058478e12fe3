#include "engine/input/Input.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/PopupTest.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex::Popup {
namespace {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Zuzivaz::MessageData;
using Zuzivaz::PopupMessage;
using Zuzivaz::PopupYesNo;

// A popup that needs a second to load its pictures.
class LatePopup : public PopupBase {
public:
    void PrewarmAssets(const PopupData&, std::function<void()> onComplete) override {
        Commands::RunOn(Commands::Delayed(1, Commands::Do(onComplete)), PopupManager::GetInstance());
    }

    static LatePopup& Make() {
        auto& object = Engine::SceneObject::Create("LatePopup");
        object.SetActive(false);
        object.AddComponent<Engine::Canvas>();
        return object.AddComponent<LatePopup>();
    }
};
REGISTER_COMPONENT(LatePopup)

class ShowIfFreeTest : public PopupTest {
protected:
    ShowIfFreeTest() { EmptyMap::Show(); }

    MessageData Tell() {
        MessageData data;
        data.onClose = [this] { story += "closed "; };
        data.onSeen = [this] { story += "seen "; };
        return data;
    }
    static CommandEnumerator Note(CommandLibrary::CommandWithAnswer show, std::string* story) {
        const bool isShown = co_yield show;
        *story += isShown ? "shown " : "busy ";
    }

    std::string story;
};

}  // namespace

TEST_F(ShowIfFreeTest, UnrequestedPopupOpensIfTheMapIsFree) {
    Commands::RunOn(Note(manager.ShowIfFree(LatePopup::Make(), Tell()), &story), manager);
    Wait(0.9);
    EXPECT_FALSE(manager.HasOpenPopup() || manager.IsExpectingPopup()) << "the player can do something else while the popup loads";
    Wait(1);
    EXPECT_EQ(manager.GetCurrentPopupName(), "LatePopup");
    manager.ClosePopup();
    Wait(1);
    EXPECT_EQ(story, "seen closed shown ");
}

TEST_F(ShowIfFreeTest, UnrequestedPopupDoesNotCoverOneThatThePlayerHasOpened) {
    Commands::RunOn(Note(manager.ShowIfFree(LatePopup::Make(), Tell()), &story), manager);
    Wait(0.5);
    manager.ShowPopup<PopupYesNo>();
    Wait(5);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupYesNo");
    EXPECT_EQ(story, "busy ");
}

// A tap that skips the animations on the map must not skip how the next popup opens.
TEST_F(ShowIfFreeTest, PopupOpensAtNormalSpeedAfterSkippedAnimations) {
    const CommandLibrary::Token fastForward = FastForward::Offer([this] { return !manager.IsPlayerBusy(); });
    Commands::RunOn(Commands::Delayed(10, Note(manager.ShowIfFree<PopupMessage>(MessageData()), &story)), manager);
    Engine::Input::Tap({375, 667});
    ASSERT_TRUE(Play::Until([this] { return manager.HasOpenPopup(); }, 1));
    EXPECT_LT(manager.GetCurrentPopup()->GetObject().Find("Panel")->GetTransform().GetLocalScale().x, 1);
}

TEST_F(ShowIfFreeTest, ImportantPopupWaitsUntilTheMapIsFree) {
    manager.ShowPopup<PopupYesNo>();
    Wait(1);
    Commands::RunOn(manager.ShowWhenFree<PopupMessage>(MessageData()), manager);
    Wait(5);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupYesNo");
    manager.ClosePopup();
    Wait(2);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupMessage");
}

// A lesson may end while its popup is still loading pictures. The popup must not open any more.
TEST_F(PopupTest, PopupClosedWhileLoadingDoesNotOpen) {
    std::string story;
    MessageData data;
    data.onClose = [&] { story += "closed "; };
    PopupMessage& popup = manager.ShowPopup<PopupMessage>(OpenFlags::None, data);
    popup.Close([&] { story += "next "; });
    Wait(2);
    EXPECT_FALSE(manager.HasOpenPopup());
    EXPECT_EQ(story, "next closed ");
}

}  // namespace Corvex::Popup
