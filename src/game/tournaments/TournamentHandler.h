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
    RunningCachedScore,   // the player has a score, but the ranking doesn't contain it yet
    RunningNoScore, RunningWithScore,
    FinishedNoScore, FinishedWithScore,   // also used before the next tournament begins
    Refresh   // only used internally, to force an update
};

// The tournament of one type: its configuration, its saved data, and the latest ranking from the server. Update()
// derives the state from these, the current time and the player's level. When the state changes, the ranking is
// requested again, and stateChanged is called.
class TournamentHandler : public ITournament, public Engine::Object {
public:
    using Action = std::function<void()>;

    explicit TournamentHandler(TournamentTypes type) : type(type) {}

    static inline Engine::Event<TournamentHandler&> stateChanged;   // called for tournaments of all types
    Engine::Event<TournamentHandler&> leaderboardUpdated;           // called when a ranking has been received

    // The tournament's configuration, or null if there is none.
    const TournamentData* GetTournamentData() const { return data ? &*data : nullptr; }
    void UpdateTournamentData(const TournamentData* newData);
    TournamentSetting& GetTournamentSetting() const;
    TournamentTypes GetTournamentType() const { return type; }

    LeaderboardState GetState() const { return state; }
    LeaderboardState ReadState();
    void Update();                       // call this in each frame
    void UpdateStateWithForceRefresh();  // calls stateChanged even if the state is the same

    bool IsRunning() const;
    bool CanParticipate() const override;
    bool HasMinRequirements() const { return state != LeaderboardState::NoConfig && state != LeaderboardState::UnderMinLevel; }
    Engine::UtcTime GetStartDate() const override;
    Engine::UtcTime GetEndDate() const override;
    std::chrono::milliseconds GetRemainingTimeSpan() const;   // negative after the end
    std::chrono::milliseconds GetUntilNextTimeSpan() const;   // negative after the start

    bool HasData() const override { return data.has_value(); }
    int GetConfiguredId() const override { return data ? data->tournamentInfo.tournament : -1; }
    int GetIdOfSavedScores() const override;   // number of the tournament in which the player won the saved scores
    LeagueType GetLeague() const override;   // the league in the configuration
    int GetDivision() const { return data ? data->tournamentInfo.division : 0; }
    int GetLeagueOfRanking() const;          // the league in the latest ranking, which may be that of the last tournament

    // Requests the first 100 ranks. Calls noUpdateAction instead of updateAction if there is no tournament for the player, or
    // if the request fails.
    void UpdateLeaderboard(Action updateAction = [] {}, Action noUpdateAction = [] {});
    void TakeLeaderboard(const std::optional<LeaderboardRanking>& ranking);   // an empty `ranking` removes the stored ranking
    void ResetRankingInfo();
    // Requests the player's result in another tournament of this type. It is empty if the player
    // has no rank there, or if the request fails.
    using OwnEntry = std::optional<RankingUserProfile>;
    void FetchOwnEntry(const std::string& leaderboardId, std::function<void(const OwnEntry& ownEntry)> callback) const;
    const std::optional<LeaderboardRanking>& GetCurrentLeaderboard() const { return rankingInformation; }
    bool HasRankingInformation() const override {
        return HasOwnEntry() || (rankingInformation && type == TournamentTypes::UserEOC);
    }
    bool HasOwnEntry() const { return GetOwnEntry() != nullptr; }
    const RankingUserProfile* GetOwnEntry() const;
    std::optional<int> GetOwnRank() const override;   // starts at 0
    std::optional<int> GetOwnScore() const;
    int GetLocalScore(bool fromCache = false) const;  // the score on this device
    void UpdateCachedScore() const { GetLocalScore(); }   // call this when the player has earned points

    std::string rankingsLeaderboardId;   // ID of the ranking to request; if empty, the current or latest ranking
    bool requiresRefresh = false;        // set if the ranking is outdated and must not be shown

    // Values from the latest ranking of each type. targetSize is the number of players in a division. With ranks that start
    // at 1, players are promoted if their rank is less than promotionRanks, and relegated if it is at least
    // targetSize - relegationRanks.
    static inline std::map<TournamentTypes, int> promotionRanks, relegationRanks, targetSize;
    // For each type, the last rank of each reward tier except the lowest tier, from bottom to top. For example, {10, 3} if
    // the tiers are: up to rank 3, up to rank 10, and all other ranks.
    static inline std::map<TournamentTypes, std::vector<int>> lastRanksOfGiftTiers;
    void UpdateGiftRanks(const std::vector<TournamentData::LeagueDefinition::RankData>& ranks);

private:
    void SetState(LeaderboardState newState);
    LeaderboardState ReadRunningState();
    bool HasBegun() const { return Engine::Clock::GetUtc() >= GetStartDate(); }

    TournamentTypes type;
    std::optional<TournamentData> data;
    LeaderboardState state = LeaderboardState::NoConfig;
    bool wasReachable = true;   // whether there was a network connection in the last frame
    std::optional<LeaderboardRanking> rankingInformation;
};

}  // namespace Corvex
