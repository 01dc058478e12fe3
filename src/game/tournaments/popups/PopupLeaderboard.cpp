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

// Returns the text that replaces the ranking while there is none. It is empty if the ranking is on its way.
std::string ExplainMissingRanking(const TournamentHandler& tournament) {
    if (!tournament.CanParticipate()) return Translate("tournament_nextSoon");
    const bool isOnline = DataFramework::Get<NetworkReachabilityChecker>()->IsLastReachable();
    if (!isOnline) return Translate("generic_server_unreachable_message");
    const bool hasScore = tournament.GetState() == RunningCachedScore;   // the server will soon rank the player
    return hasScore ? "" : Translate("pu_leaderboard_noRank");           // asks the player to win a level
}

}  // namespace

void PopupLeaderboard::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, ownBadge, rankEntryTemplate, rankingEntries, rankObject, noRankObject, noRankText, resultButton, headerText,
                leagueHeaderText, statusBox);
}

TournamentHandler& PopupLeaderboard::GetTournament() {
    return DataFramework::Get<LeaderboardBehaviour>()->GetSuitableTournament(SharedLeagueTypes::UserLeagues);
}

TournamentHandler& PopupLeaderboard::GetRankedTournament() {
    return DataFramework::Get<LeaderboardBehaviour>()->GetRankedTournament(SharedLeagueTypes::UserLeagues);
}

// This popup shows the ranking of a tournament. When the tournament has ended, the player taps `resultButton` to see the ranking.
// Another button in `statusBox` requests the latest version.
void PopupLeaderboard::OnCreate() {
    PopupBase::OnCreate();
    resultButton->clicked.Add(this, &PopupLeaderboard::OnResultButtonPressed);
    TournamentHandler::stateChanged.Add(this, &PopupLeaderboard::OnLeaderboardStateChanged);
    statusBox->SetRefreshAction([this] {
        RequestRanking();
        DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();   // tells whether a new tournament has started
    });
}

// Called when the player opens the ranking of the tournament. Requests the latest version from the server. If the game still has an
// older one, it is visible until then.
void PopupLeaderboard::UpdatePopup(const PopupData&) {
    isActive = true;
    hasTriedToSendScore = false;
    // A tutorial may be running that points at the help button. It needs to know where this button is.
    if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<EventInfoFTUE>()) {
        tutorial->infoButton = statusBox->GetHelpButton();
    }
    UpdateLeaderboard();
    RequestRanking();
}

void PopupLeaderboard::SetSorting(int order) {
    PopupBase::SetSorting(order);
    statusBox->SetBaseSortingLayer(GetComponent<Engine::Canvas>()->sortingOrder);
}

// After the end of a tournament, the ranking is hidden until the player taps the result button. Hides it again for the next time.
void PopupLeaderboard::ClosePopup() {
    isActive = false;
    if (resultButtonPressed && GetRankedTournament().GetState() == FinishedWithScore) {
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
    GetRankedTournament().UpdateLeaderboard([self = Engine::Handle(this)] {
        if (self && PopupLeaderboard::IsActive()) self->UpdateLeaderboard();
    });
}

// Ignores the argument, because the tournament that has changed may not be the tournament that the popup shows.
void PopupLeaderboard::OnLeaderboardStateChanged(TournamentHandler&) {
    if (isActive) UpdateLeaderboard();
}

void PopupLeaderboard::OnResultButtonPressed() {
    resultButtonPressed = true;
    resultButton->GetObject().SetActive(false);
    rankObject->SetActive(true);
}

// --- Contents

// Shows the tournament in its present state. When it has ended, the ranking is hidden at first, so that the player can reveal their
// result with a button.
void PopupLeaderboard::UpdateLeaderboard() {
    TournamentHandler &tournament = GetTournament(), &ranked = GetRankedTournament();
    const LeaderboardState state = ranked.GetState();
    const bool hasResult = state == FinishedWithScore;
    if (!hasResult) resultButtonPressed = false;   // the next result is hidden again
    resultButton->GetObject().SetActive(hasResult && !resultButtonPressed);
    if (!tournament.HasMinRequirements()) return;   // there is no tournament, or the player's level is too low for it
    const bool isRankingVisible = state == RunningWithScore || (hasResult && resultButtonPressed);
    rankObject->SetActive(isRankingVisible);
    UpdateTimes(tournament);
    UpdateMe(tournament);
    ShowLeagueOfRanking(ranked);
    UpdateRanks(ranked);
    SendMissingScore(tournament);   // the ranking may show that the server doesn't know the player's latest score yet
}

// Shows the player's league, rank and score in a box above the ranking. If they can take part, but have no rank yet, the box
// explains the tournament.
void PopupLeaderboard::UpdateMe(TournamentHandler& tournament) {
    const bool hasRanking = tournament.GetState() == RunningWithScore || tournament.GetState() == FinishedWithScore;
    const auto ownRank = hasRanking ? tournament.GetOwnRank() : std::nullopt;
    const int rankNumber = ownRank ? *ownRank + 1 : -1;   // -1 hides the rank
    const int score = GetLatestScore(tournament);
    statusBox->SetRankInformation(
        TournamentStatusBox::StatusBoxType::Page, tournament,
        {.league = static_cast<int>(tournament.GetLeague()), .score = score, .rank = rankNumber},
        /*showRays=*/false, GetComponent<Engine::Canvas>()->sortingOrder);

    const bool canJoin = tournament.CanParticipate() && !tournament.HasRankingInformation();
    const std::string explanation = canJoin ? Translate("pu_tournamentStart_text_v2_" + GetKind(tournament)) : "";
    statusBox->SetDescription(Extensions::AsTextWithHighlights(explanation, "LessonHighlight"));
    // While there is no rank and no score, small icons fill their place in the box. Before a tournament begins, only the one for
    // first wins has these icons. The one for blue stars leaves the place empty.
    const bool isBeforeFirstWins = tournament.GetTournamentType() == TournamentTypes::UserFirstWins &&
                                   tournament.GetUntilNextTimeSpan() > std::chrono::milliseconds(0);
    statusBox->SetShowEmptyState((canJoin && score <= 0) || isBeforeFirstWins);
}

// Players compete with others of the same league, for example "Silver". Shows the player's league above the ranking: always its
// name, but its badge only if there is a ranking. Without a ranking, this is their present league, because they may have been
// promoted since the last tournament of this type.
void PopupLeaderboard::ShowLeagueOfRanking(TournamentHandler& tournament) {
    const bool hasRanking = tournament.HasRankingInformation();
    const int leagueOfRanking = tournament.GetLeagueOfRanking();
    constexpr int noBadge = -1, noRank = -1;
    ownBadge->Init(tournament.GetTournamentType(), hasRanking ? leagueOfRanking : noBadge, noRank);
    const LeagueType league = hasRanking ? static_cast<LeagueType>(leagueOfRanking) : tournament.GetLeague();
    const std::string name = Translate("league_" + StringExtensions::ToCamelCase(Engine::ToName(league)));
    leagueHeaderText->SetText(StringExtensions::ToUpperAt(name, 0));
}

// Shows a row for each player in the ranking. Players with the same score get the same gift, so each row needs the row above it.
void PopupLeaderboard::UpdateRanks(TournamentHandler& tournament) {
    const auto& ranking = tournament.GetCurrentLeaderboard();
    const bool isRanked = tournament.HasRankingInformation();
    noRankObject->SetActive(!isRanked || ranking->topRanks.empty());
    noRankText->SetText(ExplainMissingRanking(tournament));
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
    const bool isUnranked = tournament.GetState() == RunningCachedScore;   // the server sends no ranking before it knows a score
    const bool isOutdated = tournament.GetState() == RunningWithScore && tournament.GetOwnScore() < tournament.GetLocalScore();
    const bool isMissing = isUnranked || isOutdated;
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
