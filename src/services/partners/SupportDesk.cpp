#include "services/partners/SupportDesk.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "engine/platform/Files.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "services/SealedFile.h"
#include "services/partners/SupportScreen.h"

namespace Services {

using Corvex::Translate;
using Engine::Json;

namespace {

// The clerk at the support desk is invented, and answers the player by a fixed script. Returns the translation key of the clerk's
// next answer.
std::string ChooseAnswer(const SupportDesk::Conversation& conversation, int answerNumber) {
    if (conversation.IsDeletion()) {   // the player has asked the support desk to delete their data
        if (answerNumber == 1) return "support_clerk_deletion";   // asks the player to confirm with "1"
        const bool hasConfirmed = Engine::Trim(conversation.messages.back().text) == "1";
        return hasConfirmed ? "support_clerk_deleted" : "support_clerk_kept";
    }
    if (answerNumber == 1) return "support_clerk_thanks";
    if (answerNumber == 2) return "support_clerk_more";
    return "support_clerk_bye";
}

}  // namespace

bool SupportDesk::Conversation::IsDeletion() const { return options.is_object() && options.contains("hs-custom-metadata"); }

int SupportDesk::Conversation::CountOwn() const {
    return static_cast<int>(std::ranges::count(messages, true, &Message::isOwn));
}

SupportDesk::SupportDesk()
    : path(Engine::Files::GetDataFolder() / "support.json"), conversation(ReadState<Conversation>(path)) {}

// Conversations in which players ask to delete their data are deleted when they end.
void SupportDesk::Save() const {
    const bool isForgotten = conversation.isOver && conversation.IsDeletion();
    SaveState(path, Engine::ToJson(isForgotten ? Conversation() : conversation).dump(1));
}

void SupportDesk::ShowFaqs(const Json& options) { Open(options, false); }
void SupportDesk::ShowConversation(const Json& options) { Open(options, true); }

// In the support desk, players can read answers to frequent questions, or write to the support team. Opens its screen, either with
// their last conversation or with the questions. `options` can contain a text for the input field, for example a request to delete
// the player's data.
void SupportDesk::Open(const Json& options, bool withConversation) {
    optionsFromGame = options;   // Write() also needs them, when the player begins a new conversation
    // Like a real support desk, this one opens its screen after the function has returned.
    Corvex::MainThreadDispatcher::Enqueue([this, withConversation] {
        const std::string prefilledText = optionsFromGame.value("conversationPrefillText", "");
        // A prefilled text is a new subject. So is anything after a conversation in which the player wanted to delete their data.
        const bool mustBeginNewConversation = !prefilledText.empty() || conversation.IsDeletion();
        if (mustBeginNewConversation) conversation = {};
        PartnerScreen::Open<SupportScreen>("SupportScreen").Show(*this, withConversation, prefilledText);
    });
}

// Called when the player sends a message to the support desk. Adds the message to their conversation. If the last conversation is
// over, or if there was none, the message starts a new one.
void SupportDesk::Write(const std::string& text) {
    const bool isFirstMessage = conversation.isOver;
    // `optionsFromGame` describe the player and their request. The game has passed them when it opened the support desk.
    if (isFirstMessage) conversation = {.messages = {}, .options = optionsFromGame, .isOver = false};
    conversation.messages.push_back({.text = text, .isOwn = true});
    Save();
    const auto& tellGame = isFirstMessage ? newConversationStarted : userRepliedToConversation;
    if (tellGame) tellGame(text);
}

// The support desk is a part of the game, without real people. An invented clerk answers each message of the player by a fixed
// script. This function adds the clerk's next answer to the conversation, and returns it. The last answer ends the conversation.
std::string SupportDesk::AnswerAsClerk() {
    const int answerNumber = conversation.CountOwn();   // the number of messages that the player has written
    const bool wantsDeletion = conversation.IsDeletion();   // the player has asked the support desk to delete their data
    const int lastAnswerNumber = wantsDeletion ? 2 : 3;     // the script is shorter for this request
    conversation.messages.push_back({.text = Translate(ChooseAnswer(conversation, answerNumber)), .isOwn = false});
    conversation.isOver = answerNumber >= lastAnswerNumber;
    // The game no longer waits for the player's confirmation. So if they write again, they can't request the deletion in this way.
    if (conversation.isOver && wantsDeletion) optionsFromGame = Json::object();
    Save();
    if (conversation.isOver && conversationEnded) conversationEnded();
    return conversation.messages.back().text;
}

}  // namespace Services
