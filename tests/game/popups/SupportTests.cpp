#include "game/ads/PartnersTest.h"
#include "game/popups/support/HelpshiftBehaviour.h"
#include "services/partners/SupportDesk.h"

namespace Corvex {
namespace {

class SupportTest : public PartnersTest {
protected:
    SupportTest() {
        Start();
        helpshift = DataFramework::Get<HelpshiftBehaviour>();
        StepUntil([this] { return helpshift->ShowSupport(); });
        Pass(0.2);
        Leave();
    }
    static void Leave() {
        Engine::Input::PressBack();
        Pass(0.2);
        EXPECT_FALSE(IsShown("SupportScreen"));
    }
    void AskForDeletion() {
        helpshift->ShowDeleteAccountConversation([this] { told += "deleted "; }, [this] { told += "kept "; });
        Pass(0.2);
    }
    static void Write(const std::string& text) {
        Tap("SupportScreen/Panel/Conversation/Input");
        Engine::Input::Type(text);
        Pass(0.1);
        Send();
    }
    static void Send() {
        Tap("SupportScreen/Panel/Conversation/Send");
        Pass(2);   // waits for the answer
    }

    Engine::Handle<HelpshiftBehaviour> helpshift;
    std::string told;
};

TEST_F(SupportTest, FirstReplyDecidesAboutDeletingTheAccount) {
    AskForDeletion();
    Send();   // sends the message that the game has prepared
    EXPECT_EQ(told, "");
    Write("no, 1 more level");
    EXPECT_EQ(told, "kept ");
    Write("I have changed my mind");
    Write("1");
    EXPECT_EQ(told, "kept ") << "only the settings can begin another deletion";
    Leave();

    AskForDeletion();
    Send();
    Write("1");
    EXPECT_EQ(told, "kept deleted ");
}

TEST_F(SupportTest, AskingForHelpDoesNotDeleteTheAccount) {
    AskForDeletion();
    Leave();   // leaves the conversation without sending anything
    helpshift->ShowChat();
    Pass(0.2);
    Write("I am stuck");
    Write("1");
    EXPECT_EQ(told, "kept ");
}

TEST_F(SupportTest, ClerkAlsoAnswersPlayersWhoLeaveAtOnce) {
    helpshift->ShowChat();
    Pass(0.2);
    Tap("SupportScreen/Panel/Conversation/Input");
    Engine::Input::Type("I am stuck");
    Pass(0.1);
    Tap("SupportScreen/Panel/Conversation/Send");
    Leave();
    helpshift->ShowChat();
    Pass(2);
    EXPECT_FALSE(dynamic_cast<const Services::SupportDesk&>(*ISupportDesk::instance).GetMessages().back().isOwn);
}

}  // namespace
}  // namespace Corvex
