#pragma once

#include "engine/graphics/SpriteRenderer.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

// The symbol of a running event. When a tile with this symbol leaves the board, the symbol rises from the tile.
class WatermarkTileView : public Engine::Component {
public:
    const Engine::Handle<Engine::Text>& GetText() const { return text; }
    const Engine::Handle<Engine::SpriteRenderer>& GetIcon() const { return icon; }
    void SetIcon(const Engine::SpriteRef& skinSprite) { icon->SetSprite(skinSprite); }

    // Loads the symbol of the current event, and passes it to `callback`. If there is no such event,
    // `callback` isn't called.
    static void LoadSkin(const std::function<void(const Engine::SpriteRef&)>& callback);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> text;
    Engine::Handle<Engine::SpriteRenderer> icon;
};

}  // namespace Corvex::Zuzivaz
