#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "game/popups/support/ISupportDesk.h"

namespace Services {

// Stands in for the support desk: a list of answers, and a clerk who follows a script. The conversation lies in a file and
// goes on at the next visit, until it has ended.
class SupportDesk : public Corvex::ISupportDesk {
public:
    struct Message {
        std::string text;
        bool isOwn = false;
    };
    struct Conversation {
        std::vector<Message> messages;
        Engine::Json options;        // that it was begun with
        bool isOver = true;

        bool IsDeletion() const;
        int CountOwn() const;
    };

    SupportDesk();

    void Install(const std::string& apiKey, const std::string& domain, const std::string& appId) override {}
    void SetLanguage(const std::string& code) override {}   // it speaks that of the game
    void ShowFaqs(const Engine::Json& options) override;
    void ShowConversation(const Engine::Json& options) override;

    // What its screen does.
    const Conversation& GetConversation() const { return conversation; }
    void Write(const std::string& text);   // what the player writes; the first message begins a conversation
    std::string AnswerAsClerk();           // his next line, which may end it

private:
    void Open(const Engine::Json& options, bool withConversation);
    void Save() const;

    std::filesystem::path path;
    Conversation conversation;
    Engine::Json nextOptions;
};

}  // namespace Services
