#include "game/debug/SegmentationDump.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/platform/Platform.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/segmentation/SegmentationData.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {
namespace {

using Numbers = std::vector<int>;

std::string GetBound(const std::optional<int>& bound) { return bound ? std::to_string(*bound) : "null"; }
std::string GetBound(const std::string& bound) { return bound.empty() ? "null" : bound; }

// Returns the ranges as a text for testers, such as "1-5,10-null". "null" means that the range has no limit on that side.
template <class R>
std::string ToText(const std::vector<R>& ranges) {
    std::string text;
    for (const R& range : ranges) {
        if (!text.empty()) text += ',';
        text += GetBound(range.min) + '-' + GetBound(range.max);
    }
    return text;
}

// Builds a text with one line for each criterion of a segment, such as the player's level. A fact is the player's own value.
class Dump {
public:
    // Adds a criterion that is met if the fact is in one of the ranges.
    template <class R, class Fact>
    void Add(const char* label, const SegmentationData::Ranges<R>& ranges, const Fact& fact) {
        if (!ranges || ranges->empty()) return AddUnset(label);
        const bool isMet = std::ranges::any_of(*ranges, [&](const R& range) { return range.IsInRange(fact); });
        AddLine(label, ToText(*ranges), isMet);
    }
    // Adds a criterion that is met if the fact is one of the IDs.
    template <class Fact>
    void Add(const char* label, const std::optional<IdRange>& ids, const Fact& fact, bool caseSensitive = true) {
        if (!ids || ids->ids.empty()) return AddUnset(label);
        AddLine(label, fmt::format("{}", fmt::join(ids->ids, ",")), ids->Matches(caseSensitive, fact));
    }
    // Adds a criterion about several numbers, for example the offers that the player has bought. It is met if any of them is in one
    // of the ranges.
    void AddAny(const char* label, const SegmentationData::Ranges<Range>& ranges, const Numbers& facts) {
        if (!ranges || ranges->empty()) return AddUnset(label);
        AddLine(label, ToText(*ranges), /*isMet=*/HasAny(*ranges, facts));
    }
    // The opposite: the criterion is met if none of the numbers is in one of the ranges.
    void AddNone(const char* label, const SegmentationData::Ranges<Range>& ranges, const Numbers& facts) {
        if (!ranges || ranges->empty()) return AddUnset(label);
        AddLine(label, ToText(*ranges), /*isMet=*/!HasAny(*ranges, facts));
    }
    static bool HasAny(const std::vector<Range>& ranges, const Numbers& facts) {
        return std::ranges::any_of(ranges, [&](const Range& range) {
            return std::ranges::any_of(facts, [&](int fact) { return range.IsInRange(fact); });
        });
    }

    std::string text = "Segmentations:\n";

private:
    void AddUnset(const char* label) { text += fmt::format("- {} []: Not set\n", label); }
    void AddLine(const char* label, const std::string& criterion, bool isMet) {
        text += fmt::format("- {} [{}]: {}\n", label, criterion, isMet ? "True" : "False");
    }
};

}  // namespace

// Some events and offers are only for certain players, for example for players in some countries. Testers can see the rule for that
// in the debug menu. This function writes a line for each criterion of the rule, such as "- countries [US,CA]: True". "True" means
// that the criterion fits this player.
//
// `lines` tells what the rule is for: events and offers get fewer lines than small tasks, which get all of them.
std::string DescribeSegmentation(const SegmentationData& rule, SegmentationLines lines) {
    const bool showsAllLines = lines == SegmentationLines::All;
    UserDataBehaviour& player = GetPlayer();
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();   // what is saved about the player for such rules
    const int level = player.GetProgress().GetLevelIndex();
    const Version version = Version::Parse(Engine::Platform::GetAppVersion()).value_or(*Version::Parse("0.0"));
    Dump dump;
    dump.Add("level", rule.level, level);
    if (showsAllLines) dump.Add("actualLevel", rule.actualLevel, level + 1);   // the same level, but counted from 1
    dump.Add("levelsLast1d", rule.levelsLast1d, facts.GetLevelsWonInLastDays(1));
    dump.Add("levelsLast3d", rule.levelsLast3d, facts.GetLevelsWonInLastDays(3));
    dump.Add("levelsLast7d", rule.levelsLast7d, facts.GetLevelsWonInLastDays(7));
    // A tier is the price of a purchase in dollars, rounded up.
    dump.Add("totalTier", rule.totalTier, facts.GetTotalTier());
    dump.Add("maxTier", rule.maxTier, facts.GetMaxTier());
    dump.Add("lastTier", rule.lastTier, facts.GetLastTier());
    dump.Add("dynamicTier", rule.currentTier, GetConfiguration().ui.shopPopup.tier);
    dump.Add("age", rule.age, static_cast<int>(facts.GetDaysSinceAccountCreation()));
    dump.Add("daysSinceLastPurchase", rule.daysSinceLastPurchase, static_cast<int>(facts.GetDaysSinceLastPurchase()));
    dump.Add("totalPaymentCount", rule.totalPaymentCount, facts.GetTotalPaymentCount());
    dump.Add("lastBoughtBundleId", rule.lastBoughtBundleId, facts.GetLastBoughtBundleId());
    dump.Add("boughtBundleId", rule.boughtBundleId, facts.GetBoughtBundleId());
    if (showsAllLines) {
        dump.Add("boughtOfferId", rule.boughtOfferId, facts.GetBoughtOfferId());
        dump.Add("seenOfferId", rule.seenOfferId, facts.GetSeenOfferId());
    }
    dump.Add("lastBoughtPiggyId", rule.lastBoughtPiggyId, facts.GetLastBoughtPiggyId());
    dump.Add("lastBoughtPiggyBundleId", rule.lastBoughtPiggyBundleId, facts.GetLastBoughtPiggyBundleId());
    dump.Add("boughtPiggyBundleId", rule.boughtPiggyBundleId, facts.GetBoughtPiggyBundleId());
    dump.Add("fillsSinceLastBoughtPiggy", rule.fillsSinceLastBoughtPiggy, facts.GetFillsSinceLastPurchasePiggy());
    // To the game, "de" and "DE" are the same country. But this text only ignores the case for offers. So for events and small
    // tasks, it can say "False" although the player's country fits.
    const bool mustCountryMatchCase = lines != SegmentationLines::OfOffers;
    dump.Add("countries", rule.countries, GetConfiguration().country, mustCountryMatchCase);
    dump.Add("versions", rule.versions, version);
    // The ORBIX is an ID of the phone. With it, a rule can be for single players.
    dump.Add("orbixs", rule.orbixs, Vantor::OrbixSdk::OrbixService::GetService().GetOrbix(), /*caseSensitive=*/false);
    if (!showsAllLines) return dump.text;
    dump.Add("clubs", rule.clubs, player.GetSettings().GetClubSettings().GetClubId(), /*caseSensitive=*/false);
    // Rules can also list offers and small tasks ("ME", micro events) by their numbers.
    dump.AddAny("seenOfferNumericId", rule.seenOfferNumericId, facts.GetSeenOfferNumericId());
    dump.AddNone("unseenOfferNumericId", rule.unseenOfferNumericId, facts.GetSeenOfferNumericId());
    dump.AddAny("seenMEnumericId", rule.seenMENumericId, facts.GetSeenMEnumericId());
    dump.AddAny("finishedMEnumericId", rule.finishedMENumericId, facts.GetFinishedMEnumericId());
    dump.AddAny("boughtOfferNumericId", rule.boughtOfferNumericId, facts.GetBoughtOfferNumericId());
    dump.AddNone("unboughtOfferNumericId", rule.unboughtOfferNumericId, facts.GetBoughtOfferNumericId());
    return dump.text;
}

std::string DescribeSegmentation(const std::string& segmentationId, SegmentationLines lines) {
    const auto* rule = segmentationId.empty() ? nullptr : GetConfiguration().GetSegmentationDataById(segmentationId);
    return DescribeSegmentation(rule ? *rule : SegmentationData(), lines);
}

}  // namespace Corvex
