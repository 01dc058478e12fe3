#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/words/GoodType.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// The name of a tutorial's class, which is what saved games, the configuration and the table below know it by. Declaring
// the class is enough.
template <class FTUE>
std::string GetFTUEName() {
    std::string_view text = __PRETTY_FUNCTION__;   // "… [FTUE = Corvex::TeddyFTUE]"
    text.remove_suffix(1);
    return std::string(text.substr(text.find_last_of(" :") + 1));
}

// Which tutorial belongs to which level: there it starts, and what it introduces can be used from there on. The
// configuration may move one for some players; it then stays in its new place until the game ends.
class FTUEData {
public:
    FTUEData();

    bool HasFTUE(std::string_view ftue, WorldLevelIndex level) const;
    bool HasAnyFTUE(WorldLevelIndex level) const;
    WorldLevelIndex GetLevelIndex(std::string_view ftue) const;                  // the first of all if it has none
    bool IsOverFTUELevel(std::string_view ftue, WorldLevelIndex level) const;    // always, if it has none
    std::map<WorldLevelIndex, std::vector<std::string>> GetFtueDict() const;

    WorldLevelIndex GetGoodFtueIndex(GoodType type) const;                       // where a good is introduced
    static WorldLevelIndex GetProfileFTUEIndex() { return {0, 9}; }              // it waits for a map that is quiet

private:
    struct FTUETuple {
        std::string ftue;
        WorldLevelIndex wLIndex;
    };

    const std::vector<FTUETuple>& GetFtues() const;   // as the configuration has them now

    mutable std::vector<FTUETuple> ftues;
};

}  // namespace Corvex
