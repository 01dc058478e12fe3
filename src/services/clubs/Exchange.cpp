#include "services/clubs/Exchange.h"

#include <algorithm>

#include "game/foundation/extensions/StringExtensions.h"

namespace Services {
namespace {

// In the order in which they count. A word with a space before it begins one.
struct Sign {
    Occasion occasion;
    std::vector<std::string> words;
};

const Sign signs[] = {
    {Occasion::farewell,
     {"good night", " night all", " bye", "see you", "gute nacht", "tschüss", " спокойной", " пока", "おやすみ"}},
    {Occasion::thanked, {" thank", " thx", " danke", " спасибо", "ありがと"}},
    {Occasion::heartsAsked, {" heart", " lives", " life", " herz", " leben", " жизн", " сердц", "ハート", "ライフ"}},
    {Occasion::consoled, {" lost", " argh", " nooo", " verloren", " проигра", "負け"}},
    {Occasion::levelAsked, {" stuck", " how do", " help", " tip", " hänge", " hilfe", " застрял", " помог", "助け"}},
    {Occasion::cheered,
     {" won", " did it", " finally", " yes!", " geschafft", " gewonnen", " победа", " прош", "勝", "クリア"}},
    {Occasion::question, {"?", "？"}},
    {Occasion::greeted,
     {" hi ", " hello", " hey", " good morning", " good evening", " morning", " hallo", " guten", " moin", " привет",
      " добр", "こんにち", "おはよ", "こんばん"}},
};

}  // namespace

Occasion FindOccasion(const std::string& message) {
    using Corvex::Extension::StringComparison;
    const std::string text = " " + message + " ";
    const auto contains = [&](const std::string& word) {
        return Corvex::Extension::StringExtensions::Contains(text, word, StringComparison::OrdinalIgnoreCase);
    };
    const auto fits = [&](const Sign& sign) { return std::ranges::any_of(sign.words, contains); };
    const auto found = std::ranges::find_if(signs, fits);
    return found != std::end(signs) ? found->occasion : Occasion::remark;
}

}  // namespace Services
