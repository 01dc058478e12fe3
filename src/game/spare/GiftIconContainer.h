#pragma once

#include "engine/graphics/Image.h"
#include "game/words/IconType.h"

namespace Corvex {

// An object with the icon of a reward, which can fly to another place.
class IIconContainer {
public:
    virtual ~IIconContainer() = default;
    virtual Engine::Transform& GetTransform() const = 0;
    virtual Engine::SpriteRef GetSprite() const = 0;
    virtual IconType GetIconType() const = 0;
    virtual Engine::Vector2 GetSize() const = 0;
};

class GiftIconContainer : public Engine::Component, public IIconContainer {
public:
    void SetIcon(Engine::SpriteRef sprite, IconType newIconType);   // shows the icon in its original size
    virtual void Init() {}

    Engine::Transform& GetTransform() const override { return Component::GetTransform(); }
    Engine::SpriteRef GetSprite() const override { return icon->GetSprite(); }
    IconType GetIconType() const override { return iconType; }
    Engine::Vector2 GetSize() const override { return size; }

    Engine::Handle<Engine::Transform> targetTransform;              // where the icon flies to

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> icon;
    IconType iconType = IconType::None;
    Engine::Vector2 size = {0, 0};
};

// Gold always has the icon from the template.
class GoldGiftIconContainer : public GiftIconContainer {
public:
    void Init() override { SetIcon(GetSprite(), IconType::Gold); }
};

}  // namespace Corvex
