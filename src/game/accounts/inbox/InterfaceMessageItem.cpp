#include "game/accounts/inbox/InterfaceMessageItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/logins/FBHandler.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceMessageItem)

namespace {

// Parts of file names such as "gifts/support_lid" and "gifts/support_body".
constexpr std::pair<GiftType, const char*> pictures[] = {
    {GiftType::Facebook, "facebook"},       {GiftType::Support, "support"},         {GiftType::Tournament1, "tournament_1"},
    {GiftType::Tournament2, "tournament_2"}, {GiftType::Tournament3, "tournament_3"}, {GiftType::Tournament4, "tournament_4"},
    {GiftType::Tournament5, "tournament_5"},
};

std::string GetPicture(GiftType gift) {
    const auto found = std::ranges::find(pictures, gift, [](auto& each) { return each.first; });
    if (found != std::end(pictures)) return found->second;
    Logger::Log(Logger::LogCode::GiftProductNull, "Not supported gift", Engine::ToName(gift));
    return "tournament_5";
}

}  // namespace

void InterfaceMessageItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, fbTag, messageTextField, buttonTextField, button, snowGlobe, giftTop, giftBottom, heart);
}

void InterfaceMessageItem::SetTexts(const std::string& messageText, const std::string& buttonText,
                                    std::function<void()> onClick) {
    messageTextField->SetText(messageText);
    buttonTextField->SetText(buttonText);
    button->clicked.Add(*this, std::move(onClick));
}

void InterfaceMessageItem::UpdateInformationForGift(const Gift& shown) {
    SetTexts(shown.messageText, shown.buttonText, shown.onClick);
    const bool hasGlobe = shown.snowGlobeLevel && snowGlobe->IsRetryCountSupported(*shown.snowGlobeLevel);
    fbTag->GetObject().SetActive(!shown.snowGlobeLevel);
    fbTag->SetPictureWithoutFrame(Engine::Sprite::Find("avatars/unclaimed"));
    snowGlobe->GetObject().SetActive(hasGlobe);
    if (hasGlobe) snowGlobe->UpdateGlobe(*shown.snowGlobeLevel);

    const bool isHeart = shown.gift == GiftType::Heart;
    heart->GetObject().SetActive(isHeart);
    const bool hasGift = shown.gift != GiftType::None && !isHeart;
    giftTop->GetObject().SetActive(hasGift);
    giftBottom->GetObject().SetActive(hasGift);
    if (!hasGift) return;
    const std::string picture = "gifts/" + GetPicture(shown.gift);
    giftTop->SetSprite(Engine::Sprite::Find(picture + "_lid"));
    giftBottom->SetSprite(Engine::Sprite::Find(picture + "_body"));
}

void InterfaceMessageItem::UpdateInformationForFacebook(const std::string& messageText, const std::string& buttonText,
                                                        std::function<void()> onClick, const std::string& userId) {
    SetTexts(messageText, buttonText, std::move(onClick));
    heart->GetObject().SetActive(true);
    const auto facebook = DataFramework::Get<FBHandler>();
    if (userId == facebook->GetMe().facebookId) return;
    facebook->GetPicture(userId, [self = Engine::Handle(this)](const Engine::SpriteRef& picture) {
        if (self) self->fbTag->SwapPicture(picture);
    });
}

}  // namespace Corvex
