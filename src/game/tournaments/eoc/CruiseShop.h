#pragma once

#include <vector>

#include "game/config/records/UserInterface.h"
#include "game/foundation/settings/Setting.h"
#include "game/store/purchases/PurchaseGuard.h"
#include "game/tournaments/eoc/EOCTournament.h"
#include "game/widgets/items/ImageGoodIcon.h"
#include "game/words/GiftType.h"

namespace Engine {
class Button;
}

namespace Corvex::Zuzivaz {

// A box that the player can buy for shells. The server handles the purchase. The player gets the goods when the server
// responds, even if they have closed the shop by then.
class CruiseShopItem : public Engine::Component {
public:
    enum class BoxType { Mystery, Friendship };   // friendship boxes also contain goods for the other members of the club
    enum class BoxSize { Medium, Big, Huge };

    void Setup(const UserInterface::CruiseProduct& cruiseProduct);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    GiftType GetGiftType() const;
    int GetPrice() const;
    void ShowPrice();
    void ShowContents();
    void OnPurchaseButton();
    void Buy();

    Engine::Handle<Engine::Text> nameText, costText;
    Engine::Handle<Engine::Button> infoButton, purchaseButton;
    Engine::Handle<Engine::Image> boxLid, boxBody;
    std::vector<Engine::SpriteRef> lids, bodies;   // mystery boxes by size, then friendship boxes by size
    Bundle bundle;
    BoxType boxType = BoxType::Mystery;
    BoxSize boxSize = BoxSize::Medium;
    int shownPrice = 0;
    PurchaseGuard purchaseGuard;
};

// The shop in which players spend the shells from the weekly end-of-content tournaments.
class PopupEOCCruiseShop : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnShellAmountChanged(Setting<>&) { ShowShells(); }
    void ShowShells();

    Engine::Handle<Engine::Text> shellAmountText;
    Engine::Handle<CruiseShopItem> rowTemplate;
    Engine::Handle<Engine::Transform> mysteryGiftsParent, friendshipGiftsParent;
    Engine::Handle<Engine::SceneObject> friendshipGiftsSection;
    std::vector<Engine::Handle<CruiseShopItem>> cruiseShopItems;
};

// Tells players without shells how to get some.
class PopupEOCCruiseShopInfo : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.85f; }
};

// Shows the goods in a box side by side.
class EOCBoxGoods : public Engine::Component {
public:
    void SetBundle(const Bundle& bundle, int multiplier);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<ImageGoodIcon> goodTemplate;
    std::vector<Engine::Handle<ImageGoodIcon>> goodIcons;
};

struct PopupEOCGiftBoxInfoData : PopupDataBase {
    Bundle bundle;
};

// Shows what a box contains for the player and for their club.
class PopupEOCGiftBoxInfo : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.85f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Transform> panel;
    Engine::Handle<EOCBoxGoods> selfBoxGoods, clubBoxGoods;
    Engine::Handle<Engine::SceneObject> clubSection;
    Engine::Handle<Engine::Text> clubSplitInfoText;
    float heightForOne = 0, heightForClub = 0;
};

// The item in the store that opens PopupEOCCruiseShop.
class ShopItemCruise : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void OnShellAmountChanged(Setting<>&) { ShowShells(); }
    void ShowShells();
};

}  // namespace Corvex::Zuzivaz
