#pragma once

#include "engine/text/Text.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

// The content of a trunk, kept while the board is shuffled.
struct TrunkViewData {
    int goal = 0;
    std::vector<Engine::SpriteRef> sprites;   // in the order in which they were packed
    int collected = 0;
};

// View of a trunk. It opens when nothing lies on it. Then it shows its luggage, and how many items have been packed.
class TrunkTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) override;

    bool IsBlocked() const override { return true; }
    void SetBlocked(bool, bool) override {}

    void SetGoal(int newGoal);
    void AddItem(const Engine::SpriteRef& sprite);
    void RemoveLastItem();
    TrunkViewData GetData() const;
    void ApplyData(const TrunkViewData& data);

    void OpenTrunk() { ShowOpen(true); }
    void CloseTrunk() { ShowOpen(false); }
    CommandEnumerator CloseTrunkAndDisappear();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowOpen(bool isOpen);
    void UpdateAmount();
    void ClearItems();

    Handle<Engine::Text> amountText;
    Handle<Engine::SceneObject> amountGo;
    Handle<Engine::SpriteRenderer> frontRenderer;   // front side of the trunk, drawn over the luggage
    Handle<Engine::SpriteRenderer> strapsRenderer;   // shows the colour of the luggage, if the trunk accepts only one colour
    Engine::SpriteRef openStraps, closedStraps;
    Handle<Engine::SpriteRenderer> itemRendererTemplate;
    std::vector<Handle<Engine::SpriteRenderer>> itemRenderers;
    int goal = 0;
    int collected = 0;
};

}  // namespace Corvex::Zuzivaz
