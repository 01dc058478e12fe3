#pragma once

#include "game/words/ChallengeType.h"

namespace Corvex {
class DailyChallengeSetting;
}

namespace Corvex::Zuzivaz {

// One of the three tasks of the day. What happens in a level counts only once the level has ended, so that undoing takes it
// back.
class Challenge {
public:
    explicit Challenge(int challengeLevel) : challengeLevel(challengeLevel) {}

    void Init(ChallengeType type, int goalAmount);
    void IncreaseProgress(ChallengeType type, int amount);
    void ApplyProgress();
    void TrackCurrentProgress() const;

    int GetChallengeLevel() const { return challengeLevel; }   // 0, 1 or 2: the hardest
    ChallengeType GetType() const;
    int GetGoalAmount() const;
    int GetCollected() const;
    bool GetDepleted() const;
    void SetDepleted(bool isDepleted);
    bool GetClaimed() const;
    bool IsReached() const { return GetCollected() >= GetGoalAmount(); }
    bool IsClaimable() const { return IsReached() && !GetClaimed(); }

private:
    friend class Challenges;

    DailyChallengeSetting& GetSetting() const;

    int challengeLevel;
    int cachedProgress = 0;
};

}  // namespace Corvex::Zuzivaz
