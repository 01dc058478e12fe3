#include "game/tournaments/views/LeaderboardPriceEntry.h"

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LeaderboardPriceEntry)

void LeaderboardPriceEntry::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, rankText, rewardText, rewardMarker); }

// Shows how much gold players get for a range of ranks. Other goods in the reward aren't listed. Marks the range if it contains the
// player's own rank.
void LeaderboardPriceEntry::UpdateWithData(const RankData& entry, bool isOwn) {
    const Range range = entry.rank && !entry.rank->empty() ? entry.rank->front() : Range();
    rankText->SetText(DescribeRanks(range));
    rewardMarker->SetEnabled(isOwn);

    // Each week after the release of a city can have its own reward.
    const int week = GetPlayer().GetProgress().GetEOCWorld().CountTournamentsSinceLastCity();
    const std::string& id = entry.GetBundleIdByWeek(week);
    auto bundle = GetConfiguration().GetBundleById(id);
    if (!bundle) Engine::Log::Warning("the reward bundle {} of a tournament rank doesn't exist", id);
    rewardText->SetText(bundle ? fmt::format("{} <sprite=\"ShopCoin\" index=0>", bundle->goods[GoodType::Gold]) : "");
}

// In a tournament, players with similar ranks get the same reward. Returns a text about these ranks, for example "Ranks 2–10" or
// "Rank 11 and below". The ranks in `range` start at 0, but players count from 1.
std::string LeaderboardPriceEntry::DescribeRanks(const Range& range) {
    const auto asText = [](const std::optional<int>& rank) { return rank ? std::to_string(*rank + 1) : std::string(); };
    const bool isSingleRank = range.min == range.max;
    const bool isEndless = range.max == -1;   // includes all ranks from `min` on
    if (isSingleRank) return Translate("pu_leaderboard_rank", asText(range.min));
    if (isEndless) return Translate("pu_leaderboard_ranksEndless", asText(range.min));
    return Translate("pu_leaderboard_ranks", asText(range.min), asText(range.max));
}

}  // namespace Corvex::Zuzivaz
