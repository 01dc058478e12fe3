#pragma once

#include <cstdint>
#include <string>

#include "services/clubs/ClubDeeds.h"

namespace Services {

// When a real player has founded a club, invented players join it one by one: the first within an hour, and ten within a week.
// Saves those who have come since the last call. If the club isn't public, they wait until its leaders accept them.
void LetNewcomersIn(const std::string& clubId, ClubDeeds& deeds, std::int64_t now);

}  // namespace Services
