#pragma once

#include "game/config/liveops/TournamentData.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/trees/TournametScoreSetting.h"

namespace Corvex {

class WorldSetting;

// The player's results in a level. The index is the level's position in its city. Levels that were never won are neither
// saved nor synced.
class LevelSetting : public IndexedSetting {
public:
    explicit LevelSetting(WorldSetting& world);

    WorldSetting& GetWorld() const { return world; }
    bool GetUnlocked();
    bool IsFirstTime() const { return GetMaxScore() < 0 && GetLoses() == 0; }

    PROPERTY(int, MaxScore, maxScore)   // -1 if the level was never won
    PROPERTY(int, Retries, retries)     // since the last win
    PROPERTY(int, Loses, loses)
    PROPERTY(int, WinCount, winCount)
    int GetStarCount();
    void SetStarCount(int count);

    void Won(int score, int stars, int absLevelNumber, bool isTileSetMode);

    // Each type of tournament counts something different: blue stars, attempts until the first win, or Lantern Festival stars.
    TournametScoreSetting& GetTournamentScore(TournamentTypes type) { return tournamentScores[static_cast<int>(type)]; }
    bool HasTournamentScore(TournamentTypes type) const { return tournamentScores.Has(static_cast<int>(type)); }

    bool IsModified() const override { return GetMaxScore() > 0 && IndexedSetting::IsModified(); }
    bool IsModifiedLocally() const override { return GetMaxScore() > 0 && IndexedSetting::IsModifiedLocally(); }

private:
    bool CanPassGateBefore();
    bool IsUnlockedByOpenGates();
    void SaveAttempts();
    void CountStars(TournamentTypes type, int stars);

    WorldSetting& world;
    Setting<int> maxScore{"maxscore", -1};
    Setting<bool> starred{"starred", false};   // older versions used this for three stars
    Setting<int> retries{"retries", 0};
    Setting<int> loses{"loses", 0};
    Setting<int> winCount{"winCount", 0};
    Setting<int> starCount{"starCount", 0};
    SettingsDict<TournametScoreSetting> tournamentScores{"tournamentScores"};   // the key is the number of the tournament type
};

}  // namespace Corvex
