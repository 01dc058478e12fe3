#pragma once

#include <string>

namespace Corvex {

// assets/settings/consent.json
struct ConsentSettings {
    std::string consentRegionId, noConsentRegionId, bannerImageUrl;

    static const ConsentSettings& Get();
};

}  // namespace Corvex
