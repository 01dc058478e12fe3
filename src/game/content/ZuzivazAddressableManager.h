#pragma once

#include "game/content/AddressableManager.h"

namespace Engine {
class Image;
}

namespace Corvex {

// Decides which content to download in advance, which to keep in memory, and where to find the catalog.
class ZuzivazAddressableManager : public AddressableManager {
public:
    void ResetCatalog();   // deletes the catalog on the device if the configuration requests it
    void StartCheckForCatalogUpdates() { CheckForCatalogUpdates(); }
    void TriggerApplicationFocus() { OnFocus(true); }
    bool HasCity(int cityId) const;   // false if the player must download the city before playing there

    using CanApply = std::function<bool(const std::string& address, const std::shared_ptr<const Engine::Sprite>& sprite)>;
    void LoadOnImage(const std::string& address, const Engine::Handle<Engine::Image>& image, CanApply canApply = {});

protected:
    Engine::Routine Initialize() override;
    bool InitializationRequirementsFulfilled() const override;
    bool PreDownloadRequirementsFulfilled() const override;
    bool IsLowMemoryReleasableKey(const std::string& key) const override;
    std::set<std::string> GetAddressesToStay() const override;
    Addressables GetAddressablesToDownload() const override;
    Addressables GetAddressablesToPreload() const override;

private:
    void UpdateCatalogAddress();
    void OnServerConfigurationsLoaded();

    std::shared_ptr<const LanguageTexts> handledTexts;
};

}  // namespace Corvex
