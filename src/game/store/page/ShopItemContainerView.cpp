#include "game/store/page/ShopItemContainerView.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Purchasable {

REGISTER_COMPONENT(ShopItemContainerView)

void ShopItemContainerView::Describe(Engine::Fields& fields) { AUTHORED(fields, cards); }

// Small items share a grid, which is hidden as long as it is empty. Returns the grid, so that the caller can add an item. When the
// first of them is added, the grid takes its place below the items that are already in the list.
Engine::Transform& ShopItemContainerView::ShowGrid() {
    if (!cards->IsActiveSelf()) {
        cards->GetTransform().SetAsLastSibling();
        cards->SetActive(true);
    }
    return cards->GetTransform();
}

}  // namespace Corvex::Purchasable
