#include "game/tournaments/TournamentHandler.h"

#include <ranges>
#include <utility>

#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/popups/PopupLeaderboard.h"

namespace Corvex {

using Engine::Clock;
using Engine::UtcTime;
using enum LeaderboardState;
using Zuzivaz::PopupLeaderboard;

namespace {

constexpr auto resultsPeriod = std::chrono::days(7);   // results are available for this long after the end
constexpr int shownRanks = 100;

// Returns the index of the first level at which players can take part in tournaments of this type.
int GetMinLevel(TournamentTypes type) {
    const UserInterface& ui = GetConfiguration().ui;
    switch (type) {
        case TournamentTypes::UserBlueStar: return ui.blueStarTournaments.minLevel;
        case TournamentTypes::UserFirstWins: return ui.firstWinsTournaments.minLevel;
        case TournamentTypes::UserEOC: break;   // at the Lantern Festival, which opens after the last city anyway
    }
    return 0;
}

std::chrono::milliseconds GetTimeUntil(UtcTime date) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(date - Clock::GetUtc());
}

}  // namespace

// Replaces the tournament's configuration. If `newData` is null, there is no tournament of this type.
void TournamentHandler::UpdateTournamentData(const TournamentData* newData) {
    if (newData) {
        data = *newData;
    } else {
        data.reset();
    }
}

TournamentSetting& TournamentHandler::GetTournamentSetting() const { return GetPlayer().GetSettings().GetTournamentSetting(type); }

// --- State

// Finds out what the player can see now: the running tournament, the results of the last one, or nothing.
LeaderboardState TournamentHandler::ReadState() {
    if (!data) return NoConfig;   // the server has sent no tournament
    const bool isLevelTooLow = GetPlayer().GetProgress().GetCurrentLevelIndex() < GetMinLevel(type);
    if (isLevelTooLow) return UnderMinLevel;
    const LeaderboardState results = HasRankingInformation() ? FinishedWithScore : FinishedNoScore;
    if (!HasBegun()) return results;   // `data` describes the next tournament, so these are the results of the last one
    const UtcTime now = Clock::GetUtc(), end = GetEndDate();
    if (now < end) return ReadRunningState();
    const bool areResultsAvailable = now > end && now - end <= resultsPeriod;   // for a week after the end
    return areResultsAvailable ? results : NoConfig;
}

LeaderboardState TournamentHandler::ReadRunningState() {
    // The next tournament has just begun, but the ranking still belongs to the previous tournament.
    if (HasRankingInformation() && state == FinishedWithScore) ResetRankingInfo();
    if (HasRankingInformation()) return RunningWithScore;
    return GetLocalScore(/*fromCache=*/true) < 1 ? RunningNoScore : RunningCachedScore;
}

// Reports a new state. If the tournament has ended, or the player has reached the first level with tournaments, the server may have
// the next one for them, so asks for the latest configuration.
void TournamentHandler::SetState(LeaderboardState newState) {
    if (state == newState) return;
    const bool wasRunning = IsRunning(), wasLevelTooLow = state == UnderMinLevel;
    state = newState;
    UpdateLeaderboard();
    stateChanged(*this);
    if (wasRunning || wasLevelTooLow) DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
}

void TournamentHandler::UpdateStateWithForceRefresh() {
    const LeaderboardState newState = ReadState();
    state = Refresh;   // differs from every new state, so SetState() always reports a change
    SetState(newState);
}

// Called in each frame. The ranking is only shown while there is a network connection, so a lost or new connection also counts as a
// change of the state.
void TournamentHandler::Update() {
    const bool isReachable = DataFramework::Get<NetworkReachabilityChecker>()->IsLastReachable();
    if (isReachable == wasReachable) return SetState(ReadState());
    wasReachable = isReachable;
    if (!isReachable) ResetRankingInfo();
    UpdateStateWithForceRefresh();
}

bool TournamentHandler::IsRunning() const {
    return state == RunningCachedScore || state == RunningNoScore || state == RunningWithScore;
}

bool TournamentHandler::CanParticipate() const {
    return HasMinRequirements() && HasBegun() && Clock::GetUtc() <= GetEndDate();
}

// --- Dates, league and score

UtcTime TournamentHandler::GetStartDate() const { return data.value_or(TournamentData()).GetStartDate(); }
UtcTime TournamentHandler::GetEndDate() const { return data.value_or(TournamentData()).GetEndDate(); }
std::chrono::milliseconds TournamentHandler::GetRemainingTimeSpan() const { return GetTimeUntil(GetEndDate()); }
std::chrono::milliseconds TournamentHandler::GetUntilNextTimeSpan() const { return GetTimeUntil(GetStartDate()); }

int TournamentHandler::GetIdOfSavedScores() const { return GetTournamentSetting().GetCurrentId(); }

LeagueType TournamentHandler::GetLeague() const {
    return data ? static_cast<LeagueType>(data->tournamentInfo.league) : LeagueType::None;
}

int TournamentHandler::GetLeagueOfRanking() const { return GetTournamentSetting().GetCurrentLeague(); }

int TournamentHandler::GetLocalScore(bool fromCache) const {
    return GetPlayer().GetProgress().GetTournamentScore(type, GetConfiguredId(), fromCache);
}

// --- The ranking

const RankingUserProfile* TournamentHandler::GetOwnEntry() const {
    return rankingInformation && rankingInformation->ownEntry ? &*rankingInformation->ownEntry : nullptr;
}

std::optional<int> TournamentHandler::GetOwnRank() const {
    const auto* own = GetOwnEntry();
    return own ? std::optional(own->rank) : std::nullopt;
}

std::optional<int> TournamentHandler::GetOwnScore() const {
    const auto* own = GetOwnEntry();
    return own ? std::optional(own->score) : std::nullopt;
}

// Requests the ranking of the tournament from the server. Calls updateAction() when the ranking is up to date, or noUpdateAction()
// if that isn't possible.
void TournamentHandler::UpdateLeaderboard(Action updateAction, Action noUpdateAction) {
    if (!HasMinRequirements()) return noUpdateAction();   // there is no tournament for the player

    // If the popup with the ranking is open, it shows a spinner until the server has answered.
    const bool needsSpinner = PopupLeaderboard::IsActive();
    const CommandLibrary::UntilAnswered spinner(needsSpinner ? Popup::PopupManager::GetInstance().ShowSpinner() : nullptr);

    const Engine::Handle<TournamentHandler> self = this;   // becomes null if this object is destroyed before the answer
    const auto onResult = [=, this](const std::optional<LeaderboardRanking>& ranking) {
        if (!self) return;
        TakeLeaderboard(ranking);
        leaderboardUpdated(*this);
        updateAction();
    };
    const auto onFailure = [=](const ComposedErrorCode&) {
        if (self) noUpdateAction();
    };
    // If `rankingsLeaderboardId` is empty, the server sends the current ranking. Only the Lantern Festival asks for a certain one.
    DataFramework::Get<AWSCognitoLambda>()->GetLeaderboardRankingAsync(
        type, rankingsLeaderboardId, shownRanks, {.onResult = spinner.Then(onResult), .onFailure = spinner.Then(onFailure)});
}

// Requests the player's own entry in the ranking of an earlier tournament. Calls callback() with an empty value if there is none.
void TournamentHandler::FetchOwnEntry(const std::string& leaderboardId, std::function<void(const OwnEntry&)> callback) const {
    DataFramework::Get<AWSCognitoLambda>()->GetLeaderboardRankingAsync(
        type, leaderboardId, shownRanks,
        {.onResult =
             [callback](const std::optional<LeaderboardRanking>& ranking) { callback(ranking ? ranking->ownEntry : OwnEntry()); },
         .onFailure = [callback](const ComposedErrorCode&) { callback({}); }});
}

// Called when the server has sent a ranking. Saves it, and the rules of the player's league.
void TournamentHandler::TakeLeaderboard(const std::optional<LeaderboardRanking>& ranking) {
    if (!ranking) return ResetRankingInfo();
    rankingInformation = ranking;
    const auto& league = ranking->leagueDefinition;
    GetTournamentSetting().SetCurrentLeague(league.leagueId);
    // From these numbers, each row of the ranking finds out whether its player will be promoted or relegated, and their gift.
    promotionRanks[type] = league.promotionRanks;
    relegationRanks[type] = league.relegationRanks;
    targetSize[type] = league.playersPerDivision;
    UpdateGiftRanks(league.ranks);
    int rank = 0;
    for (RankingUserProfile& entry : rankingInformation->topRanks) {
        entry.type = type;
        entry.rank = rank++;
    }
}

void TournamentHandler::ResetRankingInfo() {
    rankingInformation.reset();
    promotionRanks[type] = relegationRanks[type] = targetSize[type] = 0;
}

// Players with similar ranks get the same gift. They form a tier, for example ranks 1 to 3, 4 to 10, and all others. `ranks`
// contains these tiers, from the best to the worst. Saves the last rank of each tier, from the worst to the best, so that each row
// of the ranking can find its gift.
void TournamentHandler::UpdateGiftRanks(const std::vector<TournamentData::LeagueDefinition::RankData>& ranks) {
    std::vector<int>& lastRanks = lastRanksOfGiftTiers[type];
    lastRanks.clear();
    constexpr int tiersWithoutGift = 1;   // the worst tier contains all other players, and the ranking shows no gift for them
    for (const auto& tier : ranks | std::views::reverse | std::views::drop(tiersWithoutGift)) {
        const bool hasRanks = tier.rank && !tier.rank->empty();
        lastRanks.push_back(hasRanks ? tier.rank->front().max.value_or(0) : 0);
    }
}

}  // namespace Corvex
