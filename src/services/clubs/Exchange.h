#pragma once

#include <map>
#include <string>
#include <vector>

namespace Services {

// When members of a club say something: assets/backend/chat.json has the words for each.
enum class Occasion {
    morning,
    monday,
    friday,
    weekend,
    christmas,
    newYear,
    evening,
    talk,
    level,
    city,
    lastCity,
    newcomer,
    thanks,
    asking,
    blueStars,
    firstWins,
    welcome,
    greeted,
    farewell,
    thanked,
    levelAsked,
    heartsAsked,
    question,
    cheered,
    consoled,
    remark,   // to a player
    application
};

using Exchange = std::vector<std::string>;   // "A: Good morning!", "B: Morning {A}"
using Exchanges = std::map<Occasion, std::vector<Exchange>>;

// What a player's message calls for.
Occasion FindOccasion(const std::string& message);

}  // namespace Services
