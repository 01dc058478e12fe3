#pragma once

#include "game/content/AddressableManager.h"

namespace Engine {
class Image;
}

namespace Corvex {

// What the game wants of its content: which is fetched ahead, which stays, and when.
class ZuzivazAddressableManager : public AddressableManager {
protected:
    bool InitializationRequirementsFulfilled() const override;
    bool PreDownloadRequirementsFulfilled() const override;
    bool IsLowMemoryReleasableKey(const std::string& key) const override;
    std::set<std::string> GetAddressesToStay() const override;
    Addressables GetAddressablesToDownload() const override;
    Addressables GetAddressablesToPreload() const override;
};

}  // namespace Corvex
