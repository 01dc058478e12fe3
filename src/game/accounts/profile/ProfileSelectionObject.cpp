#include "game/accounts/profile/ProfileSelectionObject.h"

#include "engine/core/Enum.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/accounts/profile/ProfileObserver.h"
#include "game/accounts/profile/ProfileSelection.h"
#include "game/content/AvatarsProvider.h"
#include "game/content/FallbackAddressable.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/GoldOffer.h"
#include "game/store/purchases/VirtualGoodsHandler.h"

namespace Corvex {

using AnalyticsDataDispatching::ItemReceivedReason;

REGISTER_COMPONENT(ProfileSelectionObject)

namespace {

bool IsPicture(const ProfileSelectionData& data) { return data.contentType == ProfileSelectionContentType::Picture; }

}  // namespace

void ProfileSelectionObject::Describe(Engine::Fields& fields) {
    AUTHORED(fields, picture, frame, description, button, lockedImage, selectedBG, newGO);
}

void ProfileSelectionObject::OnCreate() { button->clicked.Add(this, &ProfileSelectionObject::OnButton); }

// Shows a picture or frame in this button of the list. `newUpdateAction` updates all buttons after the player has chosen another
// one. Returns false if there is nothing to show, because the player can't unlock it yet, or because its image is missing.
bool ProfileSelectionObject::UpdateWithData(const ProfileSelectionData& newData, std::function<void()> newUpdateAction,
                                            std::function<void(int price)> newOnInsufficientFunds) {
    data = newData;
    updateAction = std::move(newUpdateAction);
    onInsufficientFunds = std::move(newOnInsufficientFunds);
    if (!ProfileSelection::IsUnlockable(data)) return false;
    UpdateButton();
    return picture->GetSprite() && frame->GetSprite();
}

// Shows how the player's profile would look with this picture or frame, and whether it is in use, locked, owned or for sale.
void ProfileSelectionObject::UpdateButton() {
    const ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    const auto avatars = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
    const int pictureId = IsPicture(data) ? data.contentValue : profile.GetPictureSpriteId();
    const int frameId = IsPicture(data) ? profile.GetBorderSpriteId() : data.contentValue;
    picture->SetSprite(avatars->GetPlayerAvatar(pictureId, /*isOwn=*/true));
    frame->SetSprite(avatars->GetPlayerFrame(frameId));

    const bool isUnlocked = ProfileSelection::IsUnlocked(data), isUsed = ProfileSelection::IsUsed(data);
    const auto material = isUnlocked ? nullptr : Engine::Material::Find("Disabled");
    picture->SetMaterial(material);
    frame->SetMaterial(material);
    selectedBG->SetActive(isUsed);
    lockedImage->SetActive(!isUnlocked);
    newGO->SetActive(DataFramework::Get<ProfileObserver>()->IsMarkedAsNew(data));
    const std::string price = fmt::format("{} <sprite=\"ShopCoin\" index=0>", data.goldPrice);
    description->SetText(isUsed                                   ? Translate("pu_profile_selected")
                         : !isUnlocked                            ? Translate("pu_profile_locked")
                         : ProfileSelection::IsFreeOrBought(data) ? Translate("pu_profile_collected")
                                                                  : price);
}

void ProfileSelectionObject::OnButton() {
    if (!ProfileSelection::IsUnlocked(data)) {
        OnLockedButtonClicked();
    } else if (ProfileSelection::IsFreeOrBought(data)) {
        OnUseButtonClicked();
    } else {
        OnBuyButtonClicked();
    }
}

void ProfileSelectionObject::OnUseButtonClicked() {
    ProfileSelection::Use(data);
    updateAction();
    GetPlayer().SyncWithServer();
}

// Asks whether the player wants to buy this picture or frame. If they don't have enough gold, the shop opens instead.
void ProfileSelectionObject::OnBuyButtonClicked() {
    if (data.goldPrice > GetPlayer().GetConsumables().GetGold()) return onInsufficientFunds(data.goldPrice);
    Zuzivaz::YesNoData question;
    question.locaIdHeader = "pu_profileConfirmation_header";
    question.localizedOverrideText = Translate("pu_profileConfirmation_body") + '\n' +
                                     Extension::StringExtensions::AsGoldCoinString(data.goldPrice, /*inFront=*/true);
    question.showCurrency = true;
    question.animateCurrencyBar = false;
    Zuzivaz::Ask(question, [self = Engine::Handle(this)](bool isYes) {
        if (self && isYes) self->Buy();
    });
}

// Buys this picture or frame for gold. They aren't products of the shop, so this makes a bundle that only contains this one.
void ProfileSelectionObject::Buy() {
    GoldOffer offer = {.price = data.goldPrice};
    offer.bundle.id = fmt::format("{}:{}", Engine::ToName(data.contentType), data.contentValue);
    if (IsPicture(data)) {
        offer.bundle.pictureIds = {data.contentValue};
    } else {
        offer.bundle.profileBorderSpriteIds = {data.contentValue};
    }
    const auto response = DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(
        offer, IsPicture(data) ? ItemReceivedReason::AvatarPurchase : ItemReceivedReason::FramePurchase);
    const bool isBought = response == VirtualGoodsHandler::ConsumeVirtualGoodResponseType::Successful;
    if (isBought) {
        UpdateButton();
    } else {
        onInsufficientFunds(data.goldPrice);   // the only reason why BuyBundle() can fail
    }
}

void ProfileSelectionObject::OnLockedButtonClicked() {
    Zuzivaz::ShowNotice(ProfileSelection::ExplainLock(data));
}

}  // namespace Corvex
