#include "game/config/liveops/MicroEvent.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

// A micro event is a small task with a reward, or a discount. Returns false if its configuration has a mistake. Then it doesn't
// appear in the game, and the log tells the reason. If there are several warnings, only the first one is right, because the others
// appear after any mistake.
bool MicroEvent::IsValid() const {
    auto* document = FindConfiguration();
    const bool canCheckBundles = document && !document->bundles.empty();   // rewards are bundles of goods
    const auto exists = [&](const std::string& bundleId) { return document->GetBundleById(bundleId).has_value(); };
    // If the player buys something expensive during the event, it can get another reward and another look (skin). `minTier` says
    // how expensive the purchase must be.
    const bool canBeUpgraded = minTier > 0;
    bool isValid = true;

    if (goal) {
        const std::string& reward = goal->rewardBundleId;
        const std::string& upgradedReward = goal->upgradedRewardBundleId;
        isValid = goal->goal.has_value();   // empty if this version of the game doesn't know the kind of task
        if (canCheckBundles && !reward.empty()) isValid &= exists(reward);
        if (canCheckBundles && !upgradedReward.empty() && canBeUpgraded) isValid &= exists(upgradedReward);
        Assert::IsTrue(isValid,
                       "MicroEvent " + id + " is not valid, because of bundles:" + reward + "," + upgradedReward);
    }
    const bool isVisible = showPopup || showIcon;
    if (isVisible) {
        isValid &= !skin.empty() && (!canBeUpgraded || !upgradeSkin.empty());
        Assert::IsTrue(isValid, "MicroEvent " + id + " is not valid, because of skin:" + skin + "," + upgradeSkin);
    }
    if (!effects.empty()) {   // for example a discount
        isValid &= std::ranges::all_of(effects, [](const EffectConfig& entry) { return entry.effect.has_value(); });
        if (!isValid) {
            for (const EffectConfig& entry : effects) {
                Engine::Log::Info("{}", entry.effect ? Engine::ToName(*entry.effect) : "no effect");
            }
        }
        Assert::IsTrue(isValid, "MicroEvent " + id + " is not valid, because effect doesn't have value.");
    }
    if (!canCheckBundles) return isValid;

    // During the event, some purchases give the player a bonus.
    for (const EffectConfig& entry : effects) {
        for (const auto* bonus : {&entry.bonusBundles, &entry.upgradedBonusBundles}) {
            isValid &= std::ranges::all_of(*bonus, [&](const auto& bundle) { return exists(bundle.second); });
        }
    }
    Assert::IsTrue(isValid, "MicroEvent " + id + " is not valid, because of effect's bundles.");
    return isValid;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::MicroEvent>>();
