#pragma once

#include <string>

#include "game/config/records/SmallSections.h"

namespace Corvex {

// Who may use which picture or frame: it has to be unlocked by what the player has reached, and then bought if it has a price.
class ProfileSelection {
public:
    static bool IsUnlockable(const ProfileSelectionData& data);   // others are never shown
    static bool IsUnlocked(const ProfileSelectionData& data);
    static bool IsBought(const ProfileSelectionData& data, bool ignoreGoldPrice = false);
    static bool IsUsed(const ProfileSelectionData& data);

    static void Use(const ProfileSelectionData& data);
    static std::string ExplainLock(const ProfileSelectionData& data);   // empty if it has none
};

}  // namespace Corvex
