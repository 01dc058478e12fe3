#include "game/tournaments/eoc/EOCTournament.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/widgets/text/SpriteAssetExtensions.h"

namespace Corvex::Zuzivaz {

TournamentHandler& EOCTournament::Get() {
    return DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserEOC);
}

// The Lantern Festival has a new tournament each week. Returns false while the game still shows last week's ranking.
bool EOCTournament::IsCurrent() {
    const TournamentHandler& tournament = Get();
    const std::string& shownId = tournament.rankingsLeaderboardId;
    if (shownId.empty()) return true;   // without an ID, the server returns the latest ranking
    return TournamentData::TournamentInfo::FromLeaderboardId(shownId).tournament == tournament.GetConfiguredId();
}

std::string EOCTournament::DescribeTimeLeft() {
    return TimeHelper::GenerateTimeString("", Get().GetRemainingTimeSpan(), "", /*useFullWords=*/false, /*addOne=*/true);
}

std::string EOCTournament::DescribeScore(int score) {
    return SpriteAssetExtensions::AsAssetString(score, SpriteAsset::EOCScore, /*inFront=*/true);
}

const EOCTournament::RankData* EOCTournament::FindBand(int rank) {
    const auto* data = Get().GetTournamentData();
    return data ? data->leagueDefinition.GetRankData(rank) : nullptr;
}

float EOCTournament::GetDifficulty() {
    const auto rank = Get().GetOwnRank();
    const RankData* band = rank ? FindBand(*rank) : nullptr;
    return band && band->difficultyFactor > 0 ? static_cast<float>(band->difficultyFactor) : 1;
}

std::optional<Bundle> EOCTournament::GetReward(const RankData* band) {
    if (!band || !band->isRewardVisibleInRankings) return {};
    const int week = GetPlayer().GetProgress().GetEOCWorld().CountTournamentsSinceLastCity();   // since the last city was released
    return GetConfiguration().GetBundleById(band->GetBundleIdByWeek(week));
}

}  // namespace Corvex::Zuzivaz
