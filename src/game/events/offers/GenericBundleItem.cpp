#include "game/events/offers/GenericBundleItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Offers {

REGISTER_COMPONENT(GenericBundleItem)

void GenericBundleItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, iconImage, amountTextField); }

void GenericBundleItem::UpdateItem(const Engine::SpriteRef& icon, const std::string& amountText, const Addressable&) {
    iconImage->SetSprite(icon);
    if (amountTextField) amountTextField->SetText(amountText);
}

}  // namespace Corvex::Offers
