#include "game/foundation/commands/Attention.h"

#include <algorithm>

namespace Corvex {

// Something that happens on the map, for example a lesson. Its Attention tells it whether it may go on.
struct Attention::Activity {
    bool isByPlayer = false, isOver = false;
    std::vector<CommandLibrary::Token> tokens = {};   // for example the token that locks the map

    // A token keeps something in effect as long as it exists. So this unlocks the map, for example.
    void ReleaseTokens() {
        const auto released = std::exchange(tokens, {});   // `tokens` is already empty when the tokens are destroyed
    }
};

// Called when something starts on the map, for example a tutorial, or the reaction to a tapped button. The returned Attention tells
// it whether it may go on, or whether the player has turned to something else.
Attention Attention::Begin(Activity newActivity) {
    const auto activity = std::make_shared<Activity>(std::move(newActivity));
    std::erase_if(activities, [](const auto& each) { return each.expired(); });   // these have ended by themselves
    activities.push_back(activity);   // lets End() find it
    return Attention(activity);
}

// Called when the player turns to something else. Ends what happens on the map, for example a tutorial, and also what that keeps in
// effect, for example a lock on the map. If the player has only opened another page, `onAllPages` is false. Then only ends what the
// player has started on the old page.
void Attention::End(bool onAllPages) {
    const auto currentActivities = activities;   // a copy, because releasing tokens may change the original
    for (const auto& each : currentActivities) {
        const auto activity = each.lock();
        if (!activity || activity->isOver) continue;
        const bool mustEnd = onAllPages || activity->isByPlayer;
        if (!mustEnd) continue;
        activity->isOver = true;
        activity->ReleaseTokens();
    }
}

Attention Attention::IfPlayerIsFree() { return Begin({}); }

Attention Attention::TakeFromOthers() {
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
    if (activity) activity->ReleaseTokens();
}

}  // namespace Corvex
