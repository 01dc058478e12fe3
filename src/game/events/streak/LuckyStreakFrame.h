#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

// The lucky streak, shown before a level. A bar shows how many levels the player has won in a row, and which rewards that brings.
// In levels that don't count for the streak, a text says in which city the player has to win instead.
class LuckyStreakFrame : public Engine::Component {
public:
    void SetIsAvailable(bool isAvailable);
    void Reset(int level);          // shows the level without an animation
    void PlayIncrease(int level);   // animates the bar up to the level, after a delay of one second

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
    int luckyStreakLevel = 0;   // number of levels that the player has won in a row, as shown by the bar
    int maxStreak = 1;
};

}  // namespace Corvex::Zuzivaz
