#pragma once

#include <string>

#include "game/config/records/ExperimentRecords.h"

namespace Corvex {

// Opens the device's share dialog, so that the player can invite friends with any app.
class FriendsInviteSharer {
public:
    static void ShareInvite();
};

// Returns a link that an experiment has set, or an empty text.
std::string GetExperimentLink(std::string ConfigurationDelta::*link);

}  // namespace Corvex
