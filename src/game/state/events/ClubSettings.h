#pragma once

#include <string>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

class UserSettings;

// Its rules are still to come: it is saved, and does nothing.
struct ClubSettings : Setting<> {
    explicit ClubSettings(UserSettings&) { SetName("club"); }
    bool HasClubsAccess() const { return false; }
    bool IsInClub() const { return false; }
    std::string GetClubName() const { return {}; }
    std::string GetClubId() const { return {}; }
};

}  // namespace Corvex
