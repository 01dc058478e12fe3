#pragma once

#include "engine/text/Text.h"
#include "game/config/records/Product.h"

namespace Corvex::Zuzivaz {

// A button that sells `amount` pieces of a product for gold.
class PowerUpShopBuyButton : public Engine::Component {
public:
    void Init(const Product& newProduct, int newAmount);

    const Product& GetProduct() const { return product; }
    int GetAmount() const { return amount; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> costsText, amountText;
    Product product;
    int amount = 0;
};

}  // namespace Corvex::Zuzivaz
