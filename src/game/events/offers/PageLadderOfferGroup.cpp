#include "game/events/offers/PageLadderOfferGroup.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/OfferAddressables.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex::Offers {

using CommandLibrary::Commands;

REGISTER_COMPONENT(PageLadderOfferGroup)

namespace {

constexpr double lockSeconds = 1.4167;   // length of the animation that opens the lock

}  // namespace

void PageLadderOfferGroup::Describe(Engine::Fields& fields) {
    BaseOfferGroup::Describe(fields);
    LIST_FIELDS(fields, lockGO, panelImage, arrowImage, lockTop, lockBottom, lockAnimator);
}

void PageLadderOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    isUnlocked = newSale.setting->GetBundles()[newBundle.id].isUnlocked.GetValue();
    BaseOfferGroup::SetContent(newSale, newBundle, newLayouts);
}

void PageLadderOfferGroup::UpdateBuyButton() {
    BaseOfferGroup::UpdateBuyButton();
    ShowButton();
}

// Makes the button grey while the step is locked. Otherwise it keeps the colour from BaseOfferGroup::UpdateBuyButton(). Skins can
// have their own pictures for both states.
void PageLadderOfferGroup::ShowButton() {
    const auto image = buyButton->GetComponent<Engine::Image>();
    if (!isUnlocked) image->SetSprite(Engine::Sprite::Find("ui/button_grey"));
    if (const auto skin = std::dynamic_pointer_cast<const PageLadderOfferAddressable>(sale.content)) {
        ShowSkinPicture(image, isUnlocked ? skin->GetLadderOfferActiveButton() : skin->GetLadderOfferInactiveButton());
    }
}

void PageLadderOfferGroup::UpdateStockView() {
    buyButton->SetInteractable(isUnlocked);
    lockGO->SetActive(!isUnlocked);
}

// A ladder offer sells bundles in steps, one after another. Shows the pictures around this step. They are downloaded, because each
// offer can have its own look, its "skin".
void PageLadderOfferGroup::UpdateAddressableAssets() {
    const StockedBundleSetting& savedStep = GetStocked();
    const bool isLastStep = savedStep.index.GetValue() + 1 >= sale.setting->GetBundles().GetCount();
    arrowImage->GetObject().SetActive(!isLastStep);   // the arrow points at the next step
    const auto skin = std::dynamic_pointer_cast<const PageLadderOfferAddressable>(sale.content);
    if (!skin) return;   // keep the pictures of the template
    const int panelNumber = savedStep.frameType.GetValue() + 1;   // a skin has a panel for each frame type, counted from 1
    ShowSkinPicture(panelImage, skin->GetPanel(panelNumber));
    ShowSkinPicture(arrowImage, skin->GetLadderOfferArrowTip());
    ShowSkinPicture(lockTop, skin->GetLadderOfferLockTop());
    ShowSkinPicture(lockBottom, skin->GetLadderOfferLockBottom());
}

// Opens the lock with an animation. The player can buy the step at once.
void PageLadderOfferGroup::Unlock() {
    isUnlocked = true;
    UpdateBuyButton();
    buyButton->SetInteractable(true);
    lockAnimator->SetTrigger("Unlock");
    Commands::RunOn(Commands::Delayed(lockSeconds, Commands::SetActive(lockGO, false)), *this);
}

}  // namespace Corvex::Offers
