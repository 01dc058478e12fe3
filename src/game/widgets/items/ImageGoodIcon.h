#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/widgets/items/BaseGoodIcon.h"

namespace Corvex::Zuzivaz {

// The icon of a good. `Picture` is Image in the interface, and SpriteRenderer in the world.
template <class Picture>
class GoodIconOf : public BaseGoodIcon {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    bool GetIconEnabled() const override { return icon->IsEnabled(); }
    void SetIconEnabled(bool enabled) override { icon->SetEnabled(enabled); }
    void SetSprite(Engine::SpriteRef sprite) override { icon->SetSprite(std::move(sprite)); }

private:
    Engine::Handle<Picture> icon;
};

class ImageGoodIcon : public GoodIconOf<Engine::Image> {};
class GoodIcon : public GoodIconOf<Engine::SpriteRenderer> {};

}  // namespace Corvex::Zuzivaz
