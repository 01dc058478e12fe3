#pragma once

#include "game/content/AddressableManager.h"

namespace Engine {
class Image;
}

namespace Corvex {

// What the game wants of its content: which is fetched ahead, which stays, and where the catalog lies.
class ZuzivazAddressableManager : public AddressableManager {
public:
    void ResetCatalog();   // forgets the catalog on the device once the configuration says so
    void StartCheckForCatalogUpdates() { CheckForCatalogUpdates(); }
    void TriggerApplicationFocus() { OnFocus(true); }
    bool HasCity(int cityId) const;   // else it has to be downloaded before he can play there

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
    void UpdateInternalIdTransform();
    void OnServerConfigurationsLoaded();

    std::shared_ptr<const LanguageTexts> handledTexts;
};

}  // namespace Corvex
