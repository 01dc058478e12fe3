#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "game/popups/support/ISupportDesk.h"

namespace Services {

// Stands in for the support desk. It has answers to frequent questions, and a clerk who follows a script. The conversation
// is saved, so that the player can continue it later.
class SupportDesk : public Corvex::ISupportDesk {
public:
    struct Message {
        std::string text;
        bool isOwn = false;
    };
    struct Conversation {
        std::vector<Message> messages;
        Engine::Json options;        // the options with which the conversation was opened
        bool isOver = true;

        bool IsDeletion() const;
        int CountOwn() const;
    };

    SupportDesk();

    void Install(const std::string& apiKey, const std::string& domain, const std::string& appId) override {}
    void SetLanguage(const std::string& code) override {}   // the support desk always uses the game's language
    void ShowFaqs(const Engine::Json& options) override;
    void ShowConversation(const Engine::Json& options) override;

    // These members are for SupportScreen.
    std::string unsentText;   // what the player had typed when they left the screen
    const Conversation& GetConversation() const { return conversation; }
    void Write(const std::string& text);   // adds a message of the player, and starts a conversation if there is none
    std::string AnswerAsClerk();           // adds the clerk's next message and returns it. The conversation may end with it.

private:
    void Open(const Engine::Json& options, bool withConversation);
    void Save() const;

    std::filesystem::path path;
    Conversation conversation;
    Engine::Json optionsFromGame;
};

}  // namespace Services
