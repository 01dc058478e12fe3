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
     {"good night", " night all", " bye", "see you", "gute nacht", "tschüss", "bonne nuit", "à demain", "buenas noches",
      "hasta mañana", "buonanotte", "a domani", "boa noite", "tchau", " спокойной", " пока", "おやすみ", "잘 자", "晚安"}},
    {Occasion::thanked,
     {" thank", " thx", " danke", " merci", " gracias", " grazie", " obrigad", " valeu", " спасибо", "ありがと", "고마", "감사",
      "谢", "謝"}},
    {Occasion::heartsAsked,
     {" heart", " lives", " life", " herz", " leben", " cœur", " vies", " vidas", " corazón", " cuore", " vite", " coração", " жизн",
      " сердц", "ハート", "ライフ", "하트", "라이프", "生命", "爱心", "愛心"}},
    {Occasion::consoled,
     {" lost", " argh", " nooo", " verloren", " perdu", " perdí", " perso ", " perdi", " проигра", "負け", "졌", "输了", "輸了"}},
    {Occasion::levelAsked,
     {" stuck", " how do", " help", " tip", " hänge", " hilfe", " bloqué", " aide", " ayuda", " atascad", " aiuto", " bloccat",
      " ajuda", " travei", " застрял", " помог", "助け", "도와", "帮", "幫"}},
    {Occasion::cheered,
     {" won", " did it", " finally", " yes!", " geschafft", " gewonnen", " gagné", " réussi", " gané", " logré", " vinto", " riuscit",
      " ganhei", " consegui", " победа", " прош", "勝", "クリア", "이겼", "깼", "赢了", "贏了", "过了", "過了"}},
    {Occasion::question, {"?", "？"}},
    {Occasion::greeted,
     {" hi ", " hello", " hey", " good morning", " good evening", " morning", " hallo", " guten", " moin", " bonjour", " salut",
      " coucou", " hola", " buenos", " buenas", " ciao", " buongiorno", " buonasera", " oi ", " olá", " bom dia", " boa tarde",
      " привет", " добр", "こんにち", "おはよ", "こんばん", "안녕", "좋은 아침", "你好", "早上好", "早安", "大家好"}},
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
