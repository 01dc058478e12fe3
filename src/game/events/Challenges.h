#pragma once

#include <memory>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

enum class ChallengeType;

class Challenge {
public:
    bool GetClaimed() const { return false; }
};

// The tasks of the day are still to come.
class Challenges : public Engine::Component {
public:
    std::vector<std::shared_ptr<Challenge>> dailyChallenges;
    Engine::Event<> dailyChallengesChanged;

    void IncreaseProgress(ChallengeType type, int amount) {}
    void IncreaseSpinWheelStars(int amount) {}
    void ApplyDailyChallengeProgress() {}
    void TrackDailyChallengeProgresses() {}   // tells analytics of those that are open
};

}  // namespace Corvex::Zuzivaz
