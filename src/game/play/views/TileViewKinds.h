#pragma once

#include "game/play/views/ShineEffect.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

class TrunkTileView;

class BlockTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) override;

    bool IsBlocked() const override { return true; }
    bool ShowShake() override { return false; }
    void ShowSmallShake() override {}
};

class GoldenTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) override;

protected:
    void OnCreate() override;

private:
    Handle<ShineEffect> shinyReflect;
};

class TeddyTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) override;

    void SetBounds(const TileBounds& newBounds) override;

    CommandEnumerator ShowTeddyEffect();   // plays how a free teddy leaves the board
};

class LuggageTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) override;

    bool IsBlocked() const override { return true; }
    void SetBlocked(bool blocked, bool animated) override;

    CommandEnumerator ShowLuggageEffect(Handle<TrunkTileView> targetTrunk);   // the luggage flies into the trunk
};

}  // namespace Corvex::Zuzivaz
