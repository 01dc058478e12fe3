#pragma once

#include "engine/graphics/SpriteRenderer.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

// The mark of a running event, which rises from a tile that bore it.
class WatermarkTileView : public Engine::Component {
public:
    const Engine::Handle<Engine::Text>& GetText() const { return text; }
    const Engine::Handle<Engine::SpriteRenderer>& GetIcon() const { return icon; }
    void SetIcon(const Engine::SpriteRef& skinSprite) { icon->SetSprite(skinSprite); }

    // Calls back with the mark of the event that runs now; not at all without one.
    static void LoadSkin(const std::function<void(const Engine::SpriteRef&)>& callback);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> text;
    Engine::Handle<Engine::SpriteRenderer> icon;
};

}  // namespace Corvex::Zuzivaz
