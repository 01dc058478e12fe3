#include "game/tournaments/popups/PopupLeaderboard.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/GameConfigLoader.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/extensions/Extensions.h"

namespace Corvex::Zuzivaz {

using Extension::StringExtensions;
using enum LeaderboardState;

REGISTER_COMPONENT(PopupLeaderboard)

namespace {

std::string GetKind(const TournamentHandler& tournament) { return Engine::ToName(tournament.GetTournamentType()); }

// Returns the player's score in the ranking. While the tournament is running, the score on this device may be newer.
int GetLatestScore(TournamentHandler& tournament) {
    if (!tournament.HasRankingInformation()) return tournament.GetLocalScore();
    const int rankedScore = tournament.GetOwnScore().value_or(0);
    return tournament.GetState() == RunningWithScore ? std::max(rankedScore, tournament.GetLocalScore()) : rankedScore;
}

}  // namespace

void PopupLeaderboard::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, ownBadge, rankEntryTemplate, rankingEntries, rankObject, noRankObject, resultButton, headerText,
             leagueHeaderText, statusBox);
}

TournamentHandler& PopupLeaderboard::GetTournament() {
    return DataFramework::Get<LeaderboardBehaviour>()->GetSuitableTournament(SharedLeagueTypes::UserLeagues);
}

void PopupLeaderboard::OnCreate() {
    PopupBase::OnCreate();
    resultButton->clicked.Add(this, &PopupLeaderboard::OnResultButtonPressed);
    TournamentHandler::stateChanged.Add(this, &PopupLeaderboard::OnLeaderboardStateChanged);
    statusBox->SetRefreshAction([this] {
        RequestRanking();
        DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();   // describes the current tournaments
    });
}

// Shows the ranking of the running tournament, and requests the latest version of it. If no tournament is running, shows the next
// or the last one.
void PopupLeaderboard::UpdatePopup(const PopupData&) {
    isActive = true;
    hasTriedToSendScore = false;
    // A lesson may be waiting for this button, to point at it.
    if (auto* lesson = FTUEManager::GetInstance()->GetCurrentFTUE<EventInfoFTUE>()) lesson->infoButton = statusBox->GetHelpButton();
    const bool hasRanks = !currentRankEntryItems.empty();
    UpdateLeaderboard(/*keepRanks=*/hasRanks);   // if the popup was open before, its old ranks stay until the new ranking arrives
    RequestRanking();
}

void PopupLeaderboard::SetSorting(int order) {
    PopupBase::SetSorting(order);
    statusBox->SetBaseSortingLayer(GetComponent<Engine::Canvas>()->sortingOrder);
}

// After the end of a tournament, the ranking is hidden until the player taps the result button. Hides it again for the next time.
void PopupLeaderboard::ClosePopup() {
    isActive = false;
    if (resultButtonPressed && GetTournament().GetState() == FinishedWithScore) {
        resultButtonPressed = false;
        rankObject->SetActive(false);
        resultButton->GetObject().SetActive(true);
    }
    PopupBase::ClosePopup();
}

void PopupLeaderboard::OnDisable() {
    isActive = false;   // necessary if the popup was closed without ClosePopup()
    PopupBase::OnDisable();
}

void PopupLeaderboard::RequestRanking() {
    GetTournament().UpdateLeaderboard([self = Engine::Handle(this)] {
        if (self && PopupLeaderboard::IsActive()) self->UpdateLeaderboard(/*keepRanks=*/false);
    });
}

// Ignores the argument, because the tournament that has changed may not be the tournament that the popup shows.
void PopupLeaderboard::OnLeaderboardStateChanged(TournamentHandler&) {
    if (isActive) UpdateLeaderboard(/*keepRanks=*/false);
}

void PopupLeaderboard::OnResultButtonPressed() {
    resultButtonPressed = true;
    resultButton->GetObject().SetActive(false);
    rankObject->SetActive(true);
}

// --- Contents

// Shows the tournament in its current state. After the end, the ranking only appears when the player taps the result button.
// `keepRanks` leaves the old ranks until new ones arrive.
void PopupLeaderboard::UpdateLeaderboard(bool keepRanks) {
    TournamentHandler& tournament = GetTournament();
    const LeaderboardState state = tournament.GetState();
    const bool isResult = state == FinishedWithScore;
    if (!isResult) resultButtonPressed = false;
    resultButton->GetObject().SetActive(isResult && !resultButtonPressed);
    if (!tournament.HasMinRequirements()) return;   // there is no tournament, or the player's level is too low for it
    rankObject->SetActive(state == RunningWithScore || (isResult && resultButtonPressed));
    UpdateTimes(tournament);
    UpdateMe(tournament);
    if (!keepRanks) UpdateRanks(tournament);
    SendMissingScore(tournament);   // the ranking may show that the server doesn't know the player's latest score yet
}

// Shows the player's score, rank and league above the ranking. If they don't take part yet, invites them.
void PopupLeaderboard::UpdateMe(TournamentHandler& tournament) {
    const bool hasRank = tournament.GetState() == RunningWithScore || tournament.GetState() == FinishedWithScore;
    const auto ownRank = hasRank ? tournament.GetOwnRank() : std::nullopt;   // counted from 0
    const int shownRank = ownRank ? *ownRank + 1 : -1;   // -1 hides the rank
    const int leagueInConfiguration = static_cast<int>(tournament.GetLeague());   // may already be that of the next tournament
    statusBox->SetRankInformation(TournamentStatusBox::StatusBoxType::Page, tournament,
                                  {.league = leagueInConfiguration, .score = GetLatestScore(tournament), .rank = shownRank},
                                  /*showRays=*/false, GetComponent<Engine::Canvas>()->sortingOrder);

    const bool isInvited = tournament.CanParticipate() && !tournament.HasRankingInformation();
    const std::string text = isInvited ? Translate("pu_tournamentStart_text_v2_" + GetKind(tournament)) : "";
    statusBox->SetDescription(Extensions::AsTextWithHighlights(text, "LessonHighlight"));
    const bool isNextForFirstWins = tournament.GetTournamentType() == TournamentTypes::UserFirstWins &&
                                    tournament.GetUntilNextTimeSpan() > std::chrono::milliseconds(0);
    statusBox->SetShowEmptyState(isInvited || isNextForFirstWins);   // shows the tournament's icon instead of a result

    ShowLeagueOfRanking(tournament);
}

// Shows the player's league in the tournament of the ranking. The next tournament may already be configured with another league.
// Without a ranking, the badge shows no league, but the text still names the saved one.
void PopupLeaderboard::ShowLeagueOfRanking(TournamentHandler& tournament) {
    const int league = tournament.GetLeagueOfRanking();
    const bool isRanked = tournament.HasRankingInformation();
    ownBadge->Init(tournament.GetTournamentType(), isRanked ? league : -1, /*rank=*/-1);
    const std::string name = Translate("league_" + StringExtensions::ToCamelCase(Engine::ToName(static_cast<LeagueType>(league))));
    leagueHeaderText->SetText(StringExtensions::ToUpperAt(name, 0));
}

// Shows a row for each player in the ranking. Players with the same score share a rank, so each row knows the row above it.
void PopupLeaderboard::UpdateRanks(TournamentHandler& tournament) {
    const auto& ranking = tournament.GetCurrentLeaderboard();
    const bool isRanked = tournament.HasRankingInformation();
    noRankObject->SetActive(!isRanked || ranking->topRanks.empty());
    if (!isRanked) return;
    const LeaderboardProfileContainer* upper = nullptr;
    rankingEntries->GenerateItems(
        ranking->topRanks, currentRankEntryItems, rankEntryTemplate,
        [&](LeaderboardProfileContainer& row, const RankingUserProfile& profile, int) {
            row.SetRankingEntry(profile, upper);
            upper = &row;
        },
        /*pinMyRow=*/false);
}

// Shows how long the tournament goes on, or when the next one begins. Times are rounded up (`addOne`), so that 4 hours and 20
// minutes become "5 hours".
void PopupLeaderboard::UpdateTimes(const TournamentHandler& tournament) {
    using namespace std::chrono_literals;
    const auto describe = [](std::chrono::milliseconds time) {
        return TimeHelper::GenerateTimeString("", time, "", /*useFullWords=*/true, /*addOne=*/true);
    };
    const auto left = tournament.GetRemainingTimeSpan();
    if (tournament.CanParticipate() && left > 0s) {
        headerText->SetText(Translate("pa_leaderboard_header_" + GetKind(tournament)));
        statusBox->SetHeaderText(Translate("tournament_left", describe(left)));
    } else {
        headerText->SetText(Translate("tournament_over"));
        const std::string untilNext = describe(tournament.GetUntilNextTimeSpan());   // empty if the next start isn't known yet
        statusBox->SetHeaderText(untilNext.empty() ? Translate("tournament_nextSoon") : Translate("tournament_next", untilNext));
    }
}

void PopupLeaderboard::OnUpdate() {
    const TournamentHandler& tournament = GetTournament();
    if (tournament.HasMinRequirements()) UpdateTimes(tournament);
}

// --- Outdated rankings

// Sends the player's score to the server if the ranking doesn't contain it yet. Tries only once each time the popup opens.
// Otherwise, it would never stop if the server didn't accept the score.
void PopupLeaderboard::SendMissingScore(TournamentHandler& tournament) {
    const bool isMissing = tournament.GetState() == RunningWithScore && tournament.GetOwnScore() < tournament.GetLocalScore();
    if (!isMissing || hasTriedToSendScore) return;
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    if (!network->IsLastReachable()) return network->ForceCheck();   // the popup updates and tries again when there is a connection
    hasTriedToSendScore = true;
    GetPlayer().SyncWithServer();
    GetPlayer().StartRoutine(GetPlayer().GetCloudSync().WaitForSyncs([self = Engine::Handle(this)] {
        if (self && PopupLeaderboard::IsActive()) self->RequestRanking();
    }));
}

}  // namespace Corvex::Zuzivaz
