#include <algorithm>
#include <concepts>

#include "engine/core/JsonRecord.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/segmentation/SegmentationData.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/ports/IBattlePass.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/PlayerFacts.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/words/BoostTypes.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {
namespace {

// Returns the value itself, or the result if `fact` is a function that computes the value.
auto GetValue(const auto& fact) {
    if constexpr (std::invocable<decltype(fact)>) {
        return fact();
    } else {
        return fact;
    }
}

// Offers and events can be meant for certain players, for example for those who have won 30 to 50 levels. `ranges` are the values
// that are allowed, and `fact` is the player's value. Returns true if it lies in one of the ranges, or if nothing is required.
// `fact` can also be a function, which is only called if its result is needed.
template <class R>
bool Holds(const SegmentationData::Ranges<R>& ranges, const auto& fact) {
    if (!ranges) return true;
    const auto value = GetValue(fact);
    return std::ranges::any_of(*ranges, [&](const R& range) { return range.IsInRange(value); });
}
bool Holds(const std::optional<IdRange>& ids, const auto& fact) { return !ids || ids->Matches(/*caseSensitive=*/true, fact); }
bool HoldsIgnoringCase(const std::optional<IdRange>& ids, const auto& fact) {
    return !ids || ids->Matches(/*caseSensitive=*/false, GetValue(fact));
}
template <class Fact>
bool Holds(const std::optional<Fact>& wanted, Fact fact) {
    return !wanted || *wanted == fact;
}

bool HaveAny(const std::vector<Range>& ranges, const std::vector<int>& ids) {
    return std::ranges::any_of(ranges, [&](const Range& range) {
        return std::ranges::any_of(ids, [&](int id) { return range.IsInRange(id); });
    });
}
bool HoldsForAny(const SegmentationData::Ranges<Range>& ranges, const std::vector<int>& ids) {
    return !ranges || HaveAny(*ranges, ids);
}
bool HoldsForNone(const SegmentationData::Ranges<Range>& ranges, const std::vector<int>& ids) {
    return !ranges || !HaveAny(*ranges, ids);
}

// Checks how far the player is, and how much they play. In rules, `level` counts the levels from 0, and `actualLevel` from 1.
bool FitsProgress(const SegmentationData& rule, UserDataBehaviour& player) {
    const int levelIndex = player.GetProgress().GetLevelIndex();
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(rule.level, levelIndex) && Holds(rule.actualLevel, levelIndex + 1) &&
           Holds(rule.levelsLast1d, [&] { return facts.GetLevelsWonInLastDays(1); }) &&
           Holds(rule.levelsLast3d, [&] { return facts.GetLevelsWonInLastDays(3); }) &&
           Holds(rule.levelsLast7d, [&] { return facts.GetLevelsWonInLastDays(7); });
}

// Offers and events can be meant for certain players. Returns true if this player has paid as much with real money as the rule
// requires. A tier is a price, rounded up to whole dollars. For example, `avgTier3` is the average of the latest three purchases,
// and `currentTier` is the highest price that the backend knows from all of the player's phones. The averages take time to
// calculate. So they are passed as functions, which are only called if the rule needs them.
bool FitsPayments(const SegmentationData& rule, UserDataBehaviour& player) {
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(rule.avgTier3, [&] { return facts.GetRoundedAverageTier(3); }) &&
           Holds(rule.avgTier5, [&] { return facts.GetRoundedAverageTier(5); }) &&
           Holds(rule.avgTier10, [&] { return facts.GetRoundedAverageTier(10); }) &&
           Holds(rule.totalTier, facts.GetTotalTier()) && Holds(rule.maxTier, facts.GetMaxTier()) &&
           Holds(rule.lastTier, facts.GetLastTier()) && Holds(rule.currentTier, facts.GetTier(TierType::DynamicTier)) &&
           Holds(rule.daysSinceLastPurchase, static_cast<int>(facts.GetDaysSinceLastPurchase())) &&
           Holds(rule.totalPaymentCount, facts.GetTotalPaymentCount());
}

// Checks which bundles the player has bought with real money. `lastBoughtBundleId` is the latest one, and `boughtBundleId` stands
// for all of them.
bool FitsBoughtBundles(const SegmentationData& rule, UserDataBehaviour& player) {
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(rule.lastBoughtBundleId, facts.GetLastBoughtBundleId()) && Holds(rule.boughtBundleId, facts.GetBoughtBundleId());
}

// Checks which piggy banks the player has bought. They are sold as bundles, and the game saves the bundles' IDs. Only the backend
// fills `lastBoughtPiggyId` and `fillsSinceLastBoughtPiggy`.
bool FitsPiggyBanks(const SegmentationData& rule, UserDataBehaviour& player) {
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(rule.lastBoughtPiggyBundleId, facts.GetLastBoughtPiggyBundleId()) &&
           Holds(rule.boughtPiggyBundleId, facts.GetBoughtPiggyBundleId()) &&
           Holds(rule.lastBoughtPiggyId, facts.GetLastBoughtPiggyId()) &&
           Holds(rule.fillsSinceLastBoughtPiggy, facts.GetFillsSinceLastPurchasePiggy());
}

// Checks which offers and micro events (ME) the player has seen, bought or finished. Despite their names, `seenMENumericId` and
// `finishedMENumericId` exclude players who have seen or finished one of these events.
bool FitsOffers(const SegmentationData& rule, UserDataBehaviour& player) {
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(rule.boughtOfferId, facts.GetBoughtOfferId()) && Holds(rule.seenOfferId, facts.GetSeenOfferId()) &&
           HoldsForAny(rule.boughtOfferNumericId, facts.GetBoughtOfferNumericId()) &&
           HoldsForNone(rule.unboughtOfferNumericId, facts.GetBoughtOfferNumericId()) &&
           HoldsForAny(rule.seenOfferNumericId, facts.GetSeenOfferNumericId()) &&
           HoldsForNone(rule.unseenOfferNumericId, facts.GetSeenOfferNumericId()) && Holds(rule.seenMEId, facts.GetSeenMEId()) &&
           HoldsForNone(rule.seenMENumericId, facts.GetSeenMEnumericId()) && Holds(rule.finishedMEId, facts.GetFinishedMEId()) &&
           HoldsForNone(rule.finishedMENumericId, facts.GetFinishedMEnumericId());
}

// Offers and events can be meant for certain players. Returns true if the age of the player's account, their country, their club
// and their device fit the rule.
bool FitsPlayer(const SegmentationData& rule, UserDataBehaviour& player) {
    const GameConfigurationWrapper& configuration = player.GetProgress().GetConfiguration();
    const int accountAgeInDays = static_cast<int>(player.GetSettings().GetSegmentation().GetDaysSinceAccountCreation());
    // These are functions, because HoldsIgnoringCase() only calls them if their results are needed.
    const auto getClubId = [&] { return player.GetSettings().GetClubSettings().GetClubId(); };
    const auto getDeviceId = [] { return Vantor::OrbixSdk::OrbixService::GetService().GetOrbix(); };
    return Holds(rule.age, accountAgeInDays) && HoldsIgnoringCase(rule.countries, configuration.country) &&
           HoldsIgnoringCase(rule.clubs, getClubId) && HoldsIgnoringCase(rule.orbixs, getDeviceId) &&
           Holds(rule.onlyARO, player.GetSettings().GetIsAdOriented());   // ARO: ad-oriented players
}

// In each city, gates block the way until the player has collected enough souvenirs. Returns true if the number of souvenirs that
// are missing for the next gate fits the rule. If all gates are open, the rule is ignored.
bool HoldsForMissingSouvenirs(const SegmentationData& rule, UserDataBehaviour& player) {
    if (!rule.missingSouvenirs) return true;
    GameConfigurationWrapper& configuration = player.GetProgress().GetConfiguration();
    const int lastCity = std::max(static_cast<int>(configuration.GetCities(/*releasedContentOnly=*/true).size()) - 1, 0);
    // Uses the player's city, or the last one if the configuration lacks it.
    const int cityId = std::clamp(player.GetProgress().GetMaxWorld(), 0, lastCity);
    const auto* city = configuration.GetCity(cityId);
    if (!city) return true;
    CollectionSetting& collection = player.GetProgress().GetWorld(cityId).GetCollection();
    const int gate = collection.GetCurrentGateIndex(*city);
    const bool areAllGatesOpen = gate == -1;
    if (areAllGatesOpen) return true;
    int missing = 0;   // a surplus of one kind of souvenir makes up for other kinds
    for (const int souvenir : city->GetCollectableIndicesForGate(gate)) {
        missing += city->GetRequiredAmountForCollectable(souvenir) - collection.GetCollectables()[souvenir].GetAmount();
    }
    return Holds(rule.missingSouvenirs, missing);
}

// Checks what the player has. The rule counts gold in multiples of the smallest pack of gold in the shop. PLB means pre-level
// booster.
bool FitsPossessions(const SegmentationData& rule, UserDataBehaviour& player) {
    UserConsumables& goods = player.GetConsumables();
    const auto getGoldInPacks = [&] {
        const auto& shop = player.GetProgress().GetConfiguration().ui.shopPopup;
        const int smallestPack = shop.GetGoldInSmallestPack();
        return static_cast<float>(goods.GetGold()) / static_cast<float>(smallestPack);
    };
    const bool hasTicket = goods.GetGoodSetting(GoodType::BattlePassTicket)->GetValue() >= 1;
    return Holds(rule.inventoryGold, getGoldInPacks) && HoldsForMissingSouvenirs(rule, player) &&
           Holds(rule.battlePassProgressLevel, DataFramework::Get<IBattlePass>()->GetCurrentLevel()) &&
           Holds(rule.battlePassHasGoldenTicket, hasTicket) &&
           (!rule.plbBombStock || goods.GetBoostAmount(Zuzivaz::BoostTypes::TwoAdditionalBombs) <= *rule.plbBombStock);
}

// Checks the player's league, and their ranks in the league and at the Lantern Festival (EOC). Ignores a criterion if its
// tournament isn't running, or if the player has no rank yet.
bool FitsTournaments(const SegmentationData& rule, UserDataBehaviour& player) {
    const auto leaderboard = DataFramework::Get<ITournaments>();
    if (rule.allowedLeagues || rule.leagueRank) {
        const auto* tournament = leaderboard->GetActiveTournament(SharedLeagueTypes::UserLeagues);
        if (tournament && tournament->HasRankingInformation()) {
            if (!Holds(rule.allowedLeagues, tournament->GetLeague())) return false;
            if (tournament->GetOwnRank() && !Holds(rule.leagueRank, *tournament->GetOwnRank())) return false;
        }
    }
    if (!rule.eocRank) return true;
    const auto* tournament = leaderboard->GetActiveTournament(SharedLeagueTypes::UserEOC);
    return !tournament || !tournament->GetOwnRank() || Holds(rule.eocRank, *tournament->GetOwnRank());
}

}  // namespace

// Segmentation rules choose the players for whom an offer, an event or another entry of the configuration is meant. A player must
// meet all criteria that the rule sets.
bool PlayerFacts::Fits(const SegmentationData& rule) const {
    UserDataBehaviour& player = GetUser();
    return rule.IsInVersionRange() && FitsProgress(rule, player) && FitsPayments(rule, player) &&
           FitsBoughtBundles(rule, player) && FitsPiggyBanks(rule, player) && FitsOffers(rule, player) &&
           FitsPlayer(rule, player) && FitsPossessions(rule, player) && FitsTournaments(rule, player);
}

}  // namespace Corvex
