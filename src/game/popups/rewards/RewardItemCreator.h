#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/Canvas.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/RewardItemIcon.h"

namespace Corvex {

// Shows a reward: either a good with its amount or duration, or a closed box. If UpdateAmount() increases the amount, the
// text counts up. Most screens show rewards with this class.
class RewardItemCreator : public Engine::Component {
public:
    struct Look {
        bool showGlow = false;
        bool alwaysShowAmount = false;   // even if the amount is 1
        std::string preText;             // written before the amount
        std::string shadowColor;         // for example "#3a2410"; if empty, the template's colour is used
    };
    void CreateReward(GoodType newType, int amount) { CreateReward(newType, amount, Look()); }
    void CreateReward(GoodType newType, int amount, const Look& look);
    void UpdateAmount(int value, const std::string& preText = {}, bool isTime = false);
    void CreateBox(bool isBrandReward, const std::string& colorHex = {});

    void FadeIn();
    float GetAlpha() const { return canvasGroup ? canvasGroup->alpha : 1; }
    void SetAlpha(float alpha) {
        if (canvasGroup) canvasGroup->alpha = alpha;
    }

    GoodType GetGoodType() const { return type; }

    // Sorts goods for display: gold first, then unlimited lives, then all others.
    static std::vector<std::pair<GoodType, int>> Sort(const std::map<GoodType, int>& goods);

    // Returns the texts that are shown one after another while the amount counts up.
    static std::vector<std::string> GetCountUp(int from, int to, const std::string& preText, bool isTime);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    static std::string FormatAmount(int value, const std::string& preText, bool isTime);   // isTime: `value` is in minutes
    void Reset();
    CommandLibrary::CommandEnumerator ShowTextsInTurn(std::vector<std::string> texts);

    Engine::Handle<RewardItemIcon> icon;
    Engine::Handle<Engine::Text> amountText;                          // the parent object is the background of the text
    Engine::Handle<Engine::SceneObject> rewardBox, brandRewardBox;    // may be null, like all handles below
    Engine::Handle<Engine::Image> boxShadow;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;

    GoodType type = GoodType::PowerUpBomb;
    std::optional<int> lastAmount;   // the last displayed amount, even if it belonged to a different good
    Engine::RunningRoutine countUp;
};

}  // namespace Corvex
