#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/scene/Component.h"
#include "game/words/ThemeDecorationType.h"

namespace Corvex {

// What the theme of the season may dress. Without one, or where it has nothing for this place, it shows what it was authored
// with; one that has nothing stays hidden. A theme that didn't come with the game is shown as soon as its package is there.
class ThemeDecorationBase : public Engine::Component {
public:
    ThemeDecorationType GetDecorationType() const { return type; }
    void SetDecorationType(ThemeDecorationType newType);

    bool IsLoaded() const { return isLoaded; }   // the theme's picture is shown
    void ReloadSprite();
    void ClearSprite();

    void Describe(Engine::Fields& fields) override;

protected:
    virtual Engine::SpriteRef GetTargetSprite() const = 0;
    virtual void SetTargetSprite(const Engine::SpriteRef& sprite) = 0;   // none hides the target

    bool WasSeen() const { return wasSeen; }   // in an earlier frame

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override { StartRoutine(ListenToTheme()); }
    void OnDisable() override;

private:
    Engine::Routine ListenToTheme();
    void Show(const Engine::SpriteRef& themed);

    ThemeDecorationType type = ThemeDecorationType::TitleScreenBackground;
    bool releaseOnDisable = false;   // for large pictures that are seldom seen
    Engine::SpriteRef defaultSprite;
    bool isLoaded = false;
    bool wasSeen = false;
};

// Shows it on an Image or a SpriteRenderer.
template <class Target>
class ThemeDecorationOn : public ThemeDecorationBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    Engine::SpriteRef GetTargetSprite() const override { return target->GetSprite(); }
    void SetTargetSprite(const Engine::SpriteRef& sprite) override {
        if (!target) return;   // the screen is being closed
        target->SetSprite(sprite);
        target->SetEnabled(sprite != nullptr);
    }

    Engine::Handle<Target> target;
};

}  // namespace Corvex
