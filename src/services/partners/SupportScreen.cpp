#include "services/partners/SupportScreen.h"

#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "services/partners/SupportDesk.h"

namespace Services {

REGISTER_COMPONENT(SupportText)
REGISTER_COMPONENT(SupportScreen)

namespace {

constexpr const char* topics[] = {"hearts", "progress", "gold", "stuck", "ads", "language"};
constexpr double clerkSeconds = 1.2;

}  // namespace

void SupportText::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, text, answer, toggle); }

void SupportScreen::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, questions, conversation, questionList, messageList, messageView, questionTemplate, clerkTemplate,
                ownTemplate, closeButton, writeButton, sendButton, input);
}

// Runs once, when the screen opens. Shows the conversation, or a list of frequent questions, from which the player can start a
// conversation. `prefilled` is already in the input field.
void SupportScreen::Show(SupportDesk& ofDesk, bool withConversation, const std::string& prefilled) {
    desk = &ofDesk;
    closeButton->clicked.Add(*this, [this] { Close(); });
    writeButton->clicked.Add(this, &SupportScreen::ShowConversation);
    sendButton->clicked.Add(this, &SupportScreen::Send);
    input->submitted.Add(*this, [this](const std::string&) { Send(); });
    input->SetText(prefilled);
    input->changed.Add(*this, [this](const std::string&) { RefreshSendButton(); });
    RefreshSendButton();
    if (withConversation) {
        ShowConversation();
    } else {
        ShowQuestions();
    }
}

// Lists frequent questions. The player can unfold the answer to each of them.
void SupportScreen::ShowQuestions() {
    for (const std::string topic : topics) {
        SupportText& row = Engine::SceneObject::Instantiate(questionTemplate, &questionList->GetTransform());
        row.text->SetKey("support_" + topic);
        row.answer->SetKey("support_" + topic + "_answer");
    }
}

// Shows all messages of the current conversation. A new one has no messages yet, so the player only sees a greeting.
void SupportScreen::ShowConversation() {
    questions->SetActive(false);
    conversation->SetActive(true);
    const auto& messages = desk->GetMessages();
    if (messages.empty()) AddBubble(Corvex::Translate("support_clerk_hello"), /*isOwn=*/false);
    for (const auto& message : messages) AddBubble(message.text, message.isOwn);
    const bool isAnswerMissing = !messages.empty() && messages.back().isOwn;   // the player has left before the clerk could answer
    if (isAnswerMissing) StartRoutine(AnswerSoon());
}

void SupportScreen::AddBubble(const std::string& text, bool isOwn) {
    SupportText& bubble =
        Engine::SceneObject::Instantiate(isOwn ? ownTemplate : clerkTemplate, &messageList->GetTransform());
    bubble.text->SetPlainText(text);
    StartRoutine(ScrollToEnd());
}

Engine::Routine SupportScreen::ScrollToEnd() {
    co_await Engine::NextFrame{};
    messageList->Rebuild();
    messageView->SetNormalizedPosition({0, 0});
}

// Locks the button while there is nothing to send, and until the clerk has answered the last message.
void SupportScreen::RefreshSendButton() {
    const bool hasText = !Engine::Trim(input->GetText()).empty();
    sendButton->SetInteractable(hasText && !isClerkWriting);
}

// Sends the player's message, which the clerk answers a moment later. Until then, the player can't send another one.
void SupportScreen::Send() {
    const std::string text(Engine::Trim(input->GetText()));
    if (text.empty() || isClerkWriting) return;
    input->SetText("");
    AddBubble(text, /*isOwn=*/true);
    desk->Write(text);
    StartRoutine(AnswerSoon());
}

Engine::Routine SupportScreen::AnswerSoon() {
    isClerkWriting = true;
    RefreshSendButton();
    co_await Engine::RealSeconds{clerkSeconds};
    AddBubble(desk->AnswerAsClerk(), /*isOwn=*/false);
    isClerkWriting = false;
    RefreshSendButton();
}

}  // namespace Services
