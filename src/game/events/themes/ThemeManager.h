#pragma once

#include <string>

#include "engine/graphics/Sprite.h"
#include "engine/scene/Component.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// Begins and ends the theme of the season, and knows its pictures.
class ThemeManager : public Engine::Component {
public:
    // None where the theme has nothing for that place, or where its name can't be one: it comes over the network.
    static Engine::SpriteRef LoadDecoration(const std::string& addressableName, ThemeDecorationType type);

protected:
    void OnStart() override { StartRoutine(BeginOncePlayerIsLoaded()); }
    void OnFocus(bool hasFocus) override;

private:
    Engine::Routine BeginOncePlayerIsLoaded();
};

}  // namespace Corvex
