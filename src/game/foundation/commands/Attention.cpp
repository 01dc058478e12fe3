#include "game/foundation/commands/Attention.h"

#include <algorithm>

namespace Corvex {

struct Attention::Hold {
    bool isHis = false, isOfPage = false, isOver = false;
    std::vector<CommandLibrary::Token> taken = {};
};

Attention Attention::Begin(Hold its) {
    const auto hold = std::make_shared<Hold>(std::move(its));
    std::erase_if(holds, [](const auto& each) { return each.expired(); });
    holds.push_back(hold);
    return Attention(hold);
}

void Attention::End(bool onAllPages) {
    for (const auto& each : std::vector(holds)) {   // what is given back may have consequences
        const Attention former(each.lock());
        if (former.IsOver() || !(former.hold->isOfPage || onAllPages)) continue;
        former.hold->isOver = true;
        former.GiveBack();
    }
}

Attention Attention::Ask() { return Begin({}); }

Attention Attention::Take() {
    End(true);
    return Begin({.isHis = true, .isOfPage = true});
}

Attention Attention::TakeOnAllPages() {
    End(true);
    return Begin({.isHis = true});
}

void Attention::Drop() { End(false); }

Attention::operator bool() const { return !IsOver() && (hold->isHis || (!IsTaken() && isPlayerFree && isPlayerFree())); }

bool Attention::IsOver() const { return !hold || hold->isOver; }

bool Attention::IsTaken() {
    return std::ranges::any_of(holds, [](const auto& each) {
        const auto hold = each.lock();
        return hold && hold->isHis && !hold->isOver;
    });
}

void Attention::Keep(CommandLibrary::Token taken) const {
    if (!IsOver()) hold->taken.push_back(std::move(taken));
}

void Attention::GiveBack() const {
    if (!hold) return;
    const auto all = std::exchange(hold->taken, {});
}

}  // namespace Corvex
