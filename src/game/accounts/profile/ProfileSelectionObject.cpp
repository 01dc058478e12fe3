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

bool ProfileSelectionObject::UpdateWithData(const ProfileSelectionData& newData, std::function<void()> newUpdateAction,
                                            std::function<void(int price)> newOnInsufficientFunds) {
    data = newData;
    updateAction = std::move(newUpdateAction);
    onInsufficientFunds = std::move(newOnInsufficientFunds);
    if (!ProfileSelection::IsUnlockable(data)) return false;
    UpdateButton();
    return picture->GetSprite() && frame->GetSprite();
}

void ProfileSelectionObject::UpdateButton() {
    const ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    const auto avatars = DataFramework::Get<AddressableManager>()->GetFallbackAsset<AvatarsProviderAddressable>();
    picture->SetSprite(avatars->GetPlayerAvatar(IsPicture(data) ? data.contentValue : profile.GetPictureSpriteId(), true));
    frame->SetSprite(avatars->GetPlayerFrame(IsPicture(data) ? profile.GetBorderSpriteId() : data.contentValue));

    const bool isUnlocked = ProfileSelection::IsUnlocked(data), isUsed = ProfileSelection::IsUsed(data);
    const auto material = isUnlocked ? nullptr : Engine::Material::Find("Disabled");
    picture->SetMaterial(material);
    frame->SetMaterial(material);
    selectedBG->SetActive(isUsed);
    lockedImage->SetActive(!isUnlocked);
    newGO->SetActive(DataFramework::Get<ProfileObserver>()->IsMarkedAsNew(data));
    description->SetText(isUsed                              ? Translate("pu_profile_selected")
                         : !isUnlocked                       ? Translate("pu_profile_locked")
                         : ProfileSelection::IsBought(data) ? Translate("pu_profile_collected")
                                                             : fmt::format("{} <sprite=\"ShopCoin\" index=0>", data.goldPrice));
}

void ProfileSelectionObject::OnButton() {
    if (!ProfileSelection::IsUnlocked(data)) {
        OnLockedButtonClicked();
    } else if (ProfileSelection::IsBought(data)) {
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

void ProfileSelectionObject::OnBuyButtonClicked() {
    if (data.goldPrice > GetPlayer().GetConsumables().GetGold()) return onInsufficientFunds(data.goldPrice);
    Zuzivaz::YesNoData question;
    question.locaIdHeader = "pu_profileConfirmation_header";
    question.localizedOverrideText =
        Translate("pu_profileConfirmation_body") + '\n' + Extension::StringExtensions::AsGoldCoinString(data.goldPrice, true);
    question.showCurrency = true;
    question.animateCurrencyBar = false;
    Zuzivaz::Ask(question, [self = Engine::Handle(this)](bool isYes) {
        if (self && isYes) self->Buy();
    });
}

void ProfileSelectionObject::Buy() {
    GoldOffer offer = {.price = data.goldPrice};
    offer.bundle.id = fmt::format("{}:{}", Engine::ToName(data.contentType), data.contentValue);
    (IsPicture(data) ? offer.bundle.pictureIds : offer.bundle.profileBorderSpriteIds) = {data.contentValue};
    const auto response = DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(
        offer, IsPicture(data) ? ItemReceivedReason::AvatarPurchase : ItemReceivedReason::FramePurchase);
    if (response == VirtualGoodsHandler::ConsumeVirtualGoodResponseType::Successful) {
        UpdateButton();
    } else {
        onInsufficientFunds(data.goldPrice);
    }
}

void ProfileSelectionObject::OnLockedButtonClicked() {
    Zuzivaz::ShowNotice(ProfileSelection::ExplainLock(data));
}

}  // namespace Corvex
