#pragma once

#include "engine/graphics/Image.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// An image that the theme of the season may dress. Without one, or where it has nothing for this place, the image shows what
// it was authored with; one that has nothing stays hidden.
class ThemeDecorationImage : public Engine::Component {
public:
    void ReloadSprite();
    bool IsLoaded() const { return isLoaded; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { StartRoutine(ListenToTheme()); }

private:
    Engine::Routine ListenToTheme();

    ThemeDecorationType type = ThemeDecorationType::TitleScreenBackground;
    Engine::Handle<Engine::Image> target;
    Engine::SpriteRef defaultSprite;
    bool isLoaded = false;
};

}  // namespace Corvex
