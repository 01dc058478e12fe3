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
#include "game/store/purchases/VirtualGoodsHandler.h"

namespace Corvex {

using AnalyticsDataDispatching::ItemReceivedReason;

REGISTER_COMPONENT(ProfileSelectionObject)

namespace {

bool IsPicture(const ProfileSelectionData& data) { return data.contentType == ProfileSelectionContentType::Picture; }

// Returns the text on the button of a picture or frame for the player's profile, for example its price.
std::string DescribeState(const ProfileSelectionData& data) {
    if (ProfileSelection::IsUsed(data)) return Translate("pu_profile_selected");
    if (!ProfileSelection::IsUnlocked(data)) return Translate("pu_profile_locked");
    if (ProfileSelection::IsFreeOrBought(data)) return Translate("pu_profile_collected");
    return fmt::format("{} <sprite=\"ShopCoin\" index=0>", data.goldPrice);   // the price and a gold coin
}

}  // namespace

void ProfileSelectionObject::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, picture, frame, description, button, lockedImage, selectedBG, newGO);
}

void ProfileSelectionObject::OnCreate() { button->clicked.Add(this, &ProfileSelectionObject::OnButton); }

// The player chooses the picture and the frame of their profile from lists of buttons. Shows one picture or frame in this button.
// Returns false if the list should leave it out, because it belongs to a city that isn't released yet, or because its image is
// missing. `newUpdateAction` is called when the player has chosen this button, and updates the whole list.
bool ProfileSelectionObject::UpdateWithData(const ProfileSelectionData& newData, std::function<void()> newUpdateAction,
                                            std::function<void(int price)> newOnInsufficientFunds) {
    data = newData;
    updateAction = std::move(newUpdateAction);
    onInsufficientFunds = std::move(newOnInsufficientFunds);
    if (!ProfileSelection::IsUnlockable(data)) return false;
    UpdateButton();
    return picture->GetSprite() && frame->GetSprite();
}

// Updates this button, which offers a picture or a frame for the player's profile. It changes, for example, when the player has
// bought the picture.
void ProfileSelectionObject::UpdateButton() {
    ShowPreview();
    const bool isUnlocked = ProfileSelection::IsUnlocked(data);
    const auto material = isUnlocked ? nullptr : Engine::Material::Find("Disabled");   // draws it in grey
    picture->SetMaterial(material);
    frame->SetMaterial(material);
    selectedBG->SetActive(ProfileSelection::IsUsed(data));
    lockedImage->SetActive(!isUnlocked);
    newGO->SetActive(DataFramework::Get<ProfileObserver>()->IsMarkedAsNew(data));
    description->SetText(DescribeState(data));
}

// Shows how the player's profile would look with this picture or frame. For a picture, that includes the frame that they use now,
// and the other way round.
void ProfileSelectionObject::ShowPreview() {
    const ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    const auto avatars = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
    const int pictureId = IsPicture(data) ? data.contentValue : profile.GetPictureSpriteId();
    const int frameId = IsPicture(data) ? profile.GetBorderSpriteId() : data.contentValue;
    picture->SetSprite(avatars->GetPlayerAvatar(pictureId, /*isOwn=*/true));
    frame->SetSprite(avatars->GetPlayerFrame(frameId));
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
    Zuzivaz::Ask(question, [self = Engine::Handle(this), offer = MakeOffer()](bool isYes) {
        if (self && isYes) self->Buy(offer);
    });
}

// Pictures and frames aren't products of the shop, so this makes a bundle that only contains this one.
GoldOffer ProfileSelectionObject::MakeOffer() const {
    GoldOffer offer = {.price = data.goldPrice};
    offer.bundle.id = fmt::format("{}:{}", Engine::ToName(data.contentType), data.contentValue);
    if (IsPicture(data)) {
        offer.bundle.pictureIds = {data.contentValue};
    } else {
        offer.bundle.profileBorderSpriteIds = {data.contentValue};
    }
    return offer;
}

void ProfileSelectionObject::Buy(const GoldOffer& offer) {
    using enum VirtualGoodsHandler::ConsumeVirtualGoodResponseType;
    const auto response = DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(
        offer, IsPicture(data) ? ItemReceivedReason::AvatarPurchase : ItemReceivedReason::FramePurchase);
    if (response == Successful) UpdateButton();
    if (response == InsufficentQuantity) onInsufficientFunds(offer.price);
}

void ProfileSelectionObject::OnLockedButtonClicked() {
    Zuzivaz::ShowNotice(ProfileSelection::ExplainLock(data));
}

}  // namespace Corvex
