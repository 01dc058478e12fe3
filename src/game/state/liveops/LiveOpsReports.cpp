#include "game/state/liveops/LiveOpsReports.h"

#include <cmath>

#include "engine/core/JsonRecord.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/ports/IStorePrices.h"
#include "game/foundation/extensions/Percentages.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;

namespace {

using Record = LiveOpsReports::Record;
using ShownReason = LiveOpsReports::ShownReason;

constexpr const char *offerPrefix = "offer", *microEventPrefix = "microEvent";

bool IsLadder(const CorvexOffer& offer) { return offer.type == OfferType::Ladder || offer.type == OfferType::PageLadder; }

// Most offers contain the bundles whose prices are closest to what this player usually pays. A ladder sells the same bundles to all
// players, one after the other.
bool DependsOnUsualPrice(const CorvexOffer& offer) {
    const bool isTypeKnown = offer.type.has_value();   // the configuration may lack it
    return isTypeKnown && !IsLadder(offer);
}

Decimal ToDecimal(double price) { return {std::llround(price * 100), 2}; }

template <class T>
void AddSection(AnalyticsData& record, const T& section, const std::string& key) {
    record.AddAnalyticsData(Engine::ToJson(section, Engine::JsonFields::WithoutDefaults), key);
}

void AddSegmentation(AnalyticsData& record, const CorvexConfigurable& item, const std::string& key) {
    if (item.segmentationId.empty()) return;
    if (const auto* rule = GetConfiguration().GetSegmentationDataById(item.segmentationId)) AddSection(record, *rule, key);
}

// Begins a record about an offer or a micro event with the values that identify it.
Record BeginRecord(const char* prefix, const TriggerConfigurable& item, const TriggerItemSetting& setting,
                   ShownReason placement) {
    Record record(prefix);
    record.Set("impressionId", setting.GetImpressionId().GetValue());
    record.Set("id", item.numericId);
    record.Set("variantId", item.variantId);
    record.Set("name", item.id);
    if (placement) record.Set("shownReason", Engine::ToName(*placement));
    return record;
}

// Begins a record about the start of an offer or a micro event. It also describes how the item is configured.
Record BeginStartRecord(const std::string& prefix, const TriggerConfigurable& item, TriggerItemSetting& setting,
                        Placements placement, const std::vector<std::string>& groups) {
    Record record = BeginRecord(prefix.c_str(), item, setting, placement);
    record.Set("startDate", setting.GetStartedTimestamp().GetValue());
    record.Set("endDate", setting.GetEndTimestamp(item));
    record.Set("duration", item.end.durationInMs);
    record.Set("popup.cooldown", item.placement.popup.cooldown.seconds);
    record.Set("activationCount", setting.GetActivationCount());
    AddSection(record, item.cooldown, prefix + ".cooldown");
    AddSegmentation(record, item, prefix + ".segmentation");
    AddSection(record, item.triggers, prefix + ".conditions");
    AddSection(record, item.placement, prefix + ".placement");
    for (std::size_t i = 0; i < groups.size(); ++i) record.Set(fmt::format("group.[{}].name", i), groups[i]);
    return record;
}

void AddTier(Record& record, const std::string& key, const std::string& bundleId) {
    if (const Product* product = GetConfiguration().GetProductByBundleId(bundleId)) record.Set(key, product->price.tier);
}

// A ladder is an offer that sells its bundles one after the other. Returns true if the player can buy this one now.
bool IsNextInLadder(const StockedBundleSetting& bundle) {
    return bundle.stock.GetValue() > 0 && !bundle.isCovered.GetValue() && bundle.isUnlocked.GetValue();
}

// Adds the bundles of an offer. If the offer is a ladder, which sells its bundles one after the other, only adds one of them: the
// bundle that the player has bought (`boughtId`), or if that is empty, the bundle that they can buy now.
void AddBundles(Record& record, const CorvexOffer& offer, OfferSetting& setting, const std::string& boughtId = {}) {
    int addedCount = 0;
    for (const auto& [id, bundle] : setting.GetBundles()) {
        if (IsLadder(offer)) {
            const bool isWanted = boughtId.empty() ? IsNextInLadder(bundle) : id == boughtId;
            if (!isWanted || addedCount > 0) continue;
        }
        const std::string key = fmt::format("bundle.[{}]", addedCount);
        record.Set(key + ".id", id);
        record.Set(key + ".tierOffset", bundle.tierOffset.GetValue());
        AddTier(record, key + ".tier", id);
        ++addedCount;
    }
    Assert::IsTrue(addedCount > 0 || !IsLadder(offer),
                   fmt::format("no step to report for {}, bought: \"{}\"", offer.id, boughtId));
}

// Adds the price of a bundle, in gold or in money, and how much gold the bundle contains. If the phone's store knows the price in
// money, also adds how much more the player gets for it than usual, in percent.
void AddPrices(Record& record, const Bundle& bundle) {
    record.Set("bundle.goldValue", bundle.GetGold());
    const Product* product = GetConfiguration().GetProductById(bundle.productId);
    if (!product) return;
    const auto type = bundle.GetPurchaseType();
    if (type == Bundle::PurchaseType::InGameCurrency) record.Set("bundle.goldPrice", product->price.gold);
    if (type != Bundle::PurchaseType::IAP) return;
    const auto store = DataFramework::Find<IStorePrices>();
    const auto storeProduct = store ? store->GetProductMeta(product->id) : std::nullopt;
    if (!storeProduct || storeProduct->localizedPrice <= 0) return;
    const double oldPrice = bundle.CalculateOldPrice();
    const double bonusPercentage = (oldPrice / storeProduct->localizedPrice - 1) * 100;
    record.Set("bundle.oldPrice", ToDecimal(oldPrice));
    record.Set("bundle.localizedPrice", ToDecimal(storeProduct->localizedPrice));
    record.Set("bundle.displayedBonus", Decimal{Extension::RoundPercentage(bonusPercentage)});
}

// Where an offer shows a bundle.
struct OfferPlace {
    int index = 0;
    int earlierPurchases = 0;   // how often the player has already bought the bundle; only needed for ladders
    int tierOffset = 0;         // 1 if the bundle is a bit more expensive than what the player usually pays, -1 if it is cheaper
};

// Adds one of the bundles that an offer sells, and its place in the offer. A ladder sells its bundles one after the other. Other
// offers fit what the player usually pays, and can contain a bundle that costs a bit more (`tierOffset` 1) or less (-1).
void AddBundle(Record& record, const CorvexOffer& offer, const Bundle& bundle, const OfferPlace& place) {
    record.Set("bundle.purchaseType", bundle.GetPurchaseType());
    record.Set("bundle.id", bundle.id);
    AddTier(record, "bundle.tier", bundle.id);
    if (IsLadder(offer)) {
        record.Set("bundle.ladder.tier", place.index + 1);
        record.Set("bundle.ladder.key", place.earlierPurchases + 1);   // 1 for the first purchase of this bundle, 2 for the second
    } else if (DependsOnUsualPrice(offer)) {
        record.Set("bundle.ladder.tierOffset", place.tierOffset);   // has this name although the offer isn't a ladder
    }
}

// Adds the task that the player has in a micro event, and how far they are.
void AddGoal(Record& record, const MicroEvent& microEvent, const MicroEventSetting& setting) {
    if (!microEvent.goal) return;
    const auto& goalType = microEvent.goal->goal;   // empty if the configuration lacks it
    record.Set("goal", goalType ? Engine::ToName(*goalType) : "");
    record.Set("goalTarget", setting.GetTarget());
    record.Set("goalCurrent", setting.GetProgressToTarget());
    // The player can reach some goals several times, and gets the reward each time.
    const int maxRepeats = microEvent.goal->repeatCount, repeatsLeft = setting.GetRepeatsLeft();
    const bool isUnlimited = maxRepeats == -1;
    if (maxRepeats >= 1) record.Set("goalRepeat", maxRepeats - repeatsLeft);
    if (isUnlimited) record.Set("goalRepeat", -1);
}

// Adds an effect of a micro event, such as a discount. `bonusBundles` has extra goods for purchases, by the ID of what is bought.
void AddEffect(Record& record, const std::string& key, const MicroEvent::EffectConfig& effect, const MicroEventSetting& setting) {
    record.Set(key + ".effect", effect.effect ? Engine::ToName(*effect.effect) : "");
    record.Set(key + ".value", effect.GetEffectValue(setting));
    record.Set(key + ".levelFilter", Engine::ToName(effect.levelFilter));
    int number = 0;
    for (const auto& [boughtId, bonusId] : effect.bonusBundles) {
        record.Set(fmt::format("{}.bonus{}.item", key, number), boughtId);
        record.Set(fmt::format("{}.bonus{}.bonus", key, number), bonusId);
        ++number;
    }
}

}  // namespace

// --- Offers

// Describes an offer that the player sees or buys something from. `boughtId` is the bundle that was bought, or empty.
Record LiveOpsReports::Describe(const CorvexOffer& offer, OfferSetting& setting, ShownReason placement,
                                const std::string& boughtId) {
    Record record = BeginRecord(offerPrefix, offer, setting, placement);
    record.Set("type", offer.type);
    if (DependsOnUsualPrice(offer)) record.Set("tierType", Engine::ToName(offer.tierType));   // how the usual price is calculated
    record.Set("bundlesCount", setting.GetBundles().GetCount());
    AddBundles(record, offer, setting, boughtId);
    return record;
}

// Describes an offer that has started, and how it is configured.
Record LiveOpsReports::DescribeStart(const CorvexOffer& offer, OfferSetting& setting, Placements placement) {
    Record record = BeginStartRecord(offerPrefix, offer, setting, placement, offer.offerGroups);
    record.Set("skin", setting.GetAssignedSkin());
    record.Set("goldFactor", setting.GetGoldFactor());
    record.ExtendDataBy(Describe(offer, setting, placement));
    return record;
}

Record LiveOpsReports::DescribeEnd(const CorvexOffer& offer, OfferSetting& setting, ShownReason placement, ItemEndReason reason) {
    Record record = BeginRecord(offerPrefix, offer, setting, placement);
    record.Set("endReason", Engine::ToName(reason));
    return record;
}

// Describes one of the bundles that an offer sells. `index` is its place in the offer.
Record LiveOpsReports::DescribeBundle(const CorvexOffer& offer, OfferSetting& setting, const CorvexOffer::StockedBundle& stocked,
                                      int index, Placements placement) {
    Record record = Describe(offer, setting, placement);
    AddBundle(record, offer, stocked.bundle, {.index = index, .tierOffset = stocked.tierOffset});
    AddPrices(record, stocked.bundle);
    record.Set("bundle.content", Engine::ToJson(stocked.bundle, Engine::JsonFields::WithoutDefaults).dump());
    return record;
}

// Describes what the player has just bought from an offer. The new purchase was already subtracted from the bundle's stock, so
// `earlierPurchases` includes it. Analytics expects this number.
Record LiveOpsReports::DescribePurchase(const CorvexOffer& offer, OfferSetting& setting, const Bundle& bundle, Placements placement,
                                        const std::string& transactionId) {
    Record record = Describe(offer, setting, placement, bundle.id);
    const StockedBundleSetting& stocked = setting.GetBundles()[bundle.id];
    const int purchases = stocked.totalStock.GetValue() - stocked.stock.GetValue();
    AddBundle(record, offer, bundle,
              {.index = stocked.index.GetValue(), .earlierPurchases = purchases, .tierOffset = stocked.tierOffset.GetValue()});
    if (!transactionId.empty()) record.Set("transactionId", transactionId);
    record.Set("purchaseOrder", setting.GetTimesPurchased());
    return record;
}

// --- Micro events

// Describes a micro event that the player sees or has finished.
Record LiveOpsReports::Describe(const MicroEvent& microEvent, MicroEventSetting& setting, ShownReason placement) {
    Record record = BeginRecord(microEventPrefix, microEvent, setting, placement);
    AddGoal(record, microEvent, setting);
    if (!microEvent.goal) return record;
    record.Set("goalSeen", setting.GetLastSeenProgress().GetValue());
    record.Set("goalClaimed", setting.GetRewardClaimed());
    return record;
}

// Describes a micro event that has started, and how it is configured. Some micro events are steps in a chain.
Record LiveOpsReports::DescribeStart(const MicroEvent& microEvent, MicroEventSetting& setting, Placements placement) {
    Record record = BeginStartRecord(microEventPrefix, microEvent, setting, placement, microEvent.microEventGroups);
    if (!microEvent.chainedME.empty()) record.Set("chainedME", microEvent.chainedME);
    if (microEvent.isChained) record.Set("isChained", true);
    if (microEvent.goal) {
        record.Set("goalTarget", setting.GetTarget());
        record.Set("goal", microEvent.goal->goal ? Engine::ToName(*microEvent.goal->goal) : "");
    }
    for (std::size_t i = 0; i < microEvent.effects.size(); ++i) {
        AddEffect(record, fmt::format("effect{}", i), microEvent.effects[i], setting);
    }
    return record;
}

// Describes a micro event that has ended, and how far the player was.
Record LiveOpsReports::DescribeEnd(const MicroEvent& microEvent, MicroEventSetting& setting, ShownReason placement,
                                   ItemEndReason reason) {
    Record record = BeginRecord(microEventPrefix, microEvent, setting, placement);
    record.Set("endReason", Engine::ToName(reason));
    AddGoal(record, microEvent, setting);
    return record;
}

// --- Timed events

// Fills a record about a timed event with the values that identify it, and with the player's progress. `reason` is what has
// happened, for example "CollectedFreeReward", and `placement` the part of the game in which the player was, for example the shop.
void LiveOpsReports::Describe(AnalyticsCorvexEventData& record, const CorvexConfigurable& event, EventSetting& setting,
                              ShownReason placement, const std::string& reason) {
    record.SetEventType(setting.GetEventCompleteType());
    record.GetDataDict()["eventProgression.eventGroup"] = setting.GetEventType();
    record.SetEventId(setting.GetId())
        .SetEventNumericId(setting.GetNumericId())
        .SetEventSubId(setting.GetCurrentConfigurableSubId())
        .SetImpressionId(setting.GetImpressionId().GetValue())
        .SetReason(reason);
    record.GetDataDict()["eventProgression.placement"] = placement;
    for (const auto& [key, value] : setting.GetProgression(event)) record.GetDataDict()["eventProgression." + key] = value;
}

// Describes a timed event that has started, and how it is configured.
AnalyticsCorvexEventConfigurationData LiveOpsReports::DescribeStart(const CorvexConfigurable& event, EventSetting& setting,
                                                                    Placements placement, const std::string& reason) {
    AnalyticsCorvexEventConfigurationData record;
    Describe(record, event, setting, placement, reason);
    record.SetStartTimestamp(setting.GetStartedTimestamp().GetValue())
        .SetEndTimestamp(setting.GetEndTimestamp(event))
        .SetUseLocalTime(event.useLocalTime)
        .SetDuration(event.end.durationInMs);
    AddSection(record, event.cooldown, "event.cooldown");
    AddSegmentation(record, event, "event.segmentation");
    AddSection(record, event.start, "event.start");
    AddSection(record, event.end, "event.end");
    AddSection(record, event.placement, "event.placement");
    return record;
}

}  // namespace Corvex
