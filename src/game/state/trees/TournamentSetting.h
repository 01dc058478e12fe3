#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// What the player has already seen of the tournaments of one type.
class TournamentSetting : public IndexedSetting {
public:
    TournamentSetting() {
        AddSettings(lastStartedSeen, lastEndedSeen, currentLeague, currentId, lastParticipatedId, lastLeagueStartedSeen,
                    oldScore, lastSeenRank, lastLeaderboardId, startPopupPending, endPopupPending);
    }

    // A new tournament starts again and again, for example each week. Each one has a number, its ID, and later ones have higher
    // IDs. PROPERTY declares GetLastStartedSeen() and SetLastStartedSeen(), and so on.
    PROPERTY(int, LastStartedSeen, lastStartedSeen)   // the latest tournament whose start was announced to the player, or -1
    PROPERTY(int, LastEndedSeen, lastEndedSeen)       // the latest tournament whose end was announced, or -1
    PROPERTY(int, CurrentLeague, currentLeague)       // players compete with others of the same league
    PROPERTY(int, CurrentId, currentId)               // -1 if the player has never been in a tournament of this type
    PROPERTY(int, LastParticipatedId, lastParticipatedId)         // the latest tournament during which the player has won a level
    PROPERTY(int, LastLeagueStartedSeen, lastLeagueStartedSeen)   // the player's league in the tournament LastStartedSeen
    PROPERTY(int, OldScore, oldScore)                 // the player's points in the tournament before CurrentId
    PROPERTY(int, LastSeenRank, lastSeenRank)         // at the Lantern Festival, or -1
    PROPERTY(std::string, LastLeaderboardId, lastLeaderboardId)   // the leaderboard of the tournament LastStartedSeen

    // True if the popup about the tournament's start or end still has to be shown.
    Setting<bool>& GetStartPopupPending() { return startPopupPending; }
    Setting<bool>& GetEndPopupPending() { return endPopupPending; }

private:
    Setting<int> lastStartedSeen{"lastStartedSeen", -1};
    Setting<int> lastEndedSeen{"lastEndedSeen", -1};
    Setting<int> currentLeague{"currentLeague", 0};
    Setting<int> currentId{"currentId", -1};
    Setting<int> lastParticipatedId{"lastParticipatedId", -1};
    Setting<int> lastLeagueStartedSeen{"lastLeagueStartedSeen", -1};
    Setting<int> oldScore{"oldScore", 0};
    Setting<int> lastSeenRank{"lastSeenRank", -1};
    Setting<std::string> lastLeaderboardId{"lastLeaderboardId", ""};
    Setting<bool> startPopupPending{"startPUPending", false};
    Setting<bool> endPopupPending{"endPUPending", false};
};

}  // namespace Corvex
