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

// Opens the support desk, either with the conversation or with frequent questions. `options` come from the game. They can contain a
// text that is prefilled for the player, for example the request to delete their data.
void SupportDesk::Open(const Json& options, bool withConversation) {
    nextOptions = options;   // Write() keeps them if it starts a new conversation
    Corvex::MainThreadDispatcher::Enqueue([this, withConversation] {
        const std::string prefilled = nextOptions.value("conversationPrefillText", "");
        // A prefilled text is a new subject, and so is anything after a request to delete data. Both start a new conversation.
        if (!prefilled.empty() || conversation.IsDeletion()) conversation = {};
        PartnerScreen::Open<SupportScreen>("SupportScreen").Show(*this, withConversation, prefilled);
    });
}

// Adds a message of the player, and tells the game about it. If the last conversation is over, the message starts a new one.
void SupportDesk::Write(const std::string& text) {
    const bool isNew = conversation.isOver;   // also true before the first message
    // `nextOptions` is what the game has passed when it opened the support desk, for example a prefilled text.
    if (isNew) conversation = {.messages = {}, .options = nextOptions, .isOver = false};
    conversation.messages.push_back({.text = text, .isOwn = true});
    Save();
    const auto& listener = isNew ? newConversationStarted : userRepliedToConversation;
    if (listener) listener(text);
}

// Answers the player by a fixed script. If the player wants their data to be deleted, the clerk asks them to confirm that by "1",
// and the conversation ends after the second answer. Other conversations end after the third.
std::string SupportDesk::AnswerAsClerk() {
    const int answerNumber = conversation.CountOwn();   // there is one answer to each message of the player
    std::string key;
    if (conversation.IsDeletion()) {
        const bool hasConfirmed = Engine::Trim(conversation.messages.back().text) == "1";
        key = answerNumber == 1 ? "support_clerk_deletion" : hasConfirmed ? "support_clerk_deleted" : "support_clerk_kept";
        conversation.isOver = answerNumber >= 2;
    } else {
        key = answerNumber == 1 ? "support_clerk_thanks" : answerNumber == 2 ? "support_clerk_more" : "support_clerk_bye";
        conversation.isOver = answerNumber >= 3;
    }
    conversation.messages.push_back({.text = Translate(key), .isOwn = false});
    Save();
    if (conversation.isOver && conversationEnded) conversationEnded();
    return conversation.messages.back().text;
}

}  // namespace Services
