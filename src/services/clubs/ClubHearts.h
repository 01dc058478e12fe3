#pragma once

#include "services/Durations.h"
#include "services/clubs/ClubNature.h"
#include "services/clubs/ClubRoster.h"

namespace Services {

constexpr int maxHelpers = 5;
constexpr std::int64_t heartRequestLife = day, heartRequestPause = 4 * hour;

// Decides which invented members help with a request for hearts, and when. Real players usually get the first heart within
// minutes, and all hearts within hours. Requests of invented players stay open for longer, so that real players find
// somebody to help.
std::vector<ClubDeeds::Deed> PlanHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice,
                                         const std::string& requesterId, std::int64_t requestedAt, bool isRealPlayer);

// Returns all requests of members after `since`, each with the help that has arrived by now. The latest request comes last.
std::vector<ClubDeeds::HeartRequest> GetHeartRequests(const ClubNature& nature, const ClubRoster& roster,
                                                      const ClubDeeds& deeds, std::int64_t since);

// Returns how often members have helped after `from`.
int CountHelps(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::int64_t from);

Corvex::Clubs::ClubDonationRequest ToRecord(const ClubDeeds::HeartRequest& request, std::int64_t now);

}  // namespace Services
