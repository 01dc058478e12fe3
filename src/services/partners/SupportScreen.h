#pragma once

#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "services/partners/PartnerScreen.h"

namespace Services {

class SupportDesk;

// A question whose answer can be unfolded, or a message in a conversation.
class SupportText : public Engine::Component {
public:
    Engine::Handle<Engine::Text> text, answer;
    Engine::Handle<Engine::Toggle> toggle;

    void Describe(Engine::Fields& fields) override;
};

class SupportScreen : public PartnerScreen {
public:
    void Show(SupportDesk& desk, bool withConversation, const std::string& prefilled);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnBack() override { Close(); }

private:
    void ShowQuestions();
    void ShowConversation();
    void AddBubble(const std::string& text, bool isOwn);   // only shows the message
    void RefreshSendButton();
    void Send();
    Engine::Routine AnswerSoon();
    Engine::Routine ScrollToEnd();

    Engine::Handle<Engine::SceneObject> questions, conversation;
    Engine::Handle<Engine::LayoutGroup> questionList, messageList;
    Engine::Handle<Engine::ScrollView> messageView;
    Engine::Handle<SupportText> questionTemplate, clerkTemplate, ownTemplate;
    Engine::Handle<Engine::Button> closeButton, writeButton, sendButton;
    Engine::Handle<Engine::InputField> input;

    SupportDesk* desk = nullptr;
    bool isClerkWriting = false;
};

}  // namespace Services
