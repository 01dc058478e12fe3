#pragma once

#include <string>
#include <vector>

#include "game/backend/records/BasicClubProfile.h"
#include "services/people/Dice.h"

namespace Services {

// A country that players come from. The countries are defined in assets/backend/nations.json.
struct Nation {
    std::string country;
    int share = 0;   // how many players come from this country, relative to the other countries
    int hours = 0;   // the offset of the local time from UTC
    Corvex::Clubs::ClubRegion region = Corvex::Clubs::ClubRegion::NorthAmerica;
    std::vector<std::string> names;
    std::vector<std::string> clubs, mottos;

    static const std::vector<Nation>& GetAll();
    static const Nation& Draw(const Dice& dice);
    static const std::vector<std::string>& GetNicknames();
};

}  // namespace Services
