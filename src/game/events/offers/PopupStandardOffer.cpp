#include "game/events/offers/PopupStandardOffer.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/content/OfferAddressables.h"
#include "game/events/offers/SkinnableText.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;

REGISTER_COMPONENT(PopupStandardOffer)

void PopupStandardOffer::Describe(Engine::Fields& fields) {
    PopupBaseOffer::Describe(fields);
    LIST_FIELDS(fields, offerImage, severalComposition);
}

const Engine::Handle<Offers::BundleCustomSkinComposition>& PopupStandardOffer::GetDefaultComposition() const {
    return data->offerSetting->GetBundles().GetCount() > 1 ? severalComposition : PopupBaseOffer::GetDefaultComposition();
}

// Scales the popup down if it is too tall for the screen. The popup's object always has the size of the screen.
void PopupStandardOffer::UpdatePopup(const PopupData& newData) {
    constexpr float countdownHeight = 170;   // the text above the panel that says how long the offer still runs
    PopupBaseOffer::UpdatePopup(newData);
    auto& panel = *offerGroupAnchor->GetParent()->GetComponent<Engine::LayoutGroup>();
    panel.Rebuild();
    const float neededHeight = panel.GetTransform().GetSize().y + countdownHeight, screenHeight = GetTransform().GetSize().y;
    GetTransform().SetLocalScale(Engine::Vector3(std::min(screenHeight / neededHeight, 1.0f)));
}

void PopupStandardOffer::LoadAddressableAssets() {
    ShowSkinPicture(offerImage, GetContent<StandardOfferAddressable>()->GetOfferPopupSpriteAddress());
}

// Called when the player has got a bundle in the popup of an offer. Shows them the goods, and closes the popup. If the bundle was
// free, the popup stays open, so that the player can look at the offer's other bundles.
CommandEnumerator PopupStandardOffer::ShowPurchase(Bundle bundle) {
    const Showing showing(*this);   // enables the buttons at the end
    const bool wasFree = bundle.GetPurchaseType() == Bundle::PurchaseType::Free;
    const bool staysOpen = wasFree && !data->offerSetting->IsSoldOut();
    co_yield ShowGift({.goods = bundle, .giftType = GiftType::IAP}, staysOpen ? nullptr : this);
    if (staysOpen) {
        RebuildView();   // shows which bundles are left
    } else {
        ClosePopup();
    }
}

}  // namespace Corvex::Zuzivaz
