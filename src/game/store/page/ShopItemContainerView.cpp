#include "game/store/page/ShopItemContainerView.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Purchasable {

REGISTER_COMPONENT(ShopItemContainerView)

void ShopItemContainerView::Describe(Engine::Fields& fields) { AUTHORED(fields, cards); }

Engine::Transform& ShopItemContainerView::GetCards() {
    if (!cards->IsActiveSelf()) {
        cards->GetTransform().SetAsLastSibling();
        cards->SetActive(true);
    }
    return cards->GetTransform();
}

}  // namespace Corvex::Purchasable
