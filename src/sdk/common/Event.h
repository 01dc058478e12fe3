#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

namespace Vantor::CommonSdk {

// An event of the SDKs, to which any thread may listen. Unlike with the engine's own, an error of a listener ends the
// raising and reaches whoever raised.
template <class... Args>
class Event {
public:
    using Listener = std::function<void(Args...)>;
    using Token = std::uint64_t;

    Token Add(Listener listener) {
        std::scoped_lock lock(mutex);
        auto changed = *listeners;
        changed.emplace(++lastToken, std::move(listener));
        listeners = std::make_shared<const Listeners>(std::move(changed));
        return lastToken;
    }
    void Remove(Token token) {
        std::scoped_lock lock(mutex);
        auto changed = *listeners;
        changed.erase(token);
        listeners = std::make_shared<const Listeners>(std::move(changed));
    }

    // Calls those that were present when it began, in the order in which they came.
    void operator()(Args... args) const {
        const auto present = GetPresent();
        for (auto& [token, listener] : *present) listener(args...);
    }

private:
    using Listeners = std::map<Token, Listener>;

    std::shared_ptr<const Listeners> GetPresent() const {
        std::scoped_lock lock(mutex);
        return listeners;
    }

    mutable std::mutex mutex;
    std::shared_ptr<const Listeners> listeners = std::make_shared<const Listeners>();
    Token lastToken = 0;
};

}  // namespace Vantor::CommonSdk
