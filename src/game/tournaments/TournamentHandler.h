#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "game/config/liveops/TournamentData.h"
#include "game/state/ports/ITournaments.h"

namespace Corvex {

class TournamentSetting;

enum class LeaderboardState {
    NoConfig, UnderMinLevel,
    RunningCachedScore,   // the player has won something that the ranking doesn't have yet
    RunningNoScore, RunningWithScore,
    FinishedNoScore, FinishedWithScore,   // also before the next one begins
    Refresh   // seen by nobody
};

// The tournament of one kind: what the calendar says of it, what is saved of it, and the ranking that the backend told last.
// From these, the clock and the player's level its state is read in each frame. When that changes, the ranking is asked for
// again, and all views hear of it.
class TournamentHandler : public ITournament, public Engine::Object {
public:
    using Action = std::function<void()>;

    explicit TournamentHandler(TournamentTypes type) : type(type) {}

    static inline Engine::Event<TournamentHandler&> stateChanged;   // of any kind
    Engine::Event<TournamentHandler&> leaderboardUpdated;           // after each answer

    // The definition, or null while the calendar has none.
    const TournamentData* GetTournamentData() const { return data ? &*data : nullptr; }
    void UpdateTournamentData(const TournamentData* newData);
    TournamentSetting& GetTournamentSetting() const;
    TournamentTypes GetTournamentType() const { return type; }

    LeaderboardState GetState() const { return state; }
    LeaderboardState ReadState();
    void Update();                       // in each frame
    void UpdateStateWithForceRefresh();  // tells of it even if it is the same

    bool IsRunning() const;
    bool CanParticipate() const override;
    bool HasMinRequirements() const { return state >= LeaderboardState::RunningCachedScore; }
    Engine::UtcTime GetStartDate() const override;
    Engine::UtcTime GetEndDate() const override;
    std::chrono::milliseconds GetRemainingTimeSpan() const;   // negative when it is over
    std::chrono::milliseconds GetUntilNextTimeSpan() const;   // negative when it has begun

    bool HasData() const override { return data.has_value(); }
    int GetEventId() const { return data ? data->tournamentInfo.tournament : -1; }
    int GetTournamentId() const override { return GetEventId(); }
    int GetCurrentId() const override;   // to which the saved scores belong
    LeagueType GetLeague() const override;   // of the definition
    int GetDivision() const { return data ? data->tournamentInfo.division : 0; }
    int GetCurrentLeague();              // the player's, as last known

    // Asks for the first hundred. The second action is called if there is nothing to ask for, or no answer.
    void UpdateLeaderboard(Action updateAction = {}, Action noUpdateAction = {});
    void TakeLeaderboard(const std::optional<LeaderboardRanking>& ranking);   // none: forgets it
    void ResetRankingInfo();
    // How the player did in another tournament of this kind; none if he has no rank there, or nobody answers.
    using OwnEntry = std::optional<RankingUserProfile>;
    void FetchOwnEntry(const std::string& leaderboardId, std::function<void(const OwnEntry& ownEntry)> answer) const;
    const std::optional<LeaderboardRanking>& GetCurrentLeaderboard() const { return rankingInformation; }
    bool HasRankingInformation() const override {
        return HasOwnEntry() || (rankingInformation && type == TournamentTypes::UserEOC);
    }
    bool HasOwnEntry() const { return GetOwnEntry() != nullptr; }
    const RankingUserProfile* GetOwnEntry() const;
    std::optional<int> GetOwnRank() const override;   // from 0
    std::optional<int> GetOwnScore() const;
    int GetLocalScore(bool fromCache = false) const;  // as this device knows it

    std::string rankingsLeaderboardId;   // that is asked for; none: the one that runs, or ran last
    bool requiresRefresh = false;        // whoever shows it next has to ask anew

    // Of the league of the latest ranking, by kind: how many rise and fall, how many there are.
    static inline std::map<TournamentTypes, int> promotionRanks, relegationRanks, targetSize;
    // The last rank of each reward but the lowest, from the worst to the best.
    static inline std::map<TournamentTypes, std::vector<int>> decendingGiftRanks;
    void UpdateGiftRanks(const std::vector<TournamentData::LeagueDefinition::RankData>& ranks) const;

private:
    void SetState(LeaderboardState newState);
    LeaderboardState ReadRunningState();
    bool HasBegun() const { return Engine::Clock::GetUtc() >= GetStartDate(); }

    TournamentTypes type;
    std::optional<TournamentData> data;
    LeaderboardState state = LeaderboardState::NoConfig;
    bool refreshOnHittingInternet = false;
    std::optional<LeaderboardRanking> rankingInformation;
    int timesAsked = 0, lastAnswered = 0;   // an earlier answer may come later
};

}  // namespace Corvex
