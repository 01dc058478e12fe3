#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/words/GoodType.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// Returns the name of a tutorial's class. A forward declaration of the class is enough. Don't rename these classes: saved games
// and the configuration contain their names.
template <class FTUE>
std::string GetFTUEName() {
    std::string_view text = __PRETTY_FUNCTION__;   // "… [FTUE = Corvex::TeddyFTUE]"
    text.remove_suffix(1);
    return std::string(text.substr(text.find_last_of(" :") + 1));
}

// Knows in which level each tutorial starts. Players can use what a tutorial introduces from that level on. The configuration can
// move a tutorial to another level.
class FTUEData {
public:
    FTUEData();

    bool HasFTUE(std::string_view ftue, WorldLevelIndex level) const;
    bool HasAnyFTUE(WorldLevelIndex level) const;
    WorldLevelIndex GetLevelIndex(std::string_view ftue) const;   // the game's first level if `ftue` has no level
    // Returns true if `level` comes after the level in which `ftue` starts, or if `ftue` isn't bound to a level.
    bool IsAfterLevelOf(std::string_view ftue, WorldLevelIndex level) const;
    std::map<WorldLevelIndex, std::vector<std::string>> GetFtueDict() const;

    WorldLevelIndex GetGoodFtueIndex(GoodType type) const;            // the level whose tutorial introduces the good
    static WorldLevelIndex GetProfileFTUEIndex() { return {0, 9}; }   // ProfileFTUE can start from this level on

private:
    struct FTUETuple {
        std::string ftue;
        WorldLevelIndex level;
    };

    const std::vector<FTUETuple>& GetUpToDateFtues() const;

    mutable std::vector<FTUETuple> ftues;   // use GetUpToDateFtues(), which first applies the configuration's changes
};

}  // namespace Corvex
