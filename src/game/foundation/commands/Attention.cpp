#include "game/foundation/commands/Attention.h"

#include <algorithm>

namespace Corvex {

struct Attention::Hold {
    bool isByPlayer = false, endsWithPage = false, isOver = false;
    std::vector<CommandLibrary::Token> taken = {};
};

Attention Attention::Begin(Hold state) {
    const auto hold = std::make_shared<Hold>(std::move(state));
    std::erase_if(holds, [](const auto& each) { return each.expired(); });
    holds.push_back(hold);
    return Attention(hold);
}

void Attention::End(bool onAllPages) {
    for (const auto& each : std::vector(holds)) {   // a copy, because releasing tokens may change `holds`
        const Attention former(each.lock());
        if (former.IsOver() || !(former.hold->endsWithPage || onAllPages)) continue;
        former.hold->isOver = true;
        former.ReleaseKept();
    }
}

Attention Attention::Ask() { return Begin({}); }

Attention Attention::Take() {
    End(true);
    return Begin({.isByPlayer = true, .endsWithPage = true});
}

Attention Attention::TakeOnAllPages() {
    End(true);
    return Begin({.isByPlayer = true});
}

void Attention::Drop() { End(false); }

Attention::operator bool() const { return !IsOver() && (hold->isByPlayer || (!IsTaken() && isPlayerFree && isPlayerFree())); }

bool Attention::IsOver() const { return !hold || hold->isOver; }

bool Attention::IsTaken() {
    return std::ranges::any_of(holds, [](const auto& each) {
        const auto hold = each.lock();
        return hold && hold->isByPlayer && !hold->isOver;
    });
}

void Attention::Keep(CommandLibrary::Token taken) const {
    if (!IsOver()) hold->taken.push_back(std::move(taken));
}

void Attention::ReleaseKept() const {
    if (!hold) return;
    const auto all = std::exchange(hold->taken, {});
}

}  // namespace Corvex
