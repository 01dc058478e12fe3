#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/logging/Logger.h"
#include "game/widgets/extensions/Extensions.h"

namespace Corvex {

using Extension::StringExtensions;

namespace {

constexpr std::string_view opening = "<h>", closing = "</h>";

std::string Replace(std::string text, std::string_view what, std::string_view by) {
    for (auto at = text.find(what); at != std::string::npos; at = text.find(what, at + by.size())) {
        text.replace(at, what.size(), by);
    }
    return text;
}

// Returns true if a closing tag follows each opening tag. Both lists of positions are sorted,
// so it is enough to compare them pair by pair.
bool AreMarksPaired(const std::string& text) {
    return std::ranges::equal(StringExtensions::AllIndicesOf(text, opening),
                              StringExtensions::AllIndicesOf(text, closing), std::less());
}

}  // namespace

std::string Extensions::AsTextWithHighlights(const std::string& formattedMessage, const std::string& highlightMaterial) {
    const bool arePaired = AreMarksPaired(formattedMessage);
    if (!arePaired) {
        Logger::Log(Logger::LogCode::FTUEFormattingError, "Message has an incorrect formatting",
                    "The Message " + formattedMessage +
                        " does not have valid highlight tags, all highlight tags were removed");
    }
    const std::string begin = arePaired ? "<b><material=\"" + highlightMaterial + "\">" : "";
    return Replace(Replace(formattedMessage, opening, begin), closing, arePaired ? "</material></b>" : "");
}

std::string Extensions::WithSize(const std::string& text, int percentageValue) {
    return fmt::format("<size={}%>{}</size>", percentageValue, text);
}

int Extensions::RoundToFinalAmount(int notRoundedGold, std::optional<int> customRounder) {
    const int step = customRounder          ? *customRounder
                     : notRoundedGold < 20000  ? 1000
                     : notRoundedGold < 100000 ? 5000
                                               : 10000;
    return step * static_cast<int>(std::ceil(static_cast<double>(notRoundedGold) / step));
}

}  // namespace Corvex
