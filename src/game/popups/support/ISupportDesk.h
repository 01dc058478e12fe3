#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

// Where players find answers and write to people who help. What it is told of the player goes with what he writes.
class ISupportDesk {
public:
    virtual ~ISupportDesk() = default;

    virtual void Install(const std::string& apiKey, const std::string& domain, const std::string& appId) = 0;
    virtual void SetLanguage(const std::string& code) = 0;   // "en_US"
    virtual void ShowFaqs(const Engine::Json& options) = 0;
    virtual void ShowConversation(const Engine::Json& options) = 0;

    // On the main thread, in a later frame.
    std::function<void(const std::string& message)> newConversationStarted, userRepliedToConversation;
    std::function<void()> conversationEnded;

    static inline std::shared_ptr<ISupportDesk> instance;
};

}  // namespace Corvex
