#pragma once

#include <string>

namespace Vantor::CommonSdk {

// The country in the device's settings, as a two-letter code.
class CountryCodeProvider {
public:
    const std::string& GetCountryCode();   // cached after the first call

private:
    std::string countryCode;
};

}  // namespace Vantor::CommonSdk
