#include "game/foundation/commands/Attention.h"

#include <algorithm>

namespace Corvex {

struct Attention::State {
    bool isByPlayer = false, endsWithPage = false, isOver = false;
    std::vector<CommandLibrary::Token> tokens = {};
};

// Begins an activity, for example a lesson, which then asks its Attention whether it may go on. All copies of that object share one
// State. `states` lists the states of all activities, so that a later activity can end the earlier ones.
Attention Attention::Begin(State newState) {
    const auto shared = std::make_shared<State>(std::move(newState));
    std::erase_if(states, [](const auto& each) { return each.expired(); });   // no copies are left, so the activity has ended
    states.push_back(shared);
    return Attention(shared);
}

// Called when the player turns to something else. Ends the activities that have begun before, and releases what they have kept,
// such as locks of the map. If `onAllPages` is false, the player has only opened another page. Then only activities of the old page
// end.
void Attention::End(bool onAllPages) {
    for (const auto& each : std::vector(states)) {   // a copy, because releasing tokens may change `states`
        const Attention activity(each.lock());
        if (activity.IsOver()) continue;
        const bool mustEnd = onAllPages || activity.state->endsWithPage;
        if (!mustEnd) continue;
        activity.state->isOver = true;
        activity.ReleaseTokens();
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
    if (state->isByPlayer) return true;
    return !IsTaken() && isPlayerFree && isPlayerFree();
}

bool Attention::IsOver() const { return !state || state->isOver; }

// Returns true if the player has started something that isn't over yet.
bool Attention::IsTaken() {
    return std::ranges::any_of(states, [](const auto& each) {
        const auto state = each.lock();
        return state && state->isByPlayer && !state->isOver;
    });
}

void Attention::KeepUntilOver(CommandLibrary::Token token) const {
    if (!IsOver()) state->tokens.push_back(std::move(token));
}

void Attention::ReleaseTokens() const {
    if (!state) return;
    const auto released = std::exchange(state->tokens, {});   // `tokens` is already empty when the tokens are destroyed
}

}  // namespace Corvex
