#pragma once

#include "engine/core/Enum.h"
#include "game/content/AddressableManager.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// Decorations of a seasonal theme. If the theme lacks a decoration, GetSpriteAsync() calls the error callback at once.
class ThemeAddressable : public BaseAddressable {
public:
    explicit ThemeAddressable(std::string themeName)
        : BaseAddressable("Themes/" + themeName), themeName(std::move(themeName)) {}

    const std::string& GetThemeName() const { return themeName; }
    std::string GetSpriteAddress(ThemeDecorationType decoration) const {
        return baseAddress + "/Theme" + Engine::ToName(decoration) + ".png";
    }
    void GetSpriteAsync(AddressableManager& manager, ThemeDecorationType decoration, ContentLoaded<Engine::Sprite> callback,
                        ContentMissing errorCallback = {}) const {
        const std::string address = GetSpriteAddress(decoration);
        if (manager.HasKey(address)) {
            manager.LoadAddressableAsset<Engine::Sprite>(address, std::move(callback), std::move(errorCallback));
        } else if (errorCallback) {
            errorCallback();
        }
    }

private:
    std::string themeName;
};

}  // namespace Corvex
