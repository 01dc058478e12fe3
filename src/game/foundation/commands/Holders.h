#pragma once

#include <functional>
#include <memory>
#include <utility>

namespace CommandLibrary {

// Whatever lasts as long as somebody needs it: a map that is blocked, a sequence that runs. Everyone who needs it keeps a
// token, and it is over with the last one. A routine that keeps its token among its variables can't forget to give it back:
// it ends with the routine, whether that is done, stopped, or broken by an error.
//
//     const Token lock = map.Lock();
class Holders {
public:
    using Token = std::shared_ptr<void>;

    std::function<void(bool isHeld)> changed;

    Holders() = default;
    Holders(const Holders&) = delete;

    [[nodiscard]] Token Hold() {
        if (Token same = held.lock()) return same;
        const Token first(this, [changed = changed](void*) {   // it may outlive this
            if (changed) changed(false);
        });
        held = first;
        if (changed) changed(true);
        return first;
    }
    bool IsHeld() const { return !held.expired(); }

private:
    std::weak_ptr<void> held;
};

using Token = Holders::Token;

// A token for the length of an answer: whichever of its callbacks comes gives it back first.
//
//     const UntilAnswered spinner(popups.ShowSpinner());
//     backend->GetHallOfFameAsync({.onResult = spinner.Then(show), .onFailure = spinner.Then(explain)});
class UntilAnswered {
public:
    explicit UntilAnswered(Token token) : token(std::make_shared<Token>(std::move(token))) {}

    template <class Callback>
    auto Then(Callback callback) const {
        return [token = token, callback = std::move(callback)](const auto&... answer) {
            *token = nullptr;
            callback(answer...);
        };
    }

private:
    std::shared_ptr<Token> token;   // one for all callbacks, since nobody knows when those that aren't called go
};

}  // namespace CommandLibrary
