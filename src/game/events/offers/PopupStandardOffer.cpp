#include "game/events/offers/PopupStandardOffer.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/OfferAddressables.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(PopupStandardOffer)

void PopupStandardOffer::Describe(Engine::Fields& fields) {
    PopupBaseOffer::Describe(fields);
    AUTHORED(fields, offerImage);
}

void PopupStandardOffer::LoadAddressableAssets() {
    ShowSkinPicture(offerImage, GetContent<StandardOfferAddressable>()->GetOfferPopupSpriteAddress());
}

void PopupStandardOffer::HandlePurchaseSuccess(const IStore::Product* product, const PurchaseResult& result) {
    PopupBaseOffer::HandlePurchaseSuccess(product, result);
    Commands::RunOn(ShowPurchase(result.bundle), *this);
}

// What was free invites to look at the rest.
CommandEnumerator PopupStandardOffer::ShowPurchase(Bundle bundle) {
    if (FindGroup(bundle.id)) {
        GiftEffectData gift;
        gift.gift = {.goods = bundle, .giftType = GiftType::IAP};
        co_yield Popup::PopupManager::GetInstance().ShowPUAndWaitForClose<GiftEffect>(gift);
    }
    AfterAnimation();
    if (bundle.GetPurchaseType() == Bundle::PurchaseType::Free && !data->offerSetting->IsSoldOut()) {
        RebuildView();
    } else {
        ClosePU();
    }
}

}  // namespace Corvex::Zuzivaz
