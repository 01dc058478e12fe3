#include "game/tournaments/eoc/PopupEOCRanking.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/PopupHallOfFame.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

REGISTER_COMPONENT(PopupEOCRanking)
REGISTER_COMPONENT(PopupEOCInfo)

namespace {

// Returns the players that the ranking lists: the best ones, and at the end, the player themselves if they aren't among these.
std::vector<RankingUserProfile> GetEntries(const TournamentHandler& tournament) {
    auto entries = tournament.GetCurrentLeaderboard()->topRanks;
    const RankingUserProfile* own = tournament.GetOwnEntry();   // the server sends it separately; null without a rank
    const bool isAmongBest = own && own->rank < std::ssize(entries);
    if (!own || isAmongBest) return entries;

    RankingUserProfile me = DataFramework::Get<LeaderboardBehaviour>()->GetMyRankingEntry();   // with the latest name and picture
    me.score = own->score;
    me.rank = own->rank;
    const auto listed = std::ranges::find_if(entries, &RankingUserProfile::isOwn);
    if (listed == entries.end()) {
        entries.push_back(me);
    } else {   // the server's answer contradicts itself: the player is among the best, but `own` has a worse rank
        me.rank = listed->rank;
        *listed = me;
    }
    return entries;
}

}  // namespace

void PopupEOCRanking::Describe(Engine::Fields& fields) {
    PopupEOC::Describe(fields);
    LIST_FIELDS(fields, rankingScrollView, rowTemplate, noInternetGO, emptyRankingTextGO, loadingSpinnerGO, loadingRewardsGO,
                hallOfFameButton, infoButton, timeLeftText, podiumPlayers);
}

void PopupEOCRanking::OnCreate() {
    PopupEOC::OnCreate();
    TournamentHandler::stateChanged.Add(this, &PopupEOCRanking::OnTournamentStateChanged);
    hallOfFameButton->clicked.Add(*this, [] { PopupManager::GetInstance().ShowPopup<PopupHallOfFame>(); });
    infoButton->clicked.Add(*this, [] { PopupManager::GetInstance().ShowPopup<PopupEOCInfo>(); });
}

// Shows the ranking of the Lantern Festival's tournament, and requests a new one. The old ranking stays visible until then, unless
// it is outdated.
void PopupEOCRanking::UpdatePopup(const PopupData&) {
    TournamentHandler& tournament = EOCTournament::Get();
    // When players enter the tournament of a new week, the map sets `requiresRefresh`, because the old ranking is outdated.
    const bool isRankingValid = tournament.GetCurrentLeaderboard() && !tournament.requiresRefresh;
    tournament.requiresRefresh = false;
    for (const auto& hint : {noInternetGO, emptyRankingTextGO, loadingRewardsGO}) hint->SetActive(false);
    loadingSpinnerGO->SetActive(!isRankingValid);
    if (isRankingValid) {
        UpdateRanks();
    } else {
        Clear();
    }
    UpdateTime();
    const auto onResponse = [self = Engine::Handle(this)] {
        if (self) self->OnResponse();
    };
    tournament.UpdateLeaderboard(onResponse, onResponse);
}

// Removes the rows of the ranking, and the players from the podium.
void PopupEOCRanking::Clear() {
    for (const auto& [id, row] : leagueMemberItems) row->GetObject().Destroy();
    leagueMemberItems.clear();
    rankingScrollView->RemovePinnedCopy();
    for (const auto& player : podiumPlayers) player->GetObject().SetActive(false);
}

// Ignores changes while the popup is waiting for a response.
void PopupEOCRanking::OnTournamentStateChanged(TournamentHandler& tournament) {
    const bool isWaiting = loadingSpinnerGO->IsActiveSelf();
    if (&tournament != &EOCTournament::Get() || !GetObject().IsActive() || isWaiting) return;
    // The ranking is removed when the tournament ends. Waits for the final one, instead of reporting a lost connection.
    if (!tournament.GetCurrentLeaderboard()) return UpdatePopup({});
    OnResponse();
}

// Shows the latest ranking that there is. Also called if a request has failed.
void PopupEOCRanking::OnResponse() {
    loadingSpinnerGO->SetActive(false);
    const bool hasRanking = EOCTournament::Get().GetCurrentLeaderboard().has_value();
    noInternetGO->SetActive(!hasRanking);
    if (hasRanking) {
        UpdateRanks();
    } else {
        Clear();
    }
}

// Shows the ranking that the server has sent. The best players also stand on a podium, whose places are hidden until Set().
void PopupEOCRanking::UpdateRanks() {
    const TournamentHandler& tournament = EOCTournament::Get();
    const auto entries = GetEntries(tournament);
    for (const auto& player : podiumPlayers) player->GetObject().SetActive(false);
    rankingScrollView->GenerateItems(
        entries, leagueMemberItems, rowTemplate,
        [&](EOCRankingUserItem& row, const RankingUserProfile& entry, int) {
            row.SetRankingEntry(entry);
            if (entry.rank >= 0 && entry.rank < std::ssize(podiumPlayers)) podiumPlayers[entry.rank]->Set(entry);
        },
        /*pinMyRow=*/true);
    const bool isRanked = tournament.GetOwnRank().value_or(-1) >= 0;
    emptyRankingTextGO->SetActive(entries.empty() && !isRanked);
    const bool isFromLastWeek = !EOCTournament::IsCurrent();
    loadingRewardsGO->SetActive(isFromLastWeek && isRanked);   // tells the player that their rank wins a reward
}

void PopupEOCRanking::OnUpdate() { UpdateTime(); }

// Shows how long the tournament of the Lantern Festival goes on.
void PopupEOCRanking::UpdateTime() {
    const auto left = EOCTournament::Get().GetRemainingTimeSpan();
    const bool isOver = !EOCTournament::IsCurrent() || left <= std::chrono::milliseconds(0);
    const bool isFarAway = left >= std::chrono::days(8);   // DescribeTimeLeft() rounds up, so 7 days and an hour are "8d"
    if (isOver) {
        timeLeftText->SetText(Translate("pu_tournamentEnd_header"));
    } else if (isFarAway) {
        timeLeftText->SetText(Translate("time_over_a_week"));
    } else {
        timeLeftText->SetText(Translate("tournament_left", EOCTournament::DescribeTimeLeft()));
    }
}

// --- Explanation of the rewards

void PopupEOCInfo::Describe(Engine::Fields& fields) {
    PopupEOC::Describe(fields);
    LIST_FIELDS(fields, rowTemplate, rankInfoParent);
}

void PopupEOCInfo::OnCreate() {
    PopupEOC::OnCreate();
    hidesPopupsBelow = true;
}

// Shows the reward for each range of ranks in the tournament of the Lantern Festival.
void PopupEOCInfo::UpdatePopup(const PopupData&) {
    for (const auto& old : rankInfos) old->GetObject().DestroyImmediately();
    rankInfos.clear();
    const auto* data = EOCTournament::Get().GetTournamentData();
    if (!data) return;
    for (const auto& band : data->leagueDefinition.ranks) {
        EOCRankInfo& row = Engine::SceneObject::Instantiate(rowTemplate, rankInfoParent.Get());
        row.GetObject().SetActive(true);
        row.SetRankData(band);
        rankInfos.push_back(row);
    }
}

}  // namespace Corvex::Zuzivaz
