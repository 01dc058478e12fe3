#pragma once

#include "services/Durations.h"
#include "services/clubs/ClubNature.h"
#include "services/clubs/ClubRoster.h"

namespace Services {

constexpr int mostHelpers = 5;
constexpr std::int64_t heartRequestLife = day, heartRequestPause = 4 * hour;

// Who of the people will help somebody who asks for hearts, and when. By day the first does so within minutes, and a player
// has all soon. They take longer for each other, so that players find somebody to help, too.
std::vector<ClubDeeds::Deed> PlanHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice,
                                         const std::string& by, std::int64_t at, bool isPlayer);

// What members have asked for since then, each with those who have helped by now, the latest last.
std::vector<ClubDeeds::HeartRequest> GetHeartRequests(const ClubNature& nature, const ClubRoster& roster,
                                                      const ClubDeeds& deeds, std::int64_t since);

// How often members have helped since then.
int CountHelps(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::int64_t from);

}  // namespace Services
