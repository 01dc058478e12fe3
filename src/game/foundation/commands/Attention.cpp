#include "game/foundation/commands/Attention.h"

#include <algorithm>

namespace Corvex {

struct Attention::Hold {
    bool isByPlayer = false, endsWithPage = false, isOver = false;
    std::vector<CommandLibrary::Token> taken = {};
};

// An attention tells a task whether it may go on, or whether the player has turned to something else. All copies of an attention
// share a `Hold` with its state. `holds` lists the states of all attentions, so that a later one can end the earlier ones.
Attention Attention::Begin(Hold state) {
    const auto newHold = std::make_shared<Hold>(std::move(state));   // `holds` doesn't keep it alive
    std::erase_if(holds, [](const auto& each) { return each.expired(); });
    holds.push_back(newHold);
    return Attention(newHold);
}

// Called when the player turns to something else. Ends what they have started before, and releases its tokens, such as locks of the
// map. If `onAllPages` is false, the player has only opened another page. Then only what belongs to the old page (`endsWithPage`)
// ends.
void Attention::End(bool onAllPages) {
    for (const auto& each : std::vector(holds)) {   // a copy, because releasing tokens may change `holds`
        const Attention earlier(each.lock());
        if (earlier.IsOver()) continue;
        const bool mustEnd = onAllPages || earlier.hold->endsWithPage;
        if (!mustEnd) continue;
        earlier.hold->isOver = true;
        earlier.ReleaseKept();
    }
}

Attention Attention::IfPlayerIsFree() { return Begin({}); }

Attention Attention::TakeFromOthers() {
    End(/*onAllPages=*/true);
    return Begin({.isByPlayer = true, .endsWithPage = true});
}

Attention Attention::TakeOnAllPages() {
    End(/*onAllPages=*/true);
    return Begin({.isByPlayer = true});
}

void Attention::Drop() { End(/*onAllPages=*/false); }

// True as long as the player hasn't turned to something else. What starts by itself also has to wait until they aren't busy.
Attention::operator bool() const {
    if (IsOver()) return false;
    if (hold->isByPlayer) return true;
    return !IsTaken() && isPlayerFree && isPlayerFree();
}

bool Attention::IsOver() const { return !hold || hold->isOver; }

// Returns true if the player has started something that isn't over yet.
bool Attention::IsTaken() {
    return std::ranges::any_of(holds, [](const auto& each) {
        const auto hold = each.lock();
        return hold && hold->isByPlayer && !hold->isOver;
    });
}

void Attention::KeepUntilOver(CommandLibrary::Token taken) const {
    if (!IsOver()) hold->taken.push_back(std::move(taken));
}

void Attention::ReleaseKept() const {
    if (!hold) return;
    const auto released = std::exchange(hold->taken, {});   // `taken` is already empty when the tokens are destroyed
}

}  // namespace Corvex
