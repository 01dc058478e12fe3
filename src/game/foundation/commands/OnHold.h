#pragma once

#include "game/foundation/commands/Holders.h"

namespace CommandLibrary {

// What the player has, and a counter shows later, since it still flies there. Whoever lets it fly keeps a token, and it is counted
// with the last copy of that.
//
//     const Token flight = counter.Hold(3);
class OnHold {
public:
    [[nodiscard]] Token Hold(int added) {
        Add(added);
        return Token(count.get(), [count = count, added](void*) { *count -= added; });
    }
    void Add(int added) { *count += added; }   // until it is taken away again
    int GetCount() const { return *count; }

private:
    std::shared_ptr<int> count = std::make_shared<int>(0);   // tokens may outlive this
};

}  // namespace CommandLibrary
