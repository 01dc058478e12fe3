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

// Begins a record about the start of an offer or a micro event. It also describes how the item is configured. `groups` are names by
// which analytics can sort such items. The game itself doesn't use them.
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

// Adds the bundles that the player can buy from an offer. A ladder sells its bundles one after the other. So only one is added: the
// bundle that the player has just bought (`boughtId`), or the one that they can buy now if `boughtId` is empty.
void AddBundles(Record& record, const CorvexOffer& offer, OfferSetting& setting, const std::string& boughtId = {}) {
    const auto isWanted = [&](const std::string& id, const StockedBundleSetting& bundle) {
        if (!IsLadder(offer)) return true;
        return boughtId.empty() ? IsNextInLadder(bundle) : id == boughtId;
    };
    int addedCount = 0;
    for (const auto& [id, bundle] : setting.GetBundles()) {
        if (!isWanted(id, bundle)) continue;
        const std::string key = fmt::format("bundle.[{}]", addedCount);
        record.Set(key + ".id", id);
        record.Set(key + ".tierOffset", bundle.tierOffset.GetValue());
        AddTier(record, key + ".tier", id);
        ++addedCount;
        if (IsLadder(offer)) break;
    }
    Assert::IsTrue(addedCount > 0 || !IsLadder(offer),
                   fmt::format("no step to report for {}, bought: \"{}\"", offer.id, boughtId));
}

// Adds what a bundle costs in money. An offer also displays a bonus, for example "+50%": how much more the player gets than they
// would usually get for this price.
void AddPriceInMoney(Record& record, const Bundle& bundle, const std::string& productId) {
    const auto store = DataFramework::Find<IStorePrices>();   // the phone's store, which knows the price in the player's currency
    const auto storeProduct = store ? store->GetProductMeta(productId) : std::nullopt;
    if (!storeProduct || storeProduct->localizedPrice <= 0) return;
    const double price = storeProduct->localizedPrice;
    const double usualPrice = bundle.CalculateOldPrice();
    const double bonusPercentage = (usualPrice / price - 1) * 100;
    record.Set("bundle.oldPrice", ToDecimal(usualPrice));
    record.Set("bundle.localizedPrice", ToDecimal(price));
    record.Set("bundle.displayedBonus", Decimal{Extension::RoundPercentage(bonusPercentage)});
}

// Adds how much gold a bundle contains, and what the bundle costs. The player pays for it either with gold or with money.
void AddPrices(Record& record, const Bundle& bundle) {
    record.Set("bundle.goldValue", bundle.GetGold());   // doesn't include the value of other goods
    const Product* product = GetConfiguration().GetProductById(bundle.productId);
    if (!product) return;
    const auto type = bundle.GetPurchaseType();
    if (type == Bundle::PurchaseType::InGameCurrency) record.Set("bundle.goldPrice", product->price.gold);
    if (type == Bundle::PurchaseType::IAP) AddPriceInMoney(record, bundle, product->id);   // IAP: in-app purchase
}

// Where an offer shows a bundle.
struct OfferPlace {
    int index = 0;
    int purchaseCount = 0;   // how often the player has bought the bundle so far; only needed for ladders
    int tierOffset = 0;      // 1 if the bundle is a bit more expensive than what the player usually pays, -1 if it is cheaper
};

// Adds one of the bundles that an offer sells. A ladder is an offer that sells its bundles one after the other. Most other offers
// contain bundles that cost about as much as the player usually pays.
void AddBundle(Record& record, const CorvexOffer& offer, const Bundle& bundle, const OfferPlace& place) {
    record.Set("bundle.purchaseType", bundle.GetPurchaseType());
    record.Set("bundle.id", bundle.id);
    AddTier(record, "bundle.tier", bundle.id);   // the price, rounded up to whole dollars
    if (IsLadder(offer)) {
        record.Set("bundle.ladder.tier", place.index + 1);          // here, "tier" is the bundle's place in the ladder
        record.Set("bundle.ladder.key", place.purchaseCount + 1);   // the number of the next purchase of this bundle
    } else if (DependsOnUsualPrice(offer)) {
        // 1 if the bundle costs a bit more than the player usually pays, and -1 if it costs less. Analytics expects this name,
        // though the offer isn't a ladder.
        record.Set("bundle.ladder.tierOffset", place.tierOffset);
    }
}

// Adds the goal of a micro event, which is a small task for the player, and how far they are.
void AddGoal(Record& record, const MicroEvent& microEvent, const MicroEventSetting& setting) {
    if (!microEvent.goal) return;   // some micro events only have an effect, such as a discount
    const auto& goalType = microEvent.goal->goal;   // empty if the configuration lacks it
    record.Set("goal", goalType ? Engine::ToName(*goalType) : "");
    record.Set("goalTarget", setting.GetTarget());
    record.Set("goalCurrent", setting.GetProgressToTarget());
    // Some goals can be reached several times. Adds how often the player has done that, or -1 if there is no limit.
    constexpr int noLimit = -1;
    const int maxRepeats = microEvent.goal->repeatCount;
    if (maxRepeats >= 1) record.Set("goalRepeat", maxRepeats - setting.GetRepeatsLeft());
    if (maxRepeats == noLimit) record.Set("goalRepeat", noLimit);
}

// Adds an effect of a micro event, such as a discount. `bonusBundles` has extra goods for purchases, by the ID of what is bought.
void AddEffect(Record& record, const std::string& key, const MicroEvent::EffectConfig& effect, const MicroEventSetting& setting) {
    record.Set(key + ".effect", effect.effect ? Engine::ToName(*effect.effect) : "");
    record.Set(key + ".value", effect.GetEffectValue(setting));
    record.Set(key + ".levelFilter", Engine::ToName(effect.levelFilter));   // for example only in hard levels
    int number = 0;
    for (const auto& [boughtId, bonusId] : effect.bonusBundles) {
        record.Set(fmt::format("{}.bonus{}.item", key, number), boughtId);
        record.Set(fmt::format("{}.bonus{}.bonus", key, number), bonusId);
        ++number;
    }
}

}  // namespace

// --- Offers

// Creates a report for analytics about an offer that the player sees, or from which they buy something. An offer sells bundles of
// goods. `boughtId` is the bundle that was bought, or empty. `placement` is the occasion on which the offer was shown.
Record LiveOpsReports::Describe(const CorvexOffer& offer, OfferSetting& setting, ShownReason placement,
                                const std::string& boughtId) {
    Record record = BeginRecord(offerPrefix, offer, setting, placement);
    record.Set("type", offer.type);
    // Most offers contain bundles that cost about as much as the player usually pays. `tierType` says how that price is calculated.
    if (DependsOnUsualPrice(offer)) record.Set("tierType", Engine::ToName(offer.tierType));
    record.Set("bundlesCount", setting.GetBundles().GetCount());
    AddBundles(record, offer, setting, boughtId);
    return record;
}

// Describes an offer that has started, and how it is configured.
Record LiveOpsReports::DescribeStart(const CorvexOffer& offer, OfferSetting& setting, Placements placement) {
    Record record = BeginStartRecord(offerPrefix, offer, setting, placement, offer.offerGroups);
    record.Set("skin", setting.GetAssignedSkin());       // the look of the offer's popup
    record.Set("goldFactor", setting.GetGoldFactor());   // for example 1.5 if the offer contains 50 % more gold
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

// Creates a report for analytics about a bundle of goods that the player has just bought from an offer. An offer sells each bundle
// a limited number of times. `transactionId` identifies the payment, and is empty if the player has paid with gold.
Record LiveOpsReports::DescribePurchase(const CorvexOffer& offer, OfferSetting& setting, const Bundle& bundle, Placements placement,
                                        const std::string& transactionId) {
    Record record = Describe(offer, setting, placement, bundle.id);
    const StockedBundleSetting& stocked = setting.GetBundles()[bundle.id];
    const int purchaseCount = stocked.totalStock.GetValue() - stocked.stock.GetValue();   // includes this purchase
    AddBundle(record, offer, bundle,
              {.index = stocked.index.GetValue(), .purchaseCount = purchaseCount, .tierOffset = stocked.tierOffset.GetValue()});
    if (!transactionId.empty()) record.Set("transactionId", transactionId);
    record.Set("purchaseOrder", setting.GetTimesPurchased());   // 1 for the player's first purchase from this offer
    return record;
}

// --- Micro events

// Creates a report for analytics about a micro event that the player sees or has finished. Many micro events have a goal, such as
// to win three levels. Others only have an effect, such as a discount. `placement` is the occasion on which the event was shown.
Record LiveOpsReports::Describe(const MicroEvent& microEvent, MicroEventSetting& setting, ShownReason placement) {
    Record record = BeginRecord(microEventPrefix, microEvent, setting, placement);
    if (microEvent.goal) {
        AddGoal(record, microEvent, setting);
        record.Set("goalSeen", setting.GetLastSeenProgress().GetValue());   // the progress that the player has seen last
        record.Set("goalClaimed", setting.GetRewardClaimed());
    }
    return record;
}

// Describes a micro event that has started, and how it is configured. In a chain of micro events, each unlocks the next.
Record LiveOpsReports::DescribeStart(const MicroEvent& microEvent, MicroEventSetting& setting, Placements placement) {
    Record record = BeginStartRecord(microEventPrefix, microEvent, setting, placement, microEvent.microEventGroups);
    if (!microEvent.chainedME.empty()) record.Set("chainedME", microEvent.chainedME);   // the ID of the next one in the chain
    if (microEvent.isChained) record.Set("isChained", true);                            // there is one before it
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

// Fills a report for analytics about a timed event. `reason` is what has happened, for example "CollectedFreeReward". `placement`
// is where in the game that was, for example in the shop.
void LiveOpsReports::Describe(AnalyticsCorvexEventData& record, const CorvexConfigurable& event, EventSetting& setting,
                              ShownReason placement, const std::string& reason) {
    // Analytics expects the same kind of event twice: its name as the type, and its enum value as the group.
    record.SetEventType(setting.GetEventCompleteType());
    record.GetDataDict()["eventProgression.eventGroup"] = setting.GetEventType();
    record.SetEventId(setting.GetId())
        .SetEventNumericId(setting.GetNumericId())
        .SetEventSubId(setting.GetCurrentConfigurableSubId())       // the event's date in the calendar, if it comes several times
        .SetImpressionId(setting.GetImpressionId().GetValue())      // a unique ID, which is the same in all reports about this run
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
