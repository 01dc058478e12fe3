#pragma once

#include "game/foundation/commands/Holders.h"

namespace CommandLibrary {

// Counts items that the player already has, but that the counter on the screen doesn't show yet because they are still
// flying towards it. The animation keeps a token. When the last copy of the token is destroyed, the counter shows the
// items.
//
//     const Token flight = counter.Hold(3);
class PendingAmount {
public:
    [[nodiscard]] Token Hold(int added) {
        Add(added);
        return Token(count.get(), [count = count, added](void*) { *count -= added; });
    }
    void Add(int added) { *count += added; }   // without a token; subtract the same amount later
    int GetCount() const { return *count; }

private:
    std::shared_ptr<int> count = std::make_shared<int>(0);   // shared, because tokens may outlive this object
};

}  // namespace CommandLibrary
