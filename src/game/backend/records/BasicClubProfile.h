#pragma once

#include <string>
#include <vector>

#include "game/foundation/extensions/UntrustedText.h"

namespace Corvex::Clubs {

enum class ClubRegion { NorthAmerica, SouthAmerica, WesternEurope, EasternEurope, Africa, Asia, Oceanic };

// The settings that a club's leaders can change.
struct ClubData {
    Extension::UntrustedText<30> clubName;
    int clubBadgeId = 0;
    Extension::UntrustedText<200> clubMotto;
    bool clubIsPublic = false;   // if set, players can join without asking
    int clubMinLevelIndex = 0;   // the level that new members must have started
    ClubRegion clubRegion = ClubRegion::NorthAmerica;
    std::string clubLanguage;

    bool operator==(const ClubData&) const = default;
};
void MarkUntrusted(const ClubData&);

// A club as it is shown in lists.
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
void MarkUntrusted(const BasicClubProfile&);

}  // namespace Corvex::Clubs
