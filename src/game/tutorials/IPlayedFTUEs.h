#pragma once

#include <string>

namespace Corvex {

// Remembers which tutorials the player has had, by their names. Some teach several things, one at a time: their names end
// with the thing, as in "ContinueFTUEBomb".
class IPlayedFTUEs {
public:
    virtual ~IPlayedFTUEs() = default;

    virtual bool HasPlayedFTUE(const std::string& name) const = 0;
    virtual void AddPlayedFTUE(const std::string& name) = 0;
    virtual void SyncPlayedFTUEs() = 0;   // with the player's copy at the backend
};

}  // namespace Corvex
