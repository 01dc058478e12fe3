#include "sdk/common/platform/CountryCodeProvider.h"

#include "engine/platform/Platform.h"
#include "sdk/common/platform/Culture.h"

namespace Vantor::CommonSdk {

const std::string& CountryCodeProvider::GetCountryCode() {
    if (countryCode.empty()) countryCode = GetRegion(Engine::Platform::GetCulture());
    return countryCode;
}

}  // namespace Vantor::CommonSdk
