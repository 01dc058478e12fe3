#include "game/spare/BaseShopItemComponent.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(BaseShopItemComponent)

void BaseShopItemComponent::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, height, width);
}

}  // namespace Corvex::Zuzivaz
