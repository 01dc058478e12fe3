#pragma once

#include "engine/core/Event.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

class ComboDroplet;
class GameUIManager;

// View of a special tile: a bomb, a hint, extra time or a combo.
class SpecialTileView : public TileView {
public:
    static Engine::Event<> newComboEffectTriggered;   // makes the droplets of earlier combos disappear

    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) override;

    SpecialType GetSpecialType() const { return specialType; }
    void SetSpecialType(SpecialType special);

    CommandEnumerator ShowSpecialEffect(Handle<GameUIManager> gameUI);   // plays the tile's effect, and then removes the tile
    CommandEnumerator SpawnDroplets(Handle<GameUIManager> gameUI);       // the droplets fly to the combo counter

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::SpriteRef GetGlow() const;

    SpecialType specialType = SpecialType::None;
    Handle<Engine::SpriteRenderer> specialRenderer;                    // the symbol on the tile
    Handle<Engine::SpriteRenderer> glowRenderer, symbolGlowRenderer;   // light behind the tile, and light of the symbol
    Engine::SpriteRef comboGlow, hintGlow, bombGlow, timeGlow;
    Handle<ComboDroplet> dropletTemplate;
    Handle<Engine::Transform> centerPos;   // where the droplets appear
};

}  // namespace Corvex::Zuzivaz
