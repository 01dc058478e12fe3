#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/segmentation/Ranges.h"

namespace Corvex {

// A rule that defines a group of players. A player must meet all criteria that are set. If a criterion has several
// ranges, one of them is enough. If its list of ranges is empty, no player meets it.
struct SegmentationData {
    template <class R>
    using Ranges = std::optional<std::vector<R>>;

    std::string id;

    Ranges<Range> level;         // counted from 0
    Ranges<Range> actualLevel;   // counted from 1
    Ranges<Range> levelsLast1d, levelsLast3d, levelsLast7d;

    // Price tiers of the player's purchases.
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
    // Players who have seen or finished one of these micro events don't belong to the group. `seenOfferNumericId` is the opposite.
    Ranges<Range> seenMENumericId, finishedMENumericId;

    std::optional<IdRange> countries;
    Ranges<VersionsRange> versions;

    std::optional<IdRange> lastBoughtPiggyId, lastBoughtPiggyBundleId;
    Ranges<Range> fillsSinceLastBoughtPiggy;
    std::optional<IdRange> boughtPiggyBundleId;

    Ranges<LeaguesRange> allowedLeagues;
    Ranges<Range> eocRank, leagueRank;

    Ranges<FloatRange> inventoryGold;   // in multiples of the smallest gold pack in the shop
    Ranges<Range> missingSouvenirs;     // for the current gate
    Ranges<Range> battlePassProgressLevel;
    std::optional<bool> battlePassHasGoldenTicket;
    std::optional<IdRange> orbixs, clubs;
    std::optional<bool> onlyARO;        // ad-oriented players
    std::optional<int> plbBombStock;    // the player has at most this many pre-level bombs

    bool IsInRange() const;
    bool IsInVersionRange() const;
};

}  // namespace Corvex
