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

// A reward as most screens show it: a good with its amount or its time, which counts up when it grows, or a closed box.
class RewardItemCreator : public Engine::Component {
public:
    struct Look {
        bool showGlow = false;
        bool alwaysShowAmount = false;   // also of a single one
        std::string preText;             // before the amount
        std::string shadowColor;         // "#3a2410"; none: as authored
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

    // Several goods, as they stand beside each other: gold first, then lives without end.
    static std::vector<std::pair<GoodType, int>> Sort(const std::map<GoodType, int>& goods);

    // The texts between two amounts; the last is the new one.
    static std::vector<std::string> GetCountUp(int from, int to, const std::string& preText, bool isTime);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    static std::string Write(int value, const std::string& preText, bool isTime);
    void Reset();
    CommandLibrary::CommandEnumerator PlayAmountIncrease(std::vector<std::string> texts);

    Engine::Handle<RewardItemIcon> icon;
    Engine::Handle<Engine::Text> amountText;                          // its parent is the badge
    Engine::Handle<Engine::SceneObject> rewardBox, brandRewardBox;    // may be missing, as all below
    Engine::Handle<Engine::Image> boxShadow;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;

    GoodType type = GoodType::PowerUpBomb;
    std::optional<int> lastAmount;   // that was shown; it stays when the good changes
};

}  // namespace Corvex
