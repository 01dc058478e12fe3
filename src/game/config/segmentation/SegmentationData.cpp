#include "game/config/segmentation/SegmentationData.h"

#include <algorithm>
#include <concepts>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Platform.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/PlayerFacts.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/ports/IBattlePass.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/words/BoostTypes.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {
namespace {

auto GetValue(const auto& fact) {
    if constexpr (std::invocable<decltype(fact)>) {
        return fact();
    } else {
        return fact;
    }
}

// A criterion that is not set holds. Facts that take some work come as functions.
template <class R>
bool Holds(const SegmentationData::Ranges<R>& ranges, const auto& fact) {
    return !ranges || std::ranges::any_of(*ranges, [value = GetValue(fact)](const R& range) {
        return range.IsInRange(value);
    });
}
bool Holds(const std::optional<IdRange>& ids, const auto& fact, bool caseSensitive = true) {
    return !ids || ids->Matches(caseSensitive, fact);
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

}  // namespace

bool SegmentationData::IsInVersionRange() const {
    return Holds(versions, [] {
        return Version::Parse(Engine::Platform::GetAppVersion()).value_or(*Version::Parse("0.0"));
    });
}

// Without a player, as in tools, only the version counts.
bool SegmentationData::IsInRange() const {
    if (!IsInVersionRange()) return false;
    auto* player = PlayerFacts::GetUserData();
    return !player || (FitsProgress(*player) && FitsPurchases(*player) && FitsOffers(*player) && FitsPlayer(*player) &&
                       FitsPossessions(*player) && FitsTournaments(*player));
}

bool SegmentationData::FitsProgress(UserDataBehaviour& player) const {
    const int levelIndex = player.GetProgress().GetLevelIndex();
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(level, levelIndex) && Holds(actualLevel, levelIndex + 1) &&
           Holds(levelsLast1d, [&] { return facts.GetLevelsWonInLastDays(1); }) &&
           Holds(levelsLast3d, [&] { return facts.GetLevelsWonInLastDays(3); }) &&
           Holds(levelsLast7d, [&] { return facts.GetLevelsWonInLastDays(7); });
}

bool SegmentationData::FitsPurchases(UserDataBehaviour& player) const {
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(avgTier3, [&] { return facts.GetRoundedAverageTier(3); }) &&
           Holds(avgTier5, [&] { return facts.GetRoundedAverageTier(5); }) &&
           Holds(avgTier10, [&] { return facts.GetRoundedAverageTier(10); }) &&
           Holds(totalTier, facts.GetTotalTier()) && Holds(maxTier, facts.GetMaxTier()) &&
           Holds(lastTier, facts.GetLastTier()) && Holds(currentTier, facts.GetTier(TierType::DynamicTier)) &&
           Holds(daysSinceLastPurchase, static_cast<int>(facts.GetDaysSinceLastPurchase())) &&
           Holds(totalPaymentCount, facts.GetTotalPaymentCount()) &&
           Holds(lastBoughtBundleId, facts.GetLastBoughtBundleId()) &&
           Holds(boughtBundleId, facts.GetBoughtBundleId()) && Holds(lastBoughtPiggyId, facts.GetLastBoughtPiggyId()) &&
           Holds(lastBoughtPiggyBundleId, facts.GetLastBoughtPiggyBundleId()) &&
           Holds(boughtPiggyBundleId, facts.GetBoughtPiggyBundleId()) &&
           Holds(fillsSinceLastBoughtPiggy, facts.GetFillsSinceLastPurchasePiggy());
}

bool SegmentationData::FitsOffers(UserDataBehaviour& player) const {
    const SegmentationSetting& facts = player.GetSettings().GetSegmentation();
    return Holds(boughtOfferId, facts.GetBoughtOfferId()) && Holds(seenOfferId, facts.GetSeenOfferId()) &&
           HoldsForAny(boughtOfferNumericId, facts.GetBoughtOfferNumericId()) &&
           HoldsForNone(unboughtOfferNumericId, facts.GetBoughtOfferNumericId()) &&
           HoldsForAny(seenOfferNumericId, facts.GetSeenOfferNumericId()) &&
           HoldsForNone(unseenOfferNumericId, facts.GetSeenOfferNumericId()) && Holds(seenMEId, facts.GetSeenMEId()) &&
           HoldsForNone(seenMENumericId, facts.GetSeenMEnumericId()) && Holds(finishedMEId, facts.GetFinishedMEId()) &&
           HoldsForNone(finishedMENumericId, facts.GetFinishedMEnumericId());
}

bool SegmentationData::FitsPlayer(UserDataBehaviour& player) const {
    const GameConfigurationWrapper& document = player.GetProgress().GetConfiguration();
    const auto getClub = [&] {
        return Extension::JsonDataExtension::GetStringValue(document.clubProfile, "clubId").value_or("");
    };
    return Holds(age, static_cast<int>(player.GetSettings().GetSegmentation().GetDaysSinceAccountCreation())) &&
           Holds(countries, document.country, false) && (!clubs || clubs->Matches(false, getClub())) &&
           (!orbixs || orbixs->Matches(false, Vantor::OrbixSdk::OrbixService::GetService().GetOrbix())) &&
           Holds(onlyARO, player.GetSettings().GetIsAdOriented());
}

bool SegmentationData::FitsPossessions(UserDataBehaviour& player) const {
    UserConsumables& goods = player.GetConsumables();
    const auto getRelativeGold = [&] {
        const auto pack = player.GetProgress().GetConfiguration().ui.shopPopup.GetAdjustedGoldByMultiplier(1);
        return static_cast<float>(goods.GetGold()) / static_cast<float>(pack);
    };
    const bool hasTicket = goods.GetGoodSetting(GoodType::BattlePassTicket)->GetValue() >= 1;
    return Holds(inventoryGold, getRelativeGold) && HoldsForMissingSouvenirs(player) &&
           Holds(battlePassProgressLevel, DataFramework::Get<IBattlePass>()->GetCurrentLevel()) &&
           Holds(battlePassHasGoldenTicket, hasTicket) &&
           (!plbBombStock || goods.GetBoostAmount(Zuzivaz::BoostTypes::TwoAdditionalBombs) <= *plbBombStock);
}

// Who has opened all gates lacks nothing that could be asked for.
bool SegmentationData::HoldsForMissingSouvenirs(UserDataBehaviour& player) const {
    if (!missingSouvenirs) return true;
    GameConfigurationWrapper& document = player.GetProgress().GetConfiguration();
    const int lastCity = std::max(static_cast<int>(document.GetCities(true).size()) - 1, 0);
    const int cityId = std::clamp(player.GetProgress().GetMaxWorld(), 0, lastCity);
    const auto* city = document.GetCity(cityId);
    if (!city) return true;
    CollectionSetting& collection = player.GetProgress().GetWorld(cityId).GetCollection();
    const int gate = collection.GetCurrentGateIndex(*city);
    if (gate == -1) return true;
    int missing = 0;   // less what there is too much of others
    for (const int souvenir : city->GetCollectableIndicesForGate(gate)) {
        missing += city->GetRequiredAmountForCollectable(souvenir) - collection.GetCollectables()[souvenir].GetAmount();
    }
    return Holds(missingSouvenirs, missing);
}

// Where no tournament is open, or the player has no rank yet, everybody fits.
bool SegmentationData::FitsTournaments(UserDataBehaviour& player) const {
    const auto leaderboard = DataFramework::Get<ITournaments>();
    if (allowedLeagues || leagueRank) {
        const auto* tournament = leaderboard->GetActiveTournament(SharedLeagueTypes::UserLeagues);
        if (tournament && tournament->HasRankingInformation()) {
            if (!Holds(allowedLeagues, tournament->GetLeague())) return false;
            if (tournament->GetOwnRank() && !Holds(leagueRank, *tournament->GetOwnRank())) return false;
        }
    }
    if (!eocRank) return true;
    const auto* tournament = leaderboard->GetActiveTournament(SharedLeagueTypes::UserEOC);
    return !tournament || !tournament->GetOwnRank() || Holds(eocRank, *tournament->GetOwnRank());
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::SegmentationData>();
