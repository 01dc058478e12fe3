#pragma once

#include <string>

namespace Corvex {

// Saves which tutorials the player has played. If a tutorial has a subtype, its name ends with it: "ContinueFTUEBomb".
class IPlayedFTUEs {
public:
    virtual ~IPlayedFTUEs() = default;

    virtual bool HasPlayedFTUE(const std::string& name) const = 0;
    virtual void AddPlayedFTUE(const std::string& name) = 0;
    virtual void SyncPlayedFTUEs() = 0;   // syncs all of the player's progress with the backend
};

}  // namespace Corvex
