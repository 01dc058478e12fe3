#pragma once

#include <functional>
#include <utility>

#include "engine/core/Barrier.h"

namespace Corvex {

// Undoes a change when it ends, at the latest with its script, however that ends.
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
        Engine::Guard([this] { End(); }, "at the end of a lesson");   // which may be that of the whole game
    }

    void End() {
        if (const auto action = std::exchange(undo, nullptr)) action();
    }

private:
    std::function<void()> undo;
};

}  // namespace Corvex
