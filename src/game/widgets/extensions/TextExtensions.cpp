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
bool AreTagsPaired(const std::string& text) {
    return std::ranges::equal(StringExtensions::AllIndicesOf(text, opening),
                              StringExtensions::AllIndicesOf(text, closing), std::less());
}

}  // namespace

// Highlights the words between <h> and </h>. Translators write these tags, and might forget one. Then nothing is highlighted.
std::string Extensions::AsTextWithHighlights(const std::string& formattedMessage, const std::string& highlightMaterial) {
    const bool arePaired = AreTagsPaired(formattedMessage);
    if (!arePaired) {
        Logger::Log(Logger::LogCode::FTUEFormattingError, "Message has an incorrect formatting",
                    "The Message " + formattedMessage +
                        " does not have valid highlight tags, all highlight tags were removed");
    }
    const std::string beginHighlight = arePaired ? "<b><material=\"" + highlightMaterial + "\">" : "";
    const std::string endHighlight = arePaired ? "</material></b>" : "";
    return Replace(Replace(formattedMessage, opening, beginHighlight), closing, endHighlight);
}

std::string Extensions::WithSize(const std::string& text, int percentageValue) {
    return fmt::format("<size={}%>{}</size>", percentageValue, text);
}

// Rounds an amount of gold up to a number that is easy to read. For example, 20,001 becomes 25,000.
int Extensions::RoundToFinalAmount(int gold, std::optional<int> customStep) {
    int step = 10000;
    if (gold < 100000) step = 5000;
    if (gold < 20000) step = 1000;
    if (customStep) step = *customStep;
    return step * static_cast<int>(std::ceil(static_cast<double>(gold) / step));
}

}  // namespace Corvex
