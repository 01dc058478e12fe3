#include "game/state/trees/ProgressStruct.h"

#include <algorithm>

#include "game/foundation/logging/Assert.h"
#include "game/state/ports/ITournaments.h"

namespace Corvex {

using Assertions::Assert;

int ProgressStruct::GetUnlockedLandmarkIndex() const {
    Assert::IsTrue(unlockedLandmarkIndex >= 0 && unlockedLandmarkIndex < landmarkCount,
                   "unlockedLandmarkIndex >= 0 && unlockedLandmarkIndex < 6");
    return unlockedLandmarkIndex;
}

void ProgressStruct::SetUnlockedLandmarkIndex(int index) {
    Assert::IsTrue(index >= 0 && index < landmarkCount, "value >= 0 && value < 6");
    unlockedLandmarkIndex = index;
}

bool ProgressStruct::HasBlueStarProgress() const {
    return blueStarTournament && blueStarTournament->CanParticipate() && blueStarCountOld < starCountNew;
}

bool ProgressStruct::HasAnyProgress() const {
    return HasLevelProgress() || HasStarProgress() || HasBlueStarProgress() || HasSouvenireProgress() ||
           hasGateProgress;
}

// Adds the levels, cities and gates that the player has reached according to `other`. For example, this object says that they have
// opened a gate, and `other` says that this has unlocked the next level.
void ProgressStruct::ApplyLevelProgress(const ProgressStruct& other) {
    newLevelUnlocked |= other.newLevelUnlocked;
    newWorldUnlocked |= other.newWorldUnlocked;
    closedGateReached |= other.closedGateReached;
    closedGateReachedIndex = std::max(closedGateReachedIndex, other.closedGateReachedIndex);
}

}  // namespace Corvex
