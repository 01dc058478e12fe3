#include "game/accounts/inbox/InterfaceMessageItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/logins/FBHandler.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceMessageItem)

namespace {

struct GiftPicture {
    GiftType gift;
    const char* name;   // part of file names such as "gifts/support_lid" and "gifts/support_body"
};
constexpr GiftPicture pictures[] = {
    {GiftType::Facebook, "facebook"},       {GiftType::Support, "support"},         {GiftType::Tournament1, "tournament_1"},
    {GiftType::Tournament2, "tournament_2"}, {GiftType::Tournament3, "tournament_3"}, {GiftType::Tournament4, "tournament_4"},
    {GiftType::Tournament5, "tournament_5"},
};

// Returns the name of the gift box that the inbox shows for a gift.
std::string GetBoxName(GiftType gift) {
    const auto found = std::ranges::find(pictures, gift, &GiftPicture::gift);
    if (found != std::end(pictures)) return found->name;
    Logger::Log(Logger::LogCode::GiftProductNull, "Not supported gift", Engine::ToName(gift));
    return "tournament_5";   // the box of the lowest prizes
}

}  // namespace

void InterfaceMessageItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, messageTextField, buttonTextField, button, snowGlobe, giftTop, giftBottom, heart);
    fields("fbTag", senderPicture);
}

// Fills a new row of the inbox. Call this only once for each row, because each call adds another action to the button.
void InterfaceMessageItem::InitMessageAndButton(const std::string& messageText, const std::string& buttonText,
                                                std::function<void()> onClick) {
    messageTextField->SetText(messageText);
    buttonTextField->SetText(buttonText);
    button->clicked.Add(*this, std::move(onClick));
}

// Shows a snow globe next to a prize from the tournament of first wins. The best rank is 0, and its globe is golden. Without a
// rank, or if the rank is too low for a globe, nothing is shown.
void InterfaceMessageItem::ShowSnowGlobe(std::optional<int> rank) {
    // After a level, the same globes show how often the player has retried it, also from 0. So the rank is used like this number.
    const bool hasGlobe = rank && snowGlobe->HasLookFor(/*retryCount=*/*rank);
    snowGlobe->GetObject().SetActive(hasGlobe);
    if (hasGlobe) snowGlobe->UpdateGlobe(/*retryCount=*/*rank);
}

// Shows a gift or a message in this row of the inbox.
void InterfaceMessageItem::UpdateInformationForGift(const Gift& shown) {
    InitMessageAndButton(shown.messageText, shown.buttonText, shown.onClick);
    // Requests from friends show the friend's photo. All other rows show an icon in its place, or a snow globe if the player has
    // won the gift in the tournament of first wins.
    const bool isPrizeForFirstWins = shown.snowGlobeRank.has_value();
    senderPicture->GetObject().SetActive(!isPrizeForFirstWins);
    senderPicture->SetPictureWithoutFrame(Engine::Sprite::Find("avatars/unclaimed"));
    ShowSnowGlobe(shown.snowGlobeRank);
    ShowGiftPicture(shown.gift);
}

// Shows what the player gets: a heart for a life, or a gift box for everything else. Messages have no such picture.
void InterfaceMessageItem::ShowGiftPicture(GiftType gift) {
    const bool isHeart = gift == GiftType::Heart;
    const bool hasGiftBox = gift != GiftType::None && !isHeart;
    heart->GetObject().SetActive(isHeart);
    giftTop->GetObject().SetActive(hasGiftBox);
    giftBottom->GetObject().SetActive(hasGiftBox);
    if (!hasGiftBox) return;
    const std::string box = "gifts/" + GetBoxName(gift);
    giftTop->SetSprite(Engine::Sprite::Find(box + "_lid"));
    giftBottom->SetSprite(Engine::Sprite::Find(box + "_body"));
}

// Shows in this row of the inbox that a friend on Facebook has sent a life, or asks for one. The friend's picture follows when it
// is loaded.
void InterfaceMessageItem::UpdateInformationForFacebook(const std::string& messageText, const std::string& buttonText,
                                                        std::function<void()> onClick, const std::string& userId) {
    InitMessageAndButton(messageText, buttonText, std::move(onClick));
    heart->GetObject().SetActive(true);
    const auto facebook = DataFramework::Get<FBHandler>();
    const bool isFriend = userId != facebook->GetMe().facebookId;
    if (!isFriend) return;   // unexpected, because players can't ask themselves. The row keeps the placeholder for the picture.
    facebook->GetPicture(userId, [self = Engine::Handle(this)](const Engine::SpriteRef& picture) {
        if (self) self->senderPicture->ShowPicture(picture);
    });
}

}  // namespace Corvex
