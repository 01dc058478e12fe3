#include "game/tournaments/TournamentHandler.h"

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

int GetMinLevel(TournamentTypes type) {
    const UserInterface& ui = GetConfiguration().ui;
    switch (type) {
        case TournamentTypes::UserBlueStar: return ui.blueStarTournaments.minLevel;
        case TournamentTypes::UserFirstWins: return ui.firstWinsTournaments.minLevel;
        case TournamentTypes::UserEOC: break;
    }
    return 0;
}

std::chrono::milliseconds GetTimeUntil(UtcTime date) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(date - Clock::GetUtc());
}

}  // namespace

void TournamentHandler::UpdateTournamentData(const TournamentData* newData) {
    if (newData) {
        data = *newData;
    } else {
        data.reset();
    }
}

TournamentSetting& TournamentHandler::GetTournamentSetting() const { return GetPlayer().GetSettings().GetTournamentSetting(type); }

// --- State

LeaderboardState TournamentHandler::ReadState() {
    if (!data) return NoConfig;
    if (GetPlayer().GetProgress().GetCurrentLevelIndex() < GetMinLevel(type)) return UnderMinLevel;
    const UtcTime now = Clock::GetUtc(), end = GetEndDate();
    if (HasBegun() && now < end) return ReadRunningState();
    if (HasBegun() && (now == end || now - end > resultsPeriod)) return NoConfig;
    return HasRankingInformation() ? FinishedWithScore : FinishedNoScore;
}

LeaderboardState TournamentHandler::ReadRunningState() {
    // The next tournament has just begun, but the ranking still belongs to the previous tournament.
    if (HasRankingInformation() && state == FinishedWithScore) ResetRankingInfo();
    if (HasRankingInformation()) return RunningWithScore;
    return GetLocalScore(true) < 1 ? RunningNoScore : RunningCachedScore;
}

void TournamentHandler::SetState(LeaderboardState newState) {
    const LeaderboardState old = std::exchange(state, newState);
    if (old == newState) return;
    UpdateLeaderboard();
    stateChanged(*this);
    const bool mayHaveNext = old >= UnderMinLevel && old <= RunningWithScore;   // the server may know the next tournament
    if (mayHaveNext) DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
}

void TournamentHandler::UpdateStateWithForceRefresh() {
    const LeaderboardState read = ReadState();
    state = Refresh;
    SetState(read);
}

// refreshOnHittingInternet is the opposite of isReachable, except in the first frame after the connection was lost or
// has come back. In that frame, the state is updated even if it is the same.
void TournamentHandler::Update() {
    const bool isReachable = DataFramework::Get<NetworkReachabilityChecker>()->IsLastReachable();
    if (isReachable != refreshOnHittingInternet) return SetState(ReadState());
    refreshOnHittingInternet = !isReachable;
    if (!isReachable) ResetRankingInfo();
    UpdateStateWithForceRefresh();
}

bool TournamentHandler::IsRunning() const { return state >= RunningCachedScore && state <= RunningWithScore; }

bool TournamentHandler::CanParticipate() const {
    return HasMinRequirements() && HasBegun() && Clock::GetUtc() <= GetEndDate();
}

// --- Dates, league and score

UtcTime TournamentHandler::GetStartDate() const { return data.value_or(TournamentData()).GetStartDate(); }
UtcTime TournamentHandler::GetEndDate() const { return data.value_or(TournamentData()).GetEndDate(); }
std::chrono::milliseconds TournamentHandler::GetRemainingTimeSpan() const { return GetTimeUntil(GetEndDate()); }
std::chrono::milliseconds TournamentHandler::GetUntilNextTimeSpan() const { return GetTimeUntil(GetStartDate()); }

int TournamentHandler::GetCurrentId() const { return GetTournamentSetting().GetCurrentId(); }

LeagueType TournamentHandler::GetLeague() const {
    return data ? static_cast<LeagueType>(data->tournamentInfo.league) : LeagueType::None;
}

int TournamentHandler::GetCurrentLeague() {
    TournamentSetting& setting = GetTournamentSetting();
    if (data && HasBegun() && data->tournamentInfo.league != setting.GetCurrentLeague()) {
        setting.SetCurrentLeague(data->tournamentInfo.league);
    }
    return setting.GetCurrentLeague();
}

int TournamentHandler::GetLocalScore(bool fromCache) const {
    return GetPlayer().GetProgress().GetTournamentScore(type, GetEventId(), fromCache);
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

void TournamentHandler::UpdateLeaderboard(Action updateAction, Action noUpdateAction) {
    const auto call = [](const Action& action) {
        if (action) action();
    };
    if (state == NoConfig || state == UnderMinLevel) return call(noUpdateAction);

    Popup::PopupManager* popups = PopupLeaderboard::IsActive() ? &Popup::PopupManager::GetInstance() : nullptr;
    const CommandLibrary::UntilAnswered spinner(popups ? popups->ShowSpinner() : nullptr);

    // Ignore the response if the next tournament has begun since the request, because the response belongs to the previous
    // tournament.
    const auto isSame = [this, id = GetEventId(), hadBegun = HasBegun()] { return id == GetEventId() && hadBegun == HasBegun(); };
    const auto fail = [=, self = Engine::Handle(this)](const ComposedErrorCode&) {
        if (self) call(noUpdateAction);
    };
    DataFramework::Get<AWSCognitoLambda>()->GetLeaderboardRankingAsync(
        type, rankingsLeaderboardId, shownRanks,
        {.onResult = spinner.Then(
             [=, this, self = Engine::Handle(this), request = ++timesAsked](const std::optional<LeaderboardRanking>& ranking) {
                 if (!self) return;
                 if (!isSame()) return call(noUpdateAction);
                 if (request > lastAnswered) {
                     lastAnswered = request;
                     TakeLeaderboard(ranking);
                     leaderboardUpdated(*this);
                 }
                 call(updateAction);
             }),
         .onFailure = spinner.Then(fail)});
}

void TournamentHandler::FetchOwnEntry(const std::string& leaderboardId, std::function<void(const OwnEntry&)> answer) const {
    DataFramework::Get<AWSCognitoLambda>()->GetLeaderboardRankingAsync(
        type, leaderboardId, shownRanks,
        {.onResult =
             [answer](const std::optional<LeaderboardRanking>& ranking) { answer(ranking ? ranking->ownEntry : OwnEntry()); },
         .onFailure = [answer](const ComposedErrorCode&) { answer({}); }});
}

void TournamentHandler::TakeLeaderboard(const std::optional<LeaderboardRanking>& ranking) {
    if (!ranking) return ResetRankingInfo();
    rankingInformation = ranking;
    const auto& league = ranking->leagueDefinition;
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

void TournamentHandler::UpdateGiftRanks(const std::vector<TournamentData::LeagueDefinition::RankData>& ranks) const {
    std::vector<int>& lastRanks = decendingGiftRanks[type];
    lastRanks.clear();
    for (int tier = static_cast<int>(ranks.size()) - 2; tier >= 0; --tier) {
        const auto& ranges = ranks[tier].rank;
        lastRanks.push_back(ranges && !ranges->empty() ? ranges->front().max.value_or(0) : 0);
    }
}

}  // namespace Corvex
