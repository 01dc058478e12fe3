#include "game/spare/PowerUpShopBuyButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(PowerUpShopBuyButton)

void PowerUpShopBuyButton::Describe(Engine::Fields& fields) {
    fields("costs", costsText);
    fields("amount", amountText);
}

void PowerUpShopBuyButton::OnCreate() {
    Assert::IsNotNull(costsText, "costs != null");
    Assert::IsNotNull(amountText, "amount != null");
}

// Shows the price of a product in gold, and how many pieces of it this button sells.
void PowerUpShopBuyButton::Init(const Product& newProduct, int newAmount) {
    product = newProduct;
    amount = newAmount;
    costsText->SetText(fmt::to_string(product.price.gold));
    amountText->SetText(fmt::format("{}x", amount));
}

}  // namespace Corvex::Zuzivaz
