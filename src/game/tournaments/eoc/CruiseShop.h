#pragma once

#include <vector>

#include "game/config/records/UserInterface.h"
#include "game/foundation/settings/Setting.h"
#include "game/tournaments/eoc/EOCTournament.h"
#include "game/widgets/items/ImageGoodIcon.h"
#include "game/words/GiftType.h"

namespace Engine {
class Button;
}

namespace Corvex::Zuzivaz {

// A box that is sold for shells. The backend sells it; what it answers is the player's at once, also if nobody looks any more.
class CruiseShopItem : public Engine::Component {
public:
    enum class BoxType { Mystery, Friendship };   // those give something to the whole club, too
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
    std::vector<Engine::SpriteRef> lids, bodies;   // by size; mysteries first
    Bundle bundle;
    BoxType boxType = BoxType::Mystery;
    BoxSize boxSize = BoxSize::Medium;
    int shownPrice = 0;
};

// The shop for the shells that the weeks behind the last city bring.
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

// Tells who has no shells yet how to get some.
class PopupEOCCruiseShopInfo : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.85f; }
};

// The goods of a box, side by side.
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

// What is in a box, for the player and for his club.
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

// Leads to it from the store.
class ShopItemCruise : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void OnShellAmountChanged(Setting<>&) { ShowShells(); }
    void ShowShells();
};

}  // namespace Corvex::Zuzivaz
