#pragma once

#include <functional>
#include <string>

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// One of the two states between which the player chooses.
struct ProgressData {
    int maxWorld = 0, maxLevel = 0;
    int gold = 0;
    int blueStars = 0;
    std::string clubName;   // empty without a club
};

struct ProgressSelectData {
    ProgressData local, cloud;
    std::function<void()> onLocal, onCloud;   // once nobody holds these any more, the question has gone without an answer
};

// What the player sees when his state and the backend's differ. Without a screen he sees nothing, and no answer comes.
class ConflictDialogs {
public:
    virtual ~ConflictDialogs() = default;

    virtual CommandLibrary::Token ShowSpinner() { return nullptr; }   // until it has gone
    virtual void ShowMessage(const std::string& header, const std::string& text) {}
    virtual void AskYesNo(const std::string& headerKey, const std::string& text,
                          std::function<void(bool yes)> answered) {}
    virtual void ShowVersionUpdate() {}   // which can't be closed

    // At once, or as soon as nothing else goes on.
    virtual void AskForProgress(const ProgressSelectData& data, bool atOnce) {}
};

}  // namespace Corvex
