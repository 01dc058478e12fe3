#pragma once

#include <string>
#include <vector>

#include "game/popups/support/ISupportDesk.h"

namespace Services {

// Stands in for the support desk. It has answers to frequent questions, and a clerk who follows a script. The game doesn't save the
// conversation.
class SupportDesk : public Corvex::ISupportDesk {
public:
    struct Message {
        std::string text;
        bool isOwn = false;
    };

    void Install(const std::string& apiKey, const std::string& domain, const std::string& appId) override {}
    void SetLanguage(const std::string& code) override {}   // the support desk always uses the game's language
    void ShowFaqs(const Engine::Json& options) override { Open(options, /*withConversation=*/false); }
    void ShowConversation(const Engine::Json& options) override { Open(options, /*withConversation=*/true); }

    // These members are for SupportScreen.
    const std::vector<Message>& GetMessages() const { return messages; }
    void Write(const std::string& text);   // adds a message of the player
    std::string AnswerAsClerk();           // adds the clerk's next message and returns it. The conversation may end with it.

private:
    void Open(const Engine::Json& options, bool withConversation);

    std::vector<Message> messages;   // of the current conversation, which begins with a message of the player
    bool wantsDeletion = false;      // whether the player asks the support desk to delete their data
};

}  // namespace Services
