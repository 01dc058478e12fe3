#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

namespace Vantor::CommonSdk {

// A thread-safe event. Unlike Engine::Event, it doesn't catch exceptions: if a listener throws, the remaining listeners
// aren't called, and the caller gets the exception.
template <class... Args>
class Event {
public:
    using Listener = std::function<void(Args...)>;
    using Token = std::uint64_t;

    // Returns a token for Remove(). Replaces the list of listeners instead of changing it, because the event may just be calling
    // those in the old list.
    Token Add(Listener listener) {
        std::scoped_lock lock(mutex);
        auto newListeners = *listeners;
        newListeners.emplace(++lastToken, std::move(listener));
        listeners = std::make_shared<const Listeners>(std::move(newListeners));
        return lastToken;
    }
    // The listener isn't called any more, except by calls of the event that are already running: these still use the old list.
    void Remove(Token token) {
        std::scoped_lock lock(mutex);
        auto newListeners = *listeners;
        newListeners.erase(token);
        listeners = std::make_shared<const Listeners>(std::move(newListeners));
    }

    // Calls all listeners that were registered when the call began, in the order in which they were added.
    void operator()(Args... args) const {
        const auto current = GetListeners();
        for (auto& [token, listener] : *current) listener(args...);
    }

private:
    using Listeners = std::map<Token, Listener>;

    std::shared_ptr<const Listeners> GetListeners() const {
        std::scoped_lock lock(mutex);
        return listeners;
    }

    mutable std::mutex mutex;
    std::shared_ptr<const Listeners> listeners = std::make_shared<const Listeners>();
    Token lastToken = 0;
};

}  // namespace Vantor::CommonSdk
