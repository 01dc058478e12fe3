#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"

namespace Corvex::Purchasable {

// A card of the shop: a picture, an amount and a price. All of it can be tapped.
class ShopItemView : public Engine::Component {
public:
    void SetView(Engine::SpriteRef icon, const std::string& amount, const std::string& price);
    void InjectAction(const std::function<void()>& action);
    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<Engine::Image> iconImage;
    Engine::Handle<Engine::Text> amountText, priceText;
    Engine::Handle<Engine::Button> clickablePanelButton, buyButton;
};

// A bundle with its title, and what it holds in rows.
class BundlePack : public ShopItemView {
public:
    void SetContent(const Bundle& content, const std::string& title, const std::string& badgeLabel);
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> bundleTitle, badgeText;
    Engine::Handle<Engine::SceneObject> badge;
    Engine::Handle<Engine::Transform> groupItemAnchor;
    Engine::Handle<ShopItemView> itemTemplate;
    std::vector<Engine::Handle<Engine::SceneObject>> generatedBundleItems;
};

// "12 500", "3h" for what is given for a time, "x5".
std::string GetAmountString(GoodType type, int amount);

}  // namespace Corvex::Purchasable
