#include "game/store/purchases/ProductMetadataExtension.h"

#include <cmath>

#include <unicode/dcfmtsym.h>
#include <unicode/locid.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

namespace Corvex {
namespace {

bool IsCurrencySign(UChar32 character) { return (U_GET_GC_MASK(character) & U_GC_S_MASK) != 0; }

// Returns the separator for prices. Other numbers can have a different one: in the French part of Switzerland, it is 1,5 metres,
// but 1.50 francs.
std::string GetDecimalSeparatorOfPrices() {
    UErrorCode status = U_ZERO_ERROR;
    const icu::DecimalFormatSymbols symbols(icu::Locale::getDefault(), status);
    std::string separator;
    symbols.getSymbol(icu::DecimalFormatSymbols::kMonetarySeparatorSymbol).toUTF8String(separator);
    return separator;
}

}  // namespace

// Returns a product's price as the player sees it, for example "€ 4.99". The phone's store provides this text.
std::string ProductMetadataExtension::GetUserLocalizedPriceString(const ProductMetadata& metadata) {
    const std::string& price = metadata.localizedPriceString;
    const bool isTaiwanDollar = metadata.isoCurrencyCode == "TWD";
    if (!isTaiwanDollar) return FormatCurrencyString(price);
    // Prices in Taiwan are whole numbers, but the store's text has decimals. This removes them.
    const std::size_t decimals = price.find(GetDecimalSeparatorOfPrices());
    if (decimals != price.npos) return price.substr(0, decimals);
    // There are no decimals, or the store has used an unexpected separator, such as a comma. So don't use its text.
    return fmt::format("$ {}", std::nearbyint(metadata.localizedPrice));
}

// Adds a space between the currency sign and the number, if there is none. The sign can be at the beginning or at the end.
std::string ProductMetadataExtension::FormatCurrencyString(const std::string& text) {
    icu::UnicodeString price = icu::UnicodeString::fromUTF8(text);
    if (price.countChar32() < 2) return text;
    const int second = price.moveIndex32(0, 1), last = price.moveIndex32(price.length(), -1);
    const auto isSpace = [&](int index) { return u_isUWhiteSpace(price[index]); };   // also no-break spaces, which stores often use
    if (IsCurrencySign(price.char32At(0))) {
        if (!isSpace(second)) price.insert(second, u' ');
    } else if (IsCurrencySign(price.char32At(last)) && !isSpace(last - 1)) {
        price.insert(last, u' ');
    }
    std::string formatted;
    return price.toUTF8String(formatted);
}

}  // namespace Corvex
