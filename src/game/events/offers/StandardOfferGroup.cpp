#include "game/events/offers/StandardOfferGroup.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/OfferAddressables.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex::Offers {

REGISTER_COMPONENT(StandardOfferGroup)

void StandardOfferGroup::Describe(Engine::Fields& fields) {
    BaseOfferGroup::Describe(fields);
    LIST_FIELDS(fields, stockGO, stockText, panelImage);
}

void StandardOfferGroup::UpdateStockView() {
    BaseOfferGroup::UpdateStockView();
    stockGO->SetActive(sale.setting->GetShowStock());
    stockText->SetText(Translate("genericOffers_StockAmount", GetStocked().stock.GetValue()));
}

void StandardOfferGroup::UpdateAddressableAssets() {
    if (const auto pictures = std::dynamic_pointer_cast<const StandardOfferAddressable>(sale.content)) {
        ShowSkinPicture(panelImage, pictures->GetOfferPanelSpriteAddress());
    }
}

}  // namespace Corvex::Offers
