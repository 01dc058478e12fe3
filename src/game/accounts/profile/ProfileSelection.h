#pragma once

#include <string>

#include "game/config/records/SmallSections.h"

namespace Corvex {

// Decides which pictures and frames the player may use. The player's progress must have unlocked them. If they have a
// price, the player must also buy them.
class ProfileSelection {
public:
    static bool IsUnlockable(const ProfileSelectionData& data);   // if false, the entry is never shown
    static bool IsUnlocked(const ProfileSelectionData& data);
    static bool IsFreeOrBought(const ProfileSelectionData& data);
    static bool IsUsed(const ProfileSelectionData& data);

    static void Use(const ProfileSelectionData& data);
    static std::string ExplainLock(const ProfileSelectionData& data);   // empty if the entry is always unlocked
};

}  // namespace Corvex
