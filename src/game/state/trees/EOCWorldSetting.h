#pragma once

#include "game/state/trees/WorldSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// The Lantern Festival, for players who have finished all cities. It isn't a city of the configuration: its levels
// belong to a tournament.
class EOCWorldSetting : public WorldSetting {
public:
    explicit EOCWorldSetting(UserProgress& userProgress);

    int GetWorldId() const override { return WorldLevelIndex::endOfContentWorld; }
    const City* GetCity() const override { return nullptr; }
    bool GetUnlocked() override;                   // true if the player has no other city to play in
    // Like GetUnlocked(), but stays true after a new city was released, until the player wins the city's first level.
    bool CanBeVisited();

    Setting<int>& GetEOCLevelIndex() { return eocLevelIndex; }
    Setting<int>& GetEnteredTournamentId() { return eocTournamentId; }
    Setting<int>& GetEOCWonLevels() { return eocWonLevels; }

    int CountTournamentsSinceLastCity() const;   // one per week since the last city was released

protected:
    const City* GetPreviousCity() const override;

private:
    Setting<int> eocLevelIndex{"eocLevelIndex", 0};
    Setting<int> eocTournamentId{"eocTournamentId", -1};
    Setting<int> eocWonLevels{"eocWonLevels", 0};
};

}  // namespace Corvex
