#pragma once

#include <set>
#include <string>

#include "engine/graphics/Sprite.h"
#include "engine/scene/Component.h"
#include "game/content/AddressableManager.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// Starts and ends the seasonal theme, and loads its pictures.
class ThemeManager : public Engine::Component, public IAddressesRegister {
public:
    // Returns a picture of a theme that was installed with the game. Returns null if the theme has no
    // picture for this place, or if the name contains anything but letters, digits and underscores.
    // The name comes from the server and becomes part of a path.
    static Engine::SpriteRef LoadDecoration(const std::string& theme, ThemeDecorationType type);
    // Loads a picture of a downloadable theme. The callback isn't called if the theme has no such picture.
    void LoadDecorationAsync(const std::string& addressableName, ThemeDecorationType type,
                             ContentLoaded<Engine::Sprite> callback) const;

    // Returns the addresses of the pictures for the current scene. Fires releasePictures for all other pictures.
    std::set<std::string> GetDynamicAddressesToStay() const override;
    Engine::Event<ThemeDecorationType> releasePictures;   // tells decorations of this type to release their picture

protected:
    void OnStart() override;
    void OnDestroy() override;
    void OnFocus(bool hasFocus) override;

private:
    Engine::Routine UpdateThemeEachMinute();
};

}  // namespace Corvex
