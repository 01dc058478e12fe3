#pragma once

#include <functional>
#include <utility>

#include "engine/core/Barrier.h"

namespace Corvex {

// Undoes a change to the game: calls `undo` in End(), or at the latest when the Scope is destroyed. So the change is undone even
// if the script that made it is interrupted.
class [[nodiscard]] Scope {
public:
    Scope() = default;
    explicit Scope(std::function<void()> undo) : undo(std::move(undo)) {}
    Scope(Scope&& other) noexcept : undo(std::exchange(other.undo, nullptr)) {}
    Scope& operator=(Scope&& other) noexcept {
        End();
        undo = std::exchange(other.undo, nullptr);
        return *this;
    }
    ~Scope() {
        Engine::Guard([this] { End(); }, "while undoing a lesson's change");   // a destructor mustn't throw
    }

    void End() {
        if (const auto action = std::exchange(undo, nullptr)) action();
    }

private:
    std::function<void()> undo;
};

}  // namespace Corvex
