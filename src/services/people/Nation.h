#pragma once

#include <string>
#include <vector>

#include "game/backend/records/BasicClubProfile.h"
#include "services/people/Dice.h"

namespace Services {

// A country that players come from: assets/backend/nations.json.
struct Nation {
    std::string country;
    int share = 0;   // of all players
    int hours = 0;   // that its clocks are ahead of UTC
    Corvex::Clubs::ClubRegion region = Corvex::Clubs::ClubRegion::NorthAmerica;
    std::vector<std::string> names;
    std::vector<std::string> clubs, mottos;

    static const std::vector<Nation>& GetAll();
    static const Nation& Draw(const Dice& dice);
    static const std::vector<std::string>& GetNicknames();
};

}  // namespace Services
