#pragma once

#include <functional>
#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/words/GoodType.h"

namespace Corvex::Purchasable {

// "12 500", "3h" for what is given for a time, "x5".
std::string GetAmountString(GoodType type, int amount);

// A card of the shop: a picture, an amount and a price. All of it can be tapped.
class ShopItemView : public Engine::Component {
public:
    void SetView(Engine::SpriteRef icon, const std::string& amountDetail, const std::string& price);
    void SetGoldPrice(int gold);
    void InjectAction(const std::function<void()>& action);

    const Engine::Handle<Engine::Button>& GetButton() const { return buyButton; }
    bool IsLocked() const { return isLocked; }
    void SetLocked(bool locks);   // only shows it: who taps learns why

    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<Engine::Image> iconImage;
    Engine::Handle<Engine::Text> amountText, priceText;   // these, too, may be missing
    Engine::Handle<Engine::Button> clickablePanelButton, buyButton;
    Engine::Handle<Engine::SceneObject> locked;

private:
    bool isLocked = false;
};

// Lives for gold.
class ShopItemHeartView : public ShopItemView {
public:
    void SetHeader(const std::string& header) { headerText->SetPlainText(header); }
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> headerText;
};

// As wide as the list, with words: one more life for good, a free one for a video.
class ShopItemBarView : public ShopItemView {
public:
    void SetTexts(const std::string& title, const std::string& newMessage);
    void SetMessage(const std::string& text);
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> titleText, message;
};

// Locks what brings lives while the player needs none.
class HeartRefillUpdaterV2 : public Engine::Component {
protected:
    void OnCreate() override;

private:
    void OnHeartsChanged();
};

// What buying does to the ads, for who has never paid.
class NoAdsView : public Engine::Component {
public:
    static std::string GetText(const std::string& key, const std::string& keyWithDays);   // where they come back later
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> message;
};

// Stands only where somebody has never paid, or sees ads again since. Its note says what his next purchase does to them.
class ShowForNonBuyersComponent : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> note;   // may be missing
};

// Opens the whole list. Its badge counts the videos that wait there.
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

// Terms and privacy, behind a link.
class LegalLanguage : public Engine::Component, public Engine::IPointerClickHandler {
public:
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> linkText;
};

}  // namespace Corvex::Purchasable
