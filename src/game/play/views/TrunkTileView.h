#pragma once

#include "engine/text/Text.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

// What a trunk has taken in, kept while the board is shuffled.
struct TrunkViewData {
    int goal = 0;
    std::vector<Engine::SpriteRef> sprites;   // in the order in which they came
    int collected = 0;
};

// Opens when nothing lies on it any more, takes in luggage, and tells how much of it has come.
class TrunkTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> oldTile) override;

    bool IsBlocked() const override { return true; }
    void SetBlocked(bool, bool) override {}

    void SetGoal(int newGoal);
    void AddItem(const Engine::SpriteRef& sprite);
    void RemoveLastItem();
    TrunkViewData GetData() const;
    void ApplyData(const TrunkViewData& data);

    void OpenTrunk() { ShowOpen(true); }
    void CloseTrunk() { ShowOpen(false); }
    CommandEnumerator CloseTrunkAndDisappear(Handle<TileView> targetTrunk);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowOpen(bool isOpen);
    void UpdateAmount();
    void ClearItems();

    Handle<Engine::Text> amountText;
    Handle<Engine::SceneObject> amountGo;
    Handle<Engine::SpriteRenderer> layer1Renderer;   // the front, drawn over what lies in the trunk
    Handle<Engine::SpriteRenderer> strapsRenderer;   // of the luggage's colour, if the trunk takes no other
    Engine::SpriteRef openStraps, closedStraps;
    Handle<Engine::SpriteRenderer> itemRendererTemplate;
    std::vector<Handle<Engine::SpriteRenderer>> itemRenderers;
    int goal = 0;
    int collected = 0;
};

}  // namespace Corvex::Zuzivaz
