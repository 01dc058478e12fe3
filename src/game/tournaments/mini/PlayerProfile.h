#pragma once

namespace Corvex {

// The name and picture of a computer-controlled opponent.
struct PlayerProfile {
    const char* name = "";
    int profileId = 0;   // ID of the picture

    static const PlayerProfile all[164];
};

}  // namespace Corvex
