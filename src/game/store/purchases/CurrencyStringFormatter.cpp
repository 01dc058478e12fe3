#include "game/store/purchases/CurrencyStringFormatter.h"

#include <unicode/dcfmtsym.h>
#include <unicode/locid.h>

#include "engine/platform/Platform.h"

namespace Corvex {
namespace {

constexpr std::string_view digits = "0123456789";

// Works from right to left: first replaces the decimal point, and then separates the thousands.
std::string FormatNumber(double price, int decimals, const std::string& thousandsSeparator, const std::string& decimalSeparator) {
    std::string text = fmt::format("{:.{}f}", price, decimals);
    std::size_t position = text.size();
    if (decimals > 0) {
        position -= decimals + 1;
        text.replace(position, 1, decimalSeparator);
    }
    while (position > 3) {
        position -= 3;
        text.insert(position, thousandsSeparator);
    }
    return text;
}

// Returns what separates thousands in prices in the player's country. Other numbers can look different: in Austria, it is 1 000
// metres, but 1.000 euros.
std::string GetThousandsSeparatorForPrices() {
    UErrorCode status = U_ZERO_ERROR;
    const icu::DecimalFormatSymbols symbols(icu::Locale::createFromName(Engine::Platform::GetCulture().c_str()), status);
    std::string separator;
    return symbols.getSymbol(icu::DecimalFormatSymbols::kMonetaryGroupingSeparatorSymbol).toUTF8String(separator);
}

}  // namespace

// The store only provides the current price as a text (`localizedPrice`). Tries all formats until one of them turns `price` into
// this text, and then uses it for the old price.
std::string CurrencyStringFormatter::AsFormattedPriceLike(double oldPrice, double price, const std::string& localizedPrice) {
    const std::size_t begin = localizedPrice.find_first_of(digits);
    if (begin == std::string::npos) return fmt::to_string(oldPrice);
    const std::string number = localizedPrice.substr(begin, localizedPrice.find_last_of(digits) + 1 - begin);
    // A price below 1000 doesn't show how the store separates thousands, so the device's own separator is tried first.
    const std::string separators[] = {GetThousandsSeparatorForPrices(), ".", ",", " ", "\u00A0", "\u202F", "\u066C", "\u066B", ""};
    for (const int decimals : {0, 2, 3}) {
        for (const std::string& thousands : separators) {
            for (const std::string& point : separators) {
                if (thousands == point || FormatNumber(price, decimals, thousands, point) != number) continue;
                const std::string oldNumber = FormatNumber(oldPrice, decimals, thousands, point);
                return std::string(localizedPrice).replace(begin, number.size(), oldNumber);
            }
        }
    }
    return fmt::to_string(oldPrice);
}

}  // namespace Corvex
