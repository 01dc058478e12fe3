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
    Keep(path, Engine::ToJson(isForgotten ? Conversation() : conversation).dump(1));
}

void SupportDesk::ShowFaqs(const Json& options) { Open(options, false); }
void SupportDesk::ShowConversation(const Json& options) { Open(options, true); }

void SupportDesk::Open(const Json& options, bool withConversation) {
    nextOptions = options;
    Corvex::MainThreadDispatcher::Enqueue([this, withConversation] {
        const std::string prefilled = nextOptions.value("conversationPrefillText", "");
        // Starts a new conversation if the player comes with another subject.
        if (!prefilled.empty() || conversation.IsDeletion()) conversation = {};
        PartnerScreen::Open<SupportScreen>("SupportScreen").Show(*this, withConversation, prefilled);
    });
}

void SupportDesk::Write(const std::string& text) {
    const bool isNew = conversation.isOver;
    if (isNew) conversation = {.messages = {}, .options = nextOptions, .isOver = false};
    conversation.messages.push_back({text, true});
    Save();
    const auto& tell = isNew ? newConversationStarted : userRepliedToConversation;
    if (tell) tell(text);
}

std::string SupportDesk::AnswerAsClerk() {
    const int round = conversation.CountOwn();
    std::string key = round == 1 ? "support_clerk_thanks" : round == 2 ? "support_clerk_more" : "support_clerk_bye";
    if (conversation.IsDeletion()) {
        const bool isSure = Engine::Trim(conversation.messages.back().text) == "1";
        key = round == 1 ? "support_clerk_deletion" : isSure ? "support_clerk_deleted" : "support_clerk_kept";
    }
    conversation.messages.push_back({Translate(key), false});
    conversation.isOver = round >= (conversation.IsDeletion() ? 2 : 3);
    Save();
    if (conversation.isOver && conversationEnded) conversationEnded();
    return conversation.messages.back().text;
}

}  // namespace Services
