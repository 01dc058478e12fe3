#pragma once

namespace Corvex {

// Who may steer a boat.
struct PlayerProfile {
    const char* name = "";
    int profileId = 0;   // of the picture

    static const PlayerProfile all[164];
};

}  // namespace Corvex
