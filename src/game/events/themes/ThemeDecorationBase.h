#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/scene/Component.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// A picture that changes with the seasonal theme. If there is no theme, or if the theme has no picture for this
// place, the sprite from the template is shown. Without such a sprite, the picture is hidden. Themes that aren't
// installed with the game appear as soon as they have been downloaded.
class ThemeDecorationBase : public Engine::Component {
public:
    ThemeDecorationType GetDecorationType() const { return type; }
    void SetDecorationType(ThemeDecorationType newType);

    bool IsLoaded() const { return isLoaded; }   // true while the theme's picture is shown
    void ReloadSprite();
    void ClearSprite();

    void Describe(Engine::Fields& fields) override;

protected:
    virtual Engine::SpriteRef GetTargetSprite() const = 0;
    virtual void SetTargetSprite(const Engine::SpriteRef& sprite) = 0;   // hides the target if the sprite is null

    bool WasSeen() const { return wasSeen; }   // false in the first frame, when there is no old picture to fade out

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override { StartRoutine(ListenToTheme()); }
    void OnDisable() override;

private:
    Engine::Routine ListenToTheme();
    void UpdateWhenThemeChanges();
    void Show(const Engine::SpriteRef& themed);

    ThemeDecorationType type = ThemeDecorationType::TitleScreenBackground;
    // Set this for large pictures that are rarely visible. They are then released while this component is disabled.
    bool releaseOnDisable = false;
    Engine::SpriteRef defaultSprite;
    bool isLoaded = false;
    bool wasSeen = false;
};

// A decoration whose picture is shown by an Image or a SpriteRenderer.
template <class Target>
class ThemeDecorationOn : public ThemeDecorationBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    Engine::SpriteRef GetTargetSprite() const override { return target->GetSprite(); }
    void SetTargetSprite(const Engine::SpriteRef& sprite) override {
        if (!target) return;   // null while the screen is being destroyed
        target->SetSprite(sprite);
        target->SetEnabled(sprite != nullptr);
    }

    Engine::Handle<Target> target;
};

}  // namespace Corvex
