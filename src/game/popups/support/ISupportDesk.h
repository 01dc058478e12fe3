#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

// The support service, where players can read FAQs and write to the support team. The `options` contain information
// about the player, which the support team sees next to the player's messages.
class ISupportDesk {
public:
    virtual ~ISupportDesk() = default;

    virtual void Install(const std::string& apiKey, const std::string& domain, const std::string& appId) = 0;
    virtual void SetLanguage(const std::string& code) = 0;   // for example "en_US"
    virtual void ShowFaqs(const Engine::Json& options) = 0;
    virtual void ShowConversation(const Engine::Json& options) = 0;

    // Events of the support desk. They are called on the main thread, after the function that opened the support desk has returned.
    std::function<void(const std::string& message)> newConversationStarted, userRepliedToConversation;
    std::function<void()> conversationEnded;

    static inline std::shared_ptr<ISupportDesk> instance;
};

}  // namespace Corvex
