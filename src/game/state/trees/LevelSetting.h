#pragma once

#include "game/config/liveops/TournamentData.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/trees/TournametScoreSetting.h"

namespace Corvex {

class WorldSetting;

// What is known of one level, whose index is that within its city. It is sent and written only once it has been won.
class LevelSetting : public IndexedSetting {
public:
    explicit LevelSetting(WorldSetting& world);

    WorldSetting& GetWorld() const { return world; }
    bool GetUnlocked();
    bool IsFirstTime() const { return GetMaxScore() < 0 && GetLoses() == 0; }

    PROPERTY(int, MaxScore, maxScore)   // -1: never won
    PROPERTY(int, Retries, retries)     // since the last win
    PROPERTY(int, Loses, loses)
    PROPERTY(int, WinCount, winCount)
    int GetStarCount();
    void SetStarCount(int count);

    void Won(int score, int starCount, int absLevelNumber, bool isTileSetMode);

    // Each tournament counts levels in its own way: blue stars, the tries until the first win, or stars at the end of
    // content.
    TournametScoreSetting& GetTournametScore(TournamentTypes type) { return tournamentScores[static_cast<int>(type)]; }
    bool HasTournametScore(TournamentTypes type) const { return tournamentScores.Has(static_cast<int>(type)); }

    bool IsModified() const override { return GetMaxScore() > 0 && IndexedSetting::IsModified(); }
    bool IsModifiedLocally() const override { return GetMaxScore() > 0 && IndexedSetting::IsModifiedLocally(); }

private:
    void CountStars(TournamentTypes type, bool doesCount, int stars);

    WorldSetting& world;
    Setting<int> maxScore{"maxscore", -1};
    Setting<bool> starred{"starred", false};   // how three stars were once kept
    Setting<int> retries{"retries", 0};
    Setting<int> loses{"loses", 0};
    Setting<int> winCount{"winCount", 0};
    Setting<int> starCount{"starCount", 0};
    SettingsDict<TournametScoreSetting> tournamentScores{"tournamentScores"};   // by the number of their type
};

}  // namespace Corvex
