#include "game/config/liveops/MicroEvent.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

// Checks the configuration of a micro event, which is a small task or a discount. If something is wrong, logs a warning, and also
// for everything that is checked after it. So only the first warning tells the cause.
bool MicroEvent::IsValid() const {
    auto* document = FindConfiguration();
    const bool hasBundles = document && !document->bundles.empty();
    const auto exists = [&](const std::string& bundleId) { return document->GetBundleById(bundleId).has_value(); };
    const bool canBeUpgraded = minTier > 0;   // an expensive purchase then gives the event another reward and another look (skin)
    bool isValid = true;

    if (goal) {
        const auto& [kind, target, parameter, reward, upgradedReward, repeatCount] = *goal;
        isValid = kind.has_value();
        if (hasBundles && !reward.empty()) isValid &= exists(reward);
        if (hasBundles && !upgradedReward.empty() && canBeUpgraded) isValid &= exists(upgradedReward);
        Assert::IsTrue(isValid,
                       "MicroEvent " + id + " is not valid, because of bundles:" + reward + "," + upgradedReward);
    }
    if (showPopup || showIcon) {
        isValid &= !skin.empty() && (!canBeUpgraded || !upgradeSkin.empty());
        Assert::IsTrue(isValid, "MicroEvent " + id + " is not valid, because of skin:" + skin + "," + upgradeSkin);
    }
    if (!effects.empty()) {
        isValid &= std::ranges::all_of(effects, [](const EffectConfig& entry) { return entry.effect.has_value(); });
        if (!isValid) {
            for (const EffectConfig& entry : effects) {
                Engine::Log::Info("{}", entry.effect ? Engine::ToName(*entry.effect) : "no effect");
            }
        }
        Assert::IsTrue(isValid, "MicroEvent " + id + " is not valid, because effect doesn't have value.");
    }
    if (!hasBundles) return isValid;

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
