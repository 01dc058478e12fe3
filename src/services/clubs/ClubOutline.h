#pragma once

#include <map>
#include <string>
#include <vector>

#include "services/backend/BackendState.h"
#include "services/people/Crowd.h"

namespace Services {

// A summary of a club. It is so fast to calculate that all clubs can be listed within a frame.
struct ClubOutline {
    std::string id;
    const Corvex::Clubs::ClubData* data = nullptr;
    int members = 0;
    int level = 0;   // the median of the invented members' levels
    int score = 0;
    int weeklyLevels = 0;
    std::string country;   // the country where most members live

    static std::vector<ClubOutline> GetAll(const BackendState& state);
    static ClubOutline Get(const BackendState& state, const std::string& id);
    Corvex::Clubs::BasicClubProfile ToProfile(const BackendState& state) const;
};

}  // namespace Services
