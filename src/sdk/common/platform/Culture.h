#pragma once

#include <string>
#include <string_view>

namespace Vantor::CommonSdk {

// Returns a language tag in its usual form, for example "en-US". Throws a std::invalid_argument if the language is unknown.
std::string ParseCulture(std::string_view name);

std::string GetRegion(const std::string& culture);   // "US" for "en-US"; empty if the culture has no region

}  // namespace Vantor::CommonSdk
