#include "game/foundation/commands/Attention.h"

#include <algorithm>

namespace Corvex {

// Something that happens on the map, for example a lesson. Its Attention tells it whether it may go on.
struct Attention::Activity {
    bool isByPlayer = false, endsWithPage = false, isOver = false;
    std::vector<CommandLibrary::Token> tokens = {};   // for example the token that locks the map
};

// Adds an activity to the current ones, and returns its Attention.
Attention Attention::Begin(Activity newActivity) {
    const auto activity = std::make_shared<Activity>(std::move(newActivity));
    std::erase_if(activities, [](const auto& each) { return each.expired(); });   // these have ended by themselves
    activities.push_back(activity);   // lets End() find it
    return Attention(activity);
}

// Called when the player turns to something else. Ends the current activities, and releases their tokens, for example one that
// locks the map. If the player has only opened another page (`onAllPages` is false), activities that don't belong to a page go on.
void Attention::End(bool onAllPages) {
    for (const auto& each : std::vector(activities)) {   // a copy, because releasing tokens may change `activities`
        const auto activity = each.lock();
        if (!activity || activity->isOver) continue;
        const bool mustEnd = onAllPages || activity->endsWithPage;
        if (!mustEnd) continue;
        activity->isOver = true;
        Attention(activity).ReleaseTokens();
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
    if (activity->isByPlayer) return true;
    return !IsTaken() && isPlayerFree && isPlayerFree();
}

bool Attention::IsOver() const { return !activity || activity->isOver; }

// Returns true if the player has started something that isn't over yet.
bool Attention::IsTaken() {
    return std::ranges::any_of(activities, [](const auto& each) {
        const auto activity = each.lock();
        return activity && activity->isByPlayer && !activity->isOver;
    });
}

void Attention::KeepUntilOver(CommandLibrary::Token token) const {
    if (!IsOver()) activity->tokens.push_back(std::move(token));
}

void Attention::ReleaseTokens() const {
    if (!activity) return;
    const auto released = std::exchange(activity->tokens, {});   // `tokens` is already empty when the tokens are destroyed
}

}  // namespace Corvex
