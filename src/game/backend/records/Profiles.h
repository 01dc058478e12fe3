#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/backend/records/BasicClubProfile.h"
#include "game/config/liveops/TournamentData.h"
#include "game/config/segmentation/Ranges.h"
#include "game/foundation/extensions/UntrustedText.h"

namespace Corvex {

bool IsMe(const std::string& userId);   // `userId` is an id at the backend

// A player's profile, as other players see it. The structs below derive from this one, and add data.
struct BaseProfile {
    static constexpr int FacebookProfilePictureId = -1;   // means that the player's Facebook picture is shown

    Extension::UntrustedName profileName;
    int profilePictureSpriteId = 0;
    int profileBorderSpriteId = 0;
    int selectedTileSetId = 0;

    // The name as it is shown, or "Guest" in the player's language. Names with more than 15 letters are shortened. Always
    // show it as plain text, because it may contain markup.
    std::string GetProfileNameOrDefault() const { return ParseProfileName(profileName); }
    static std::string ParseProfileName(const std::string& name);
    bool IsDefault() const;   // true if the player has never changed the profile
};
void MarkUntrusted(const BaseProfile&);

struct UserProfile : BaseProfile {
    std::string userId;   // the player's id at the backend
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
        Extension::UntrustedName name;
    };

    std::optional<FacebookUserInformation> facebook;
    std::optional<Clubs::BasicClubProfile> clubProfile;

    std::string GetFacebookName() const;   // the full Facebook name, or the profile's name if there is none

    FIELDS_AFTER(UserProfile, facebook, clubProfile)
};

// A player in a ranking.
struct RankingUserProfile : FacebookUserProfile {
    int rank = 0;   // starts at 0; -1 without a rank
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
