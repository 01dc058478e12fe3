#pragma once

#include <set>
#include <string>

#include "engine/graphics/Sprite.h"
#include "engine/scene/Component.h"
#include "game/content/AddressableManager.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// Begins and ends the theme of the season, and knows its pictures.
class ThemeManager : public Engine::Component, public IAddressesRegister {
public:
    // Of a theme that came with the game. None where it has nothing for that place, or where its name can't be one: it comes
    // over the network.
    static Engine::SpriteRef LoadDecoration(const std::string& addressableName, ThemeDecorationType type);
    // Of one that comes as a package. Nobody is called if that has no such picture.
    void LoadDecorationAsync(const std::string& addressableName, ThemeDecorationType type,
                             ContentLoaded<Engine::Sprite> callback) const;

    std::set<std::string> GetDynamicAddressesToStay() const override;   // those of the screen that is shown
    Engine::Event<ThemeDecorationType> clearDecoType;                   // the others give their pictures back

protected:
    void OnStart() override;
    void OnDestroy() override;
    void OnFocus(bool hasFocus) override;

private:
    Engine::Routine FollowCalendar();
};

}  // namespace Corvex
