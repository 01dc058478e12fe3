#pragma once

#include "game/state/trees/WorldSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// Where players go who have finished all cities: a city without a plan, whose levels belong to a tournament.
class EOCWorldSetting : public WorldSetting {
public:
    explicit EOCWorldSetting(UserProgress& userProgress);

    int GetWorldId() const override { return WorldLevelIndex::endOfContentWorld; }
    const City* GetCity() const override { return nullptr; }
    bool GetUnlocked() override;                   // this is where he plays
    bool IsOpen();                                 // or may go back to, until he has won a level of the city that has come out

    Setting<int>& GetEOCLevelIndex() { return eocLevelIndex; }
    Setting<int>& GetEOCTournamentId() { return eocTournamentId; }
    Setting<int>& GetEOCWonLevels() { return eocWonLevels; }

    int GetNumberOfTournamentPlayed() const;   // one a week, since the last city came out

protected:
    const City* GetLastCity() const override;

private:
    Setting<int> eocLevelIndex{"eocLevelIndex", 0};
    Setting<int> eocTournamentId{"eocTournamentId", -1};
    Setting<int> eocWonLevels{"eocWonLevels", 0};
};

}  // namespace Corvex
