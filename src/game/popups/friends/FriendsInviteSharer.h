#pragma once

#include <string>

#include "game/config/records/ExperimentRecords.h"

namespace Corvex {

// Invites friends who don't play yet, by whatever app the player writes to them with.
class FriendsInviteSharer {
public:
    static void ShareInvite();
};

std::string GetExperimentLink(std::string ConfigurationDelta::*link);   // empty if no experiment sets it

}  // namespace Corvex
