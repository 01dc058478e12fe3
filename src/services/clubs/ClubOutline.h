#pragma once

#include <map>
#include <string>
#include <vector>

#include "services/backend/BackendState.h"
#include "services/people/Crowd.h"

namespace Services {

// What can be told of all clubs within a frame: enough to choose those that are worth a closer look.
struct ClubOutline {
    std::string id;
    const Corvex::Clubs::ClubData* data = nullptr;
    int members = 0;
    int level = 0;   // of who stands in the middle
    int score = 0;
    int weeklyLevels = 0;
    std::string country;   // of most members

    static std::vector<ClubOutline> GetAll(const BackendState& state);
    static ClubOutline Get(const BackendState& state, const std::string& id);
    Corvex::Clubs::BasicClubProfile ToProfile(const BackendState& state) const;
};

}  // namespace Services
