#pragma once

#include <string>
#include <vector>

#include "game/foundation/extensions/OthersText.h"

namespace Corvex::Clubs {

enum class ClubRegion { NorthAmerica, SouthAmerica, WesternEurope, EasternEurope, Africa, Asia, Oceanic };

// What its leaders can change.
struct ClubData {
    Extension::OthersText<30> clubName;
    int clubBadgeId = 0;
    Extension::OthersText<200> clubMotto;
    bool clubIsPublic = false;   // anyone may join at once; else players ask
    int clubMinLevelIndex = 0;   // that a player must have started
    ClubRegion clubRegion = ClubRegion::NorthAmerica;
    std::string clubLanguage;

    bool operator==(const ClubData&) const = default;
};
void IsFilledByOthers(const ClubData&);

// A club as everybody sees it in lists.
struct BasicClubProfile {
    std::string clubId;
    int clubMembersCount = 0;
    int clubScore = 0;
    int clubWeeklyDonations = 0, clubWeeklyLevels = 0, clubWeeklyTrophies = 0;
    int clubMaxMembers = 0;
    ClubData clubData;
    std::vector<std::string> wonLeaderboardIds;

    const std::string& GetId() const { return clubId; }
    bool IsMine() const;
};
void IsFilledByOthers(const BasicClubProfile&);

}  // namespace Corvex::Clubs
