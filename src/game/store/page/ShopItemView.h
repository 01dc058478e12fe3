#pragma once

#include <functional>
#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/words/GoodType.h"

namespace Corvex::Purchasable {

// Returns "12 500" for gold, "3h" for goods that last for some time, and "x5" for all others.
std::string GetAmountString(GoodType type, int amount);

// An item in the shop, with a picture, an amount and a price. The player can tap anywhere on it.
class ShopItemView : public Engine::Component {
public:
    void SetView(Engine::SpriteRef icon, const std::string& amountDetail, const std::string& price);
    void SetGoldPrice(int gold);
    void InjectAction(const std::function<void()>& action);

    const Engine::Handle<Engine::Button>& GetButton() const { return buyButton; }
    bool IsLocked() const { return isLocked; }
    void SetLocked(bool locks);   // only changes the look; a tap on a locked item explains why it is locked

    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<Engine::Image> iconImage;
    Engine::Handle<Engine::Text> amountText, priceText;   // may be null
    Engine::Handle<Engine::Button> clickablePanelButton, buyButton;
    Engine::Handle<Engine::SceneObject> locked;

private:
    bool isLocked = false;
};

// An item that sells lives for gold.
class ShopItemHeartView : public ShopItemView {
public:
    void SetHeader(const std::string& header) { headerText->SetPlainText(header); }
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> headerText;
};

// An item with a title and a message, as wide as the list. For example, it offers a free life for a video.
class ShopItemBarView : public ShopItemView {
public:
    void SetTexts(const std::string& title, const std::string& newMessage);
    void SetMessage(const std::string& text);
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> titleText, message;
};

// Locks an item that sells lives while the player doesn't need any.
class HeartRefillUpdaterV2 : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void OnHeartsChanged();
};

// Explains that a purchase removes the ads.
class NoAdsView : public Engine::Component {
public:
    // `keyWithDays` is the text for configurations where the ads return after a number of days.
    static std::string GetText(const std::string& key, const std::string& keyWithDays);
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> message;
};

// An object that is only visible to players who have never paid, or who see ads again although they
// have paid. It can contain a note that a purchase removes the ads.
class ShowForNonBuyersComponent : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> note;   // may be null
};

// Opens the full list of items. A badge shows how many videos with a reward are in that list.
class ExpandButton : public Engine::Component {
public:
    void Set(const std::function<void()>& onExpandClicked);
    void ShowCount(int itemsCount);
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> notification;
    Engine::Handle<Engine::Text> notificationText;
};

// A text with a link to the terms of use and the privacy policy.
class LegalLanguage : public Engine::Component, public Engine::IPointerClickHandler {
public:
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> linkText;
};

}  // namespace Corvex::Purchasable
