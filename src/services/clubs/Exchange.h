#pragma once

#include <map>
#include <string>
#include <string_view>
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
    application,
    sorrow,
    joked
};

using Exchange = std::vector<std::string>;   // "A: Good morning!", "B: Morning {A}"
using Exchanges = std::map<Occasion, std::vector<Exchange>>;

void Replace(std::string& text, std::string_view gap, const std::string& content);
// Puts his name in for {who}. Who has none isn't called by it: "Hello, {who}!" and "[{who}さん、]ありがとう".
void Address(std::string& text, const std::string& name);

// By which words one tells what a player's message calls for. A blank is the edge of a word, a mark any mark, or the end.
struct Sign {
    Occasion occasion = Occasion::remark;
    std::vector<std::string> words;
    std::vector<std::string> with;     // one of which has to be there, too
    std::vector<std::string> unless;   // none of which may
};
Occasion FindOccasion(const std::string& message);

}  // namespace Services
