#include "services/partners/SupportDesk.h"

#include <algorithm>

#include "engine/core/Strings.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "services/partners/SupportScreen.h"

namespace Services {

// In the support desk, players can read answers to frequent questions, or write to the support team. Opens its screen, either with
// their last conversation or with the questions. `options` can contain a text for the input field, for example a request to delete
// the player's data.
void SupportDesk::Open(const Engine::Json& options, bool withConversation) {
    const std::string prefilledText = options.value("conversationPrefillText", "");
    const bool isDeletionRequest = options.contains("hs-custom-metadata");
    if (isDeletionRequest || wantsDeletion) messages.clear();   // another subject begins a new conversation
    wantsDeletion = isDeletionRequest;
    // Like a real support desk, this one opens its screen after the function has returned.
    Corvex::MainThreadDispatcher::Enqueue([=, this] {
        PartnerScreen::Open<SupportScreen>("SupportScreen").Show(*this, withConversation, prefilledText);
    });
}

void SupportDesk::Write(const std::string& text) {
    messages.push_back({.text = text, .isOwn = true});
    const bool isFirstMessage = messages.size() == 1;
    const auto& tellGame = isFirstMessage ? newConversationStarted : userRepliedToConversation;
    if (tellGame) tellGame(text);
}

// The support desk is a part of the game, without real people. An invented clerk answers each message of the player by a fixed
// script. This function adds the clerk's next answer to the conversation, and returns it. After the last answer, the player's next
// message begins a new conversation.
std::string SupportDesk::AnswerAsClerk() {
    std::vector<const char*> script = {"support_clerk_thanks", "support_clerk_more", "support_clerk_bye"};
    if (wantsDeletion) {   // the clerk asks the player to confirm this with "1"
        const bool hasConfirmed = Engine::Trim(messages.back().text) == "1";
        script = {"support_clerk_deletion", hasConfirmed ? "support_clerk_deleted" : "support_clerk_kept"};
    }
    const auto answerNumber = static_cast<std::size_t>(std::ranges::count(messages, true, &Message::isOwn));
    const std::string answer = Corvex::Translate(script.at(answerNumber - 1));
    messages.push_back({.text = answer});
    if (answerNumber == script.size()) {
        messages.clear();
        wantsDeletion = false;
        if (conversationEnded) conversationEnded();
    }
    return answer;
}

}  // namespace Services
