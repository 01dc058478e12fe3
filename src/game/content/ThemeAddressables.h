#pragma once

#include "engine/core/Enum.h"
#include "game/content/AddressableManager.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// Decorations of a seasonal theme, such as winter.
class ThemeAddressable : public BaseAddressable {
public:
    explicit ThemeAddressable(std::string themeName)
        : BaseAddressable("Themes/" + themeName), themeName(std::move(themeName)) {}

    const std::string& GetThemeName() const { return themeName; }
    std::string GetSpriteAddress(ThemeDecorationType decoration) const {
        return baseAddress + "/Theme" + Engine::ToName(decoration) + ".png";
    }
    // Loads the picture of a decoration. Calls the error callback at once if the theme doesn't have it.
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
