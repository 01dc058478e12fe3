#pragma once

#include <optional>

namespace Corvex {

class ITournament;

// Changes in the player's progress after a won level or an opened gate. The level map shows them.
struct ProgressStruct {
    static constexpr int landmarkCount = 6;

    bool newLevelUnlocked = false, newWorldUnlocked = false;
    bool didLoadDifferentProgress = false;
    bool playedTileSetEventLevel = false, isEOCLevel = false;

    bool hasGateProgress = false;
    int unlockedGateIndex = 0;
    bool closedGateReached = false;   // the furthest level is directly before a closed gate
    bool closedGateReachedJustNow = false;
    int closedGateReachedIndex = 0;

    int starCountOld = 0, starCountNew = 0;
    int blueStarCountOld = 0;
    const ITournament* blueStarTournament = nullptr;
    std::optional<int> firstWinsRetryCount, firstWinsScore;
    int missingSouvenireCountOld = 0, missingSouvenireCountNew = 0;
    int piggyBankCoinsOld = 0, piggyBankCoinsNew = 0;
    bool hasLandmarkProgress = false;
    int unlockedLandmarkIndex = 0;

    int GetUnlockedLandmarkIndex() const;
    void SetUnlockedLandmarkIndex(int index);

    bool HasLevelProgress() const { return newLevelUnlocked || newWorldUnlocked; }
    bool HasStarProgress() const { return starCountOld < starCountNew; }
    bool HasBlueStarProgress() const;
    bool HasSouvenireProgress() const { return missingSouvenireCountNew < missingSouvenireCountOld; }
    bool HasAnyProgress() const;

    void ApplyLevelProgress(const ProgressStruct& other);
};

}  // namespace Corvex
