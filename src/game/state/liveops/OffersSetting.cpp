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

void StockedBundleSetting::Assign(const CorvexOffer::StockedBundle& stockedBundle, int place) {
    tierOffset.SetValue(stockedBundle.tierOffset);
    totalStock.SetValue(stockedBundle.stock);
    stock.SetValue(stockedBundle.stock);
    index.SetValue(place);
    isUnlocked.SetValue(place == 0);
    isCovered.SetValue(stockedBundle.isCovered);
    frameType.SetValue(static_cast<int>(stockedBundle.frame));
}

OfferSetting::OfferSetting(OffersSetting& offers)
    : TriggerItemSetting(offers.GetUserSettings().GetProgress()), offers(offers) {
    AddRunSettings();
    AddSyncedSettings(goldFactor, bundles, assignedSkin, timesPurchased, variantId, showStock, lastScrollReminder,
                      stockedBundles, tierOffsets);
}

void OfferSetting::Activate(const CorvexConfigurable& configurable, Placements placement, const std::string& reason) {
    const auto& offer = static_cast<const CorvexOffer&>(configurable);
    TriggerItemSetting::Activate(offer, placement, reason);
    timesPurchased.Reset();
    SetGoldFactor(offers.GetUserSettings().CalculateGoldFactor());

    const auto stocked = offer.GetUserStockedBundles(offers.GetUserSettings().GetSegmentation().GetTier(offer.tierType));
    const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
    showStock.SetValue(std::ranges::any_of(stocked, [](const auto& bundle) { return bundle.stock > 1; }));
    bundles.Reset();
    for (int place = 0; place < std::ssize(stocked); ++place) bundles[stocked[place].bundle.id].Assign(stocked[place], place);
    for (int place = 0; place < std::ssize(stocked); ++place) {
        analytics->FireOfferBundleConfigurationAssigned(
            LiveOpsReports::DescribeBundle(offer, *this, stocked[place], place, placement));
    }
    analytics->FireTriggerConfigurableStarted(LiveOpsReports::DescribeStart(offer, *this, placement));
}

void OfferSetting::AssignSkin(const CorvexOffer& offer) {
    if (!offer.appearance || offer.appearance->skins.empty()) return;
    auto recent = offers.GetLastUsedOfferSkins();
    auto fresh = offer.appearance->skins;
    std::erase_if(fresh, [&](const std::string& skin) { return std::ranges::find(recent, skin) != recent.end(); });

    const std::string skin = GenericEnumerableExtensions::Random(fresh.empty() ? offer.appearance->skins : fresh);
    assignedSkin.SetValue(skin);
    std::erase(recent, skin);
    recent.push_back(skin);
    if (std::ssize(recent) > maxSkinsHistory) recent.erase(recent.begin());
    offers.SetLastUsedOfferSkins(recent);
}

void OfferSetting::PurchaseBundle(const Bundle& bundle) {
    SegmentationSetting& facts = offers.GetUserSettings().GetSegmentation();
    facts.UpdateBoughtOffer(GetId());
    facts.UpdateBoughtOffer(GetNumericId());
    timesPurchased.SetValue(GetTimesPurchased() + 1);
    if (!bundles.Has(bundle.id)) {
        Engine::Log::Warning("The offer {} doesn't sell the bundle {}", GetId(), bundle.id);
        return;
    }

    StockedBundleSetting& bought = bundles[bundle.id];
    bought.stock.SetValue(std::max(bought.stock.GetValue() - 1, 0));
    if (bought.stock.GetValue() > 0) return;
    for (const auto [id, step] : bundles) {
        if (step.index.GetValue() != bought.index.GetValue() + 1) continue;
        step.isCovered.SetValue(false);
        step.isUnlocked.SetValue(true);
        break;
    }
}

bool OfferSetting::IsSoldOut() const {
    for (const auto [id, bundle] : bundles) {
        if (bundle.stock.GetValue() > 0) return false;
    }
    return true;
}

void OfferSetting::DeactivateIfPossible(const TriggerConfigurable& item, bool force,
                                        std::optional<Placements> shownReason, ItemEndReason endReason) {
    const auto& offer = static_cast<const CorvexOffer&>(item);
    if (!IsRunning() || (endReason == ItemEndReason::SoldOut && offer.keepWhenBought)) return;

    const bool isGate = endReason == ItemEndReason::GateUnlocked && offer.disableTriggers.gateUnlock;
    const bool hasBundles = bundles.GetCount() > 0;
    const bool isRightVersion = offer.FitsInVersionSegmentation();
    const bool isValid = offer.IsValid();
    if (!force && !isGate && hasBundles && isRightVersion && isValid && !IsExpired(offer)) return;

    Assert::IsTrue(hasBundles, "The offer is not having any stocked bundles assigned. So it will end now.");
    Assert::IsTrue(isValid, "The offer " + offer.id + " is not valid. So it will end now.");
    Assert::IsTrue(isRightVersion, "The offer " + offer.id + " is not in valid version. So it will end now.");
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTriggerConfigurableEnded(
        LiveOpsReports::DescribeEnd(offer, *this, shownReason, endReason));
    EndRun(offer, shownReason, endReason);
    assignedSkin.Reset();
}

bool OfferSetting::IsOwed() const { return GetTimesPurchased() > 0 && !IsSoldOut(); }

void OfferSetting::LoadFromDictionary(const SettingTexts& texts) {
    TriggerItemSetting::LoadFromDictionary(texts);
    TransitionSettings();
}

void OfferSetting::SetFromJsonData(const Engine::Json& data) {
    TriggerItemSetting::SetFromJsonData(data);
    TransitionSettings();
}

void OfferSetting::TransitionSettings() {
    for (const auto [id, stock] : stockedBundles) bundles[id].stock.SetValue(stock.GetValue());
    for (const auto [id, offset] : tierOffsets) bundles[id].tierOffset.SetValue(offset.GetValue());
    if (stockedBundles.IsModified()) stockedBundles.Reset();
    if (tierOffsets.IsModified()) tierOffsets.Reset();
}

OffersSetting::OffersSetting(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("offers");
    AddSyncedSettings(offers, lastUsedOfferSkins);
}

OfferSetting& OffersSetting::GetAndConvertFromLegacy(const CorvexOffer& offer) {
    if (offers.Has(offer.id) && offers[offer.id].GetNumericId() == offer.numericId) {
        Move(offers[offer.id], offers[offer.numericId]);
    }
    return TryRecoverFromNumeric(offer.numericId, offer.variantId);
}

OfferSetting& OffersSetting::TryRecoverFromNumeric(int numericId, int variantId) {
    OfferSetting& recovered = GetBy(numericId, variantId);
    if (!offers.Has(numericId)) return recovered;
    OfferSetting& old = offers[numericId];
    if (old.GetNumericId() == numericId && old.GetVariantId() == variantId) Move(old, recovered);
    return recovered;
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
