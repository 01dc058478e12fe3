#include "game/state/liveops/OffersSetting.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/liveops/LiveOpsReports.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;
using Extension::GenericEnumerableExtensions;

StockedBundleSetting::StockedBundleSetting() {
    AddSyncedSettings(totalStock, stock, index, tierOffset, isCovered, isUnlocked, frameType);
}

// Called when an offer starts. Saves one of the bundles of goods that it sells. `place` is the bundle's index in the offer.
void StockedBundleSetting::Assign(const CorvexOffer::StockedBundle& stockedBundle, int place) {
    tierOffset.SetValue(stockedBundle.tierOffset);   // whether it costs more (1) or less (-1) than the player usually pays
    totalStock.SetValue(stockedBundle.stock);        // how often the player can buy it
    stock.SetValue(stockedBundle.stock);             // decreases with each purchase
    index.SetValue(place);
    // Some offers sell their bundles one after the other. The player first has to buy the first one, which unlocks the next one.
    isUnlocked.SetValue(place == 0);
    isCovered.SetValue(stockedBundle.isCovered);     // if true, the contents are hidden until the bundle is unlocked
    frameType.SetValue(static_cast<int>(stockedBundle.frame));
}

// An offer sells bundles of goods for a limited time. Lists all values that are saved about it, and also sent to the backend.
OfferSetting::OfferSetting(OffersSetting& offers)
    : TriggerItemSetting(offers.GetUserSettings().GetProgress()), offers(offers) {
    AddCommonSettings();   // the values that are also saved about micro events, for example whether it is running
    AddSyncedSettings(goldFactor, bundles, assignedSkin, timesPurchased, variantId, showStock, lastScrollReminder,
                      stockedBundles, tierOffsets);
}

// Starts an offer, which sells bundles of goods for a limited time. Most offers choose their bundles by how much the player usually
// pays. The bundles are saved, so that they stay the same until the offer ends.
void OfferSetting::Activate(const CorvexConfigurable& configurable, Placements placement, const std::string& reason) {
    const auto& offer = static_cast<const CorvexOffer&>(configurable);
    TriggerItemSetting::Activate(offer, placement, reason);
    timesPurchased.Reset();
    SetGoldFactor(offers.GetUserSettings().CalculateGoldFactor());   // more gold if the last purchase was some time ago

    const int usualPrice = offers.GetUserSettings().GetSegmentation().GetTier(offer.tierType);   // in dollars
    const auto stocked = offer.GetUserStockedBundles(usualPrice);
    const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
    const bool canBuySeveralTimes = std::ranges::any_of(stocked, [](const auto& bundle) { return bundle.stock > 1; });
    showStock.SetValue(canBuySeveralTimes);
    bundles.Reset();
    for (int place = 0; place < std::ssize(stocked); ++place) bundles[stocked[place].bundle.id].Assign(stocked[place], place);
    // This is a separate loop, because the report about each bundle also mentions all others.
    for (int place = 0; place < std::ssize(stocked); ++place) {
        analytics->FireOfferBundleConfigurationAssigned(
            LiveOpsReports::DescribeBundle(offer, *this, stocked[place], place, placement));
    }
    analytics->FireTriggerConfigurableStarted(LiveOpsReports::DescribeStart(offer, *this, placement));
}

// Chooses a random look for the offer's popup, if possible one that the latest offers didn't have.
void OfferSetting::AssignSkin(const CorvexOffer& offer) {
    if (!offer.appearance || offer.appearance->skins.empty()) return;
    auto recentSkins = offers.GetLastUsedOfferSkins();
    auto newSkins = offer.appearance->skins;
    std::erase_if(newSkins, [&](const std::string& skin) { return std::ranges::find(recentSkins, skin) != recentSkins.end(); });

    const std::string skin = GenericEnumerableExtensions::Random(newSkins.empty() ? offer.appearance->skins : newSkins);
    assignedSkin.SetValue(skin);
    std::erase(recentSkins, skin);
    recentSkins.push_back(skin);
    if (std::ssize(recentSkins) > maxSkinsHistory) recentSkins.erase(recentSkins.begin());
    offers.SetLastUsedOfferSkins(recentSkins);
}

// Called when the player has bought a bundle of goods from this offer. They can buy each bundle a limited number of times.
void OfferSetting::PurchaseBundle(const Bundle& bundle) {
    // Later offers can be meant for players who have bought this one. The configuration then refers to it by either of its IDs.
    SegmentationSetting& playerFacts = offers.GetUserSettings().GetSegmentation();
    playerFacts.UpdateBoughtOffer(GetId());
    playerFacts.UpdateBoughtOffer(GetNumericId());
    timesPurchased.SetValue(GetTimesPurchased() + 1);
    if (!bundles.Has(bundle.id)) {
        Engine::Log::Warning("The offer {} doesn't sell the bundle {}", GetId(), bundle.id);
        return;
    }

    StockedBundleSetting& boughtBundle = bundles[bundle.id];
    boughtBundle.stock.SetValue(std::max(boughtBundle.stock.GetValue() - 1, 0));
    const bool isSoldOut = boughtBundle.stock.GetValue() <= 0;
    if (isSoldOut) UnlockBundle(boughtBundle.index.GetValue() + 1);   // some offers sell their bundles one after the other
}

// Some offers sell their bundles one after the other. When one of them is sold out, this function lets the player buy the next one.
void OfferSetting::UnlockBundle(int index) {
    for (const auto& [id, bundle] : bundles) {
        if (bundle.index.GetValue() != index) continue;
        bundle.isCovered.SetValue(false);   // shows the contents, which can be hidden before
        bundle.isUnlocked.SetValue(true);
        return;
    }
}

bool OfferSetting::IsSoldOut() const {
    for (const auto& [id, bundle] : bundles) {
        if (bundle.stock.GetValue() > 0) return false;
    }
    return true;
}

// Called on occasions that can end an offer. `endReason` says which one it is, for example that the player has opened a gate, or
// has bought everything. Not every offer ends on every occasion. With `force`, the offer ends in any case, with one exception: some
// offers are configured to stay when they are sold out.
void OfferSetting::DeactivateIfPossible(const TriggerConfigurable& item, bool force,
                                        std::optional<Placements> placement, ItemEndReason endReason) {
    const auto& offer = static_cast<const CorvexOffer&>(item);
    if (!IsRunning()) return;
    const bool staysWhenSoldOut = offer.keepWhenBought;
    if (endReason == ItemEndReason::SoldOut && staysWhenSoldOut) return;

    const bool endsWithGate = endReason == ItemEndReason::GateUnlocked && offer.disableTriggers.gateUnlock;
    const bool hasBundles = bundles.GetCount() > 0;
    const bool isRightVersion = offer.FitsInVersionSegmentation();   // some offers are only for certain versions of the game
    const bool isValid = offer.IsValid();                            // false if the configuration lacks one of its bundles
    // The player can buy the rest of a partly bought offer when the configuration contains all bundles again.
    const bool isPartlyBought = GetTimesPurchased() > 0 && !IsSoldOut();
    const bool isOver = IsExpired(offer) || !hasBundles || !isRightVersion || (!isValid && !isPartlyBought);
    if (!force && !endsWithGate && !isOver) return;

    // A failed assertion only writes a warning to the log. These tell why the offer ends so early.
    Assert::IsTrue(hasBundles, "The offer is not having any stocked bundles assigned. So it will end now.");
    Assert::IsTrue(isValid, "The offer " + offer.id + " is not valid. So it will end now.");
    Assert::IsTrue(isRightVersion, "The offer " + offer.id + " is not in valid version. So it will end now.");
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTriggerConfigurableEnded(
        LiveOpsReports::DescribeEnd(offer, *this, placement, endReason));
    EndRun(offer, placement, endReason);
    assignedSkin.Reset();
}

void OfferSetting::LoadFromDictionary(const SettingTexts& texts) {
    TriggerItemSetting::LoadFromDictionary(texts);
    ConvertOldBundles();
}

void OfferSetting::SetFromJsonData(const Engine::Json& data) {
    TriggerItemSetting::SetFromJsonData(data);
    ConvertOldBundles();
}

// Older versions of the game saved the stock and the price tiers outside of `bundles`. Moves them there.
void OfferSetting::ConvertOldBundles() {
    for (const auto& [id, stock] : stockedBundles) bundles[id].stock.SetValue(stock.GetValue());
    for (const auto& [id, offset] : tierOffsets) bundles[id].tierOffset.SetValue(offset.GetValue());
    if (stockedBundles.IsModified()) stockedBundles.Reset();
    if (tierOffsets.IsModified()) tierOffsets.Reset();
}

OffersSetting::OffersSetting(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("offers");
    AddSyncedSettings(offers, lastUsedOfferSkins);
}

// Returns what is saved about an offer, for example how often the player has bought it. The key of this data has changed twice: the
// first versions of the game used the offer's text ID, and later ones `numericId`. This function moves data from the first key to
// the second. The other GetState() then moves it to the present key.
OfferSetting& OffersSetting::GetState(const CorvexOffer& offer) {
    const std::string& firstKey = offer.id;
    const int secondKey = offer.numericId;
    if (offers.Has(firstKey)) {
        OfferSetting& oldState = offers[firstKey];
        const bool isSameOffer = oldState.GetNumericId() == offer.numericId;   // another offer may have had the same text ID
        if (isSameOffer) Move(oldState, offers[secondKey]);
    }
    return GetState(offer.numericId, offer.variantId);
}

// Returns what is saved about an offer. The key consists of both IDs. Older versions of the game only used `numericId`, so data
// with such a key is first moved to the new one.
OfferSetting& OffersSetting::GetState(int numericId, int variantId) {
    OfferSetting& current = GetBy(numericId, variantId);
    if (!offers.Has(numericId)) return current;
    OfferSetting& old = offers[numericId];
    const bool isSameOffer = old.GetNumericId() == numericId && old.GetVariantId() == variantId;   // and not another variant
    if (isSameOffer) Move(old, current);
    return current;
}

void OffersSetting::Move(OfferSetting& from, OfferSetting& to) {
    to.SetFromJsonData(from.GetJsonData());
    from.Reset();
}

std::vector<std::string> OffersSetting::GetLastUsedOfferSkins() const {
    return Engine::FromJson<std::vector<std::string>>(Engine::Json::parse(lastUsedOfferSkins.GetValue()));
}

void OffersSetting::SetLastUsedOfferSkins(const std::vector<std::string>& skins) {
    lastUsedOfferSkins.SetValue(Engine::ToJson(skins).dump());
}

}  // namespace Corvex
