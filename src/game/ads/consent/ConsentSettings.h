#pragma once

#include <string>

namespace Corvex {

// The contents of assets/settings/consent.json.
struct ConsentSettings {
    std::string consentRegionId, noConsentRegionId, bannerImageUrl;

    static const ConsentSettings& Get();
};

}  // namespace Corvex
