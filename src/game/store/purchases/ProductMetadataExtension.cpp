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

// Prices in Taiwan dollars are shown without decimals, although the store provides them.
std::string ProductMetadataExtension::GetUserLocalizedPriceString(const ProductMetadata& metadata) {
    const std::string& text = metadata.localizedPriceString;
    if (metadata.isoCurrencyCode != "TWD") return FormatCurrencyString(text);
    const std::size_t end = text.find(GetDecimalSeparatorOfPrices());
    // Without the separator, it isn't known whether the text has decimals, because the store may use another one. So write a new
    // text.
    return end != text.npos ? text.substr(0, end) : fmt::format("$ {}", std::nearbyint(metadata.localizedPrice));
}

// Adds a space between the currency sign and the number, if there is none. The sign can be at the beginning or at the end.
std::string ProductMetadataExtension::FormatCurrencyString(const std::string& text) {
    icu::UnicodeString price = icu::UnicodeString::fromUTF8(text);
    if (price.countChar32() < 2) return text;
    const int second = price.moveIndex32(0, 1), last = price.moveIndex32(price.length(), -1);
    if (IsCurrencySign(price.char32At(0))) {
        if (price[second] != u' ') price.insert(second, u' ');
    } else if (IsCurrencySign(price.char32At(last)) && price[last - 1] != u' ') {
        price.insert(last, u' ');
    }
    std::string formatted;
    return price.toUTF8String(formatted);
}

}  // namespace Corvex
