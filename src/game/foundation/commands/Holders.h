#pragma once

#include <functional>
#include <memory>
#include <utility>

namespace CommandLibrary {

// Keeps something in effect as long as anybody holds a token, for example a lock on the map. The effect ends when the
// last token is destroyed. So a routine that stores its token in a local variable can't forget to release it: the token
// is destroyed with the routine, even if the routine is stopped or throws.
//
//     const Token lock = map.Lock();
class Holders {
public:
    using Token = std::shared_ptr<void>;

    std::function<void(bool isHeld)> changed;

    Holders() = default;
    Holders(const Holders&) = delete;

    // Starts the effect, or prolongs it if it has already started. It lasts until the last copy of the token is destroyed.
    [[nodiscard]] Token Hold() {
        if (Token same = held.lock()) return same;
        // Ends the effect when the last copy of the token is destroyed. Copies `changed`, because tokens may outlive this object.
        const auto endEffect = [changed = changed](void*) {
            if (changed) changed(false);
        };
        const Token first(this, endEffect);   // a shared pointer that calls endEffect() instead of deleting `this`
        held = first;
        if (changed) changed(true);
        return first;
    }
    bool IsHeld() const { return !held.expired(); }

private:
    std::weak_ptr<void> held;
};

using Token = Holders::Token;

// Keeps a token until an answer arrives. The token is released by the first callback that is called.
//
//     const UntilAnswered spinner(popups.ShowSpinner());
//     backend->GetHallOfFameAsync({.onResult = spinner.Then(show), .onFailure = spinner.Then(explain)});
class UntilAnswered {
public:
    explicit UntilAnswered(Token token) : token(std::make_shared<Token>(std::move(token))) {}

    // Call this for each callback of a request, for example to the server. While the game waits for the answer, the token keeps
    // something in effect, such as a spinner on the screen. The returned callback ends that, and then calls `callback`.
    template <class Callback>
    auto Then(Callback callback) const {
        return [sharedToken = token, callback = std::move(callback)](const auto&... answer) {
            *sharedToken = nullptr;   // releases the token, although the other callbacks of the request still exist
            callback(answer...);
        };
    }

private:
    std::shared_ptr<Token> token;   // shared by all callbacks, so that the first call can release the token for all of them
};

}  // namespace CommandLibrary
