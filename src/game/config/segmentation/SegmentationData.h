#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/segmentation/Ranges.h"

namespace Corvex {

// A rule that tells whether the player belongs to a group. All criteria that are set must hold; one of several ranges
// is enough, and an empty list of ranges holds for nobody.
struct SegmentationData {
    template <class R>
    using Ranges = std::optional<std::vector<R>>;

    std::string id;

    Ranges<Range> level;         // counted from 0
    Ranges<Range> actualLevel;   // counted from 1
    Ranges<Range> levelsLast1d, levelsLast3d, levelsLast7d;

    // Price tiers of what the player bought.
    Ranges<Range> avgTier3, avgTier5, avgTier10;
    Ranges<Range> totalTier, maxTier, lastTier, currentTier;

    Ranges<Range> age;   // in days
    Ranges<Range> daysSinceLastPurchase;
    Ranges<Range> totalPaymentCount;

    std::optional<IdRange> lastBoughtBundleId, boughtBundleId;
    std::optional<IdRange> boughtOfferId, seenOfferId;
    Ranges<Range> boughtOfferNumericId, unboughtOfferNumericId;
    Ranges<Range> seenOfferNumericId, unseenOfferNumericId;
    std::optional<IdRange> seenMEId, finishedMEId;
    Ranges<Range> seenMENumericId, finishedMENumericId;   // who has not: they exclude, unlike those of offers

    std::optional<IdRange> countries;
    Ranges<VersionsRange> versions;

    std::optional<IdRange> lastBoughtPiggyId, lastBoughtPiggyBundleId;
    Ranges<Range> fillsSinceLastBoughtPiggy;
    std::optional<IdRange> boughtPiggyBundleId;

    Ranges<LeaguesRange> allowedLeagues;
    Ranges<Range> eocRank, leagueRank;

    Ranges<FloatRange> inventoryGold;   // in units of the smallest gold pack of the shop
    Ranges<Range> missingSouvenirs;     // for the current gate
    Ranges<Range> battlePassProgressLevel;
    std::optional<bool> battlePassHasGoldenTicket;
    std::optional<IdRange> orbixs, clubs;
    std::optional<bool> onlyARO;        // ad-oriented players
    std::optional<int> plbBombStock;    // at most that many bombs for the start of a level

    bool IsInRange() const;
    bool IsInVersionRange() const;
};

}  // namespace Corvex
