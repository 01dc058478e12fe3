#pragma once

#include <string>
#include <string_view>

namespace Vantor::CommonSdk {

// The tag of a language and region, in its usual form: "en-US". Throws a std::invalid_argument if there is none such.
std::string ParseCulture(std::string_view name);

std::string GetRegion(const std::string& culture);   // "US"; empty if it names none

}  // namespace Vantor::CommonSdk
