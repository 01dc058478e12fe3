#pragma once

#include "engine/core/Event.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

class ComboDroplet;
class GameUIManager;

// A bomb, a hint, time or a combo that lies on the board.
class SpecialTileView : public TileView {
public:
    static Engine::Event<> newComboEffectTriggered;   // droplets of earlier ones vanish

    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> oldTile) override;

    SpecialType GetSpecialType() const { return specialType; }
    void SetSpecialType(SpecialType special);

    CommandEnumerator ShowSpecialEffect(Handle<GameUIManager> gameUI);   // the player takes it, and it leaves
    CommandEnumerator SpawnDroplets(Handle<GameUIManager> gameUI);       // which fly to the combo counter

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::SpriteRef GetGlow() const;

    SpecialType specialType = SpecialType::None;
    Handle<Engine::SpriteRenderer> specialRenderer;                     // the symbol
    Handle<Engine::SpriteRenderer> glowRenderer, symbolGlowRenderer;    // light behind the tile, and the symbol's own
    Engine::SpriteRef comboGlow, hintGlow, bombGlow, timeGlow;
    Handle<ComboDroplet> dropletTemplate;
    Handle<Engine::Transform> centerPos;                                // where droplets come from
};

}  // namespace Corvex::Zuzivaz
