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

// Saves how the offer sells this bundle. `place` is its index in the offer.
void StockedBundleSetting::Assign(const CorvexOffer::StockedBundle& stockedBundle, int place) {
    tierOffset.SetValue(stockedBundle.tierOffset);
    totalStock.SetValue(stockedBundle.stock);
    stock.SetValue(stockedBundle.stock);
    index.SetValue(place);
    isUnlocked.SetValue(place == 0);   // in a ladder, each purchase unlocks the next bundle
    isCovered.SetValue(stockedBundle.isCovered);   // if true, the player can't see the contents before it is unlocked
    frameType.SetValue(static_cast<int>(stockedBundle.frame));
}

OfferSetting::OfferSetting(OffersSetting& offers)
    : TriggerItemSetting(offers.GetUserSettings().GetProgress()), offers(offers) {
    AddCommonSettings();   // those that micro events also have
    AddSyncedSettings(goldFactor, bundles, assignedSkin, timesPurchased, variantId, showStock, lastScrollReminder,
                      stockedBundles, tierOffsets);
}

// Starts an offer. Chooses its bundles by how much the player usually pays, and saves them, so that they stay the same while the
// offer is running.
void OfferSetting::Activate(const CorvexConfigurable& configurable, Placements placement, const std::string& reason) {
    const auto& offer = static_cast<const CorvexOffer&>(configurable);
    TriggerItemSetting::Activate(offer, placement, reason);
    timesPurchased.Reset();
    // The bundles contain more gold if the player hasn't bought anything for a while.
    SetGoldFactor(offers.GetUserSettings().CalculateGoldFactor());

    const int priceTier = offers.GetUserSettings().GetSegmentation().GetTier(offer.tierType);
    const auto stocked = offer.GetUserStockedBundles(priceTier);
    const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
    showStock.SetValue(std::ranges::any_of(stocked, [](const auto& bundle) { return bundle.stock > 1; }));
    bundles.Reset();
    for (int place = 0; place < std::ssize(stocked); ++place) bundles[stocked[place].bundle.id].Assign(stocked[place], place);
    // Each report mentions all bundles of the offer, so it needs the complete list.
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

// Counts a purchase from this offer. When a bundle is sold out, the next one is unlocked, because some offers sell their bundles
// one after the other.
void OfferSetting::PurchaseBundle(const Bundle& bundle) {
    SegmentationSetting& facts = offers.GetUserSettings().GetSegmentation();
    facts.UpdateBoughtOffer(GetId());   // the rules that choose players for later offers can use either ID
    facts.UpdateBoughtOffer(GetNumericId());
    timesPurchased.SetValue(GetTimesPurchased() + 1);
    if (!bundles.Has(bundle.id)) {
        Engine::Log::Warning("The offer {} doesn't sell the bundle {}", GetId(), bundle.id);
        return;
    }

    StockedBundleSetting& boughtBundle = bundles[bundle.id];
    boughtBundle.stock.SetValue(std::max(boughtBundle.stock.GetValue() - 1, 0));
    if (boughtBundle.stock.GetValue() > 0) return;
    const int nextIndex = boughtBundle.index.GetValue() + 1;
    for (const auto& [id, other] : bundles) {
        if (other.index.GetValue() != nextIndex) continue;
        other.isCovered.SetValue(false);   // shows what the bundle contains
        other.isUnlocked.SetValue(true);   // lets the player buy it
        break;
    }
}

bool OfferSetting::IsSoldOut() const {
    for (const auto& [id, bundle] : bundles) {
        if (bundle.stock.GetValue() > 0) return false;
    }
    return true;
}

// Ends the offer if it has expired or become invalid, or if `force` is set, for example because everything is sold. Some offers
// also end when the player opens a gate, and some stay when everything is sold.
void OfferSetting::DeactivateIfPossible(const TriggerConfigurable& item, bool force,
                                        std::optional<Placements> placement, ItemEndReason endReason) {
    const auto& offer = static_cast<const CorvexOffer&>(item);
    if (!IsRunning() || (endReason == ItemEndReason::SoldOut && offer.keepWhenBought)) return;

    const bool endsWithGate = endReason == ItemEndReason::GateUnlocked && offer.disableTriggers.gateUnlock;
    const bool hasBundles = bundles.GetCount() > 0;
    const bool isRightVersion = offer.FitsInVersionSegmentation();
    const bool isValid = offer.IsValid();
    const bool isOver = IsExpired(offer) || !hasBundles || !isRightVersion || !isValid;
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

bool OfferSetting::IsPartlyBought() const { return GetTimesPurchased() > 0 && !IsSoldOut(); }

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

// Returns what is saved about an offer. Very old versions of the game used the offer's text ID as the key. Such data is first moved
// to the key `numericId`, where the other GetState() finds it.
OfferSetting& OffersSetting::GetState(const CorvexOffer& offer) {
    if (offers.Has(offer.id)) {
        OfferSetting& old = offers[offer.id];
        const bool isSameOffer = old.GetNumericId() == offer.numericId;   // a later offer may have got the same text ID
        if (isSameOffer) Move(old, offers[offer.numericId]);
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
