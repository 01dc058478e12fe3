#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/backend/records/BasicClubProfile.h"
#include "game/config/liveops/TournamentData.h"
#include "game/config/segmentation/Ranges.h"
#include "game/foundation/extensions/OthersText.h"

namespace Corvex {

bool IsMe(const std::string& userId);   // at the backend

// A player as others see him. Each list shows a little more than the one before.
struct BaseProfile {
    static constexpr int FacebookProfilePictureId = -1;   // in place of a picture of the game

    Extension::OthersName profileName;
    int profilePictureSpriteId = 0;
    int profileBorderSpriteId = 0;
    int selectedTileSetId = 0;

    // As players read it: a guest without a name, no more than 15 letters. It is no markup.
    std::string GetProfileNameOrDefault() const { return ParseProfileName(profileName); }
    static std::string ParseProfileName(const std::string& name);
    bool IsDefault() const;   // he has never chosen anything
};
void IsFilledByOthers(const BaseProfile&);

struct UserProfile : BaseProfile {
    std::string userId;   // at the backend
    int goldenStarCount = 0;
    int blueStarCount = 0;
    std::vector<std::string> wonLeaderboardIds;
    int maxEngagedLevel = 0;
    int eocLevelIndex = 0;

    const std::string& GetId() const { return userId; }
    bool IsMine() const { return IsMe(userId); }

    FIELDS_AFTER(BaseProfile, userId, goldenStarCount, blueStarCount, wonLeaderboardIds, maxEngagedLevel, eocLevelIndex)
};

struct FacebookUserProfile : UserProfile {
    struct FacebookUserInformation {
        std::string id;
        Extension::OthersName name;
    };

    std::optional<FacebookUserInformation> facebook;
    std::optional<Clubs::BasicClubProfile> clubProfile;

    std::string GetFacebookName() const;   // or that of the game

    FIELDS_AFTER(UserProfile, facebook, clubProfile)
};

// An entry of a ranking.
struct RankingUserProfile : FacebookUserProfile {
    int rank = 0;   // from 0; -1 without one
    int score = 0;
    bool isFriend = false;
    bool isOwn = false;
    TournamentTypes type = TournamentTypes::UserBlueStar;
    LeagueType league = LeagueType::Wood;

    FIELDS_AFTER(FacebookUserProfile, rank, score, isFriend, isOwn, type, league)
};

// The ranking of one league.
struct LeaderboardRanking {
    TournamentTypes tournamentType = TournamentTypes::UserBlueStar;
    TournamentData::LeagueDefinition leagueDefinition;
    std::vector<RankingUserProfile> topRanks;   // the best first
    std::optional<RankingUserProfile> ownEntry;
};

}  // namespace Corvex
