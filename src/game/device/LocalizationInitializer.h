#pragma once

#include <string>

namespace Corvex {

// The player's language. Others than English are still to come.
class LocalizationInitializer {
public:
    static std::string GetCurrentLanguage() { return "English"; }
};

}  // namespace Corvex
