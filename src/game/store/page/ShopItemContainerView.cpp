#include "game/store/page/ShopItemContainerView.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Purchasable {

REGISTER_COMPONENT(ShopItemContainerView)

void ShopItemContainerView::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, cards); }

// The shop is a list of wide items. Small items, for example packs of gold, are in a grid, which is a part of this list. Call this
// before you add a small item. It returns the grid, and makes it visible.
Engine::Transform& ShopItemContainerView::ShowGrid() {
    Engine::Transform& grid = cards->GetTransform();
    const bool isFirstSmallItem = !cards->IsActiveSelf();   // the grid is hidden as long as it is empty
    if (isFirstSmallItem) {
        grid.SetAsLastSibling();   // places the grid below the items that the list already has
        cards->SetActive(true);
    }
    return grid;
}

}  // namespace Corvex::Purchasable
