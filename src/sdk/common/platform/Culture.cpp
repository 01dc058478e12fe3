#include "sdk/common/platform/Culture.h"

#include <unicode/locid.h>

#include <stdexcept>

namespace Vantor::CommonSdk {

// Returns the standard form of a language and country, such as "en-US". Throws for unknown languages: ICU accepts nearly any text
// as a locale, but only known languages have a three-letter code.
std::string ParseCulture(std::string_view name) {
    UErrorCode status = U_ZERO_ERROR;
    const auto locale = icu::Locale::createCanonical(std::string(name).c_str());
    const auto tag = locale.toLanguageTag<std::string>(status);
    if (U_FAILURE(status) || !*locale.getISO3Language()) {
        throw std::invalid_argument("Culture is not supported: " + std::string(name));
    }
    return tag;
}

std::string GetRegion(const std::string& culture) { return icu::Locale::createCanonical(culture.c_str()).getCountry(); }

}  // namespace Vantor::CommonSdk
