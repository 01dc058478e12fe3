#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Services {

// Situations in which members of a club say something. The lines for each of them are in assets/backend/chat.json.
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
    remark,   // any other message of a real player
    application,
    sorrow,
    joked,
    yesNoQuestion   // all other questions are `question`
};

using Exchange = std::vector<std::string>;   // a short conversation, such as "A: Good morning!", "B: Morning {A}"
using Exchanges = std::map<Occasion, std::vector<Exchange>>;

void Replace(std::string& text, std::string_view placeholder, const std::string& content);
// Replaces {who} by a name. If the name is empty, the text around {who} is removed, too: "Hello, {who}!" becomes "Hello!",
// and "[{who}さん、]ありがとう" becomes "ありがとう".
void InsertName(std::string& text, const std::string& name);

// Recognizes messages about an occasion by their words. In all texts below, a blank stands for the edge of a word. A full
// stop stands for any punctuation mark except a question mark, or for the beginning or end of the message.
struct Sign {
    Occasion occasion = Occasion::remark;
    std::vector<std::string> words;    // the message must contain one of these
    std::vector<std::string> with;     // if not empty, it must also contain one of these
    std::vector<std::string> unless;   // it must not contain any of these
};
Occasion FindOccasion(const std::string& message);

}  // namespace Services
