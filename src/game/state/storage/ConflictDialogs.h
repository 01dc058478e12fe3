#pragma once

#include <functional>
#include <string>

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// One of the two states from which the player can choose.
struct ProgressData {
    int maxWorld = 0, maxLevel = 0;
    int gold = 0;
    int blueStars = 0;
    std::string clubName;   // empty if the player isn't in a club
};

struct ProgressSelectData {
    ProgressData local, cloud;
    // If both callbacks are destroyed without a call, the question counts as unanswered.
    std::function<void()> onLocal, onCloud;
};

// Dialogs for conflicts between the player's state and the backend's copy. This base class is for games without a
// screen: it shows nothing and never answers.
class ConflictDialogs {
public:
    virtual ~ConflictDialogs() = default;

    virtual CommandLibrary::Token ShowSpinner() { return nullptr; }   // visible until the token is destroyed
    virtual void ShowMessage(const std::string& header, const std::string& text) {}
    virtual void AskYesNo(const std::string& headerKey, const std::string& text,
                          std::function<void(bool yes)> answered) {}
    virtual void ShowVersionUpdate() {}   // the player can't close this dialog

    // Asks immediately if `atOnce` is set, otherwise as soon as the player isn't busy.
    virtual void AskForProgress(const ProgressSelectData& data, bool atOnce) {}
};

}  // namespace Corvex
