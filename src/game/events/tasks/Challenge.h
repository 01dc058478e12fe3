#pragma once

#include "game/words/ChallengeType.h"

namespace Corvex {
class DailyChallengeSetting;
}

namespace Corvex::Zuzivaz {

// One of the three daily tasks. Progress that the player makes in a level is only saved when the level ends. If
// the player undoes a move before that, the progress from that move is subtracted again.
class Challenge {
public:
    explicit Challenge(int difficulty) : difficulty(difficulty) {}

    void Init(ChallengeType type, int goalAmount);
    void IncreaseProgress(ChallengeType type, int amount);
    void ApplyProgress();
    void TrackCurrentProgress() const;

    int GetDifficulty() const { return difficulty; }   // from 0 for the easiest task to 2 for the hardest
    ChallengeType GetType() const;
    int GetGoalAmount() const;
    int GetCollected() const;
    bool IsDayOver() const;
    void SetDayOver();
    bool GetClaimed() const;
    bool IsReached() const { return GetCollected() >= GetGoalAmount(); }
    bool IsClaimable() const { return IsReached() && !GetClaimed(); }

private:
    friend class Challenges;

    DailyChallengeSetting& GetSetting() const;

    int difficulty;
    int unsavedProgress = 0;
};

}  // namespace Corvex::Zuzivaz
