#pragma once

#include <string>

namespace Vantor::CommonSdk {

// The country that the device is set to, as two letters.
class CountryCodeProvider {
public:
    const std::string& GetCountryCode();   // asked for once

private:
    std::string countryCode;
};

}  // namespace Vantor::CommonSdk
