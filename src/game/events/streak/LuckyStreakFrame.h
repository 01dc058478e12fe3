#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

// The lucky streak before a level: a bar that grows with each win, and what it brings. Or, where wins don't count, in which
// city they would.
class LuckyStreakFrame : public Engine::Component {
public:
    void SetIsAvailable(bool isAvailable);
    void Reset(int level);           // stands there at once
    void PlayIncrease(int level);    // later, before the player's eyes

    void Describe(Engine::Fields& fields) override;

private:
    struct Reward {
        Engine::Handle<Engine::Image> image;
        int requiredWins = 0;
    };

    void ShowRewards();
    float GetFill(int level) const;

    Engine::Handle<Engine::SceneObject> availableGO, unavailableGO;
    Engine::Handle<Engine::Text> unavailableText;
    Engine::Handle<Engine::Image> bar;
    std::vector<Engine::Handle<Engine::Image>> rewardImages;
    std::vector<Reward> rewards;
    int luckyStreakLevel = 0, maxStreak = 1;
};

}  // namespace Corvex::Zuzivaz
