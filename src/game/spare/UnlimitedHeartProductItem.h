#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// Days of unlimited lives for gold, and how much more of them one gets for it than in the smallest offer.
class UnlimitedHeartProductItem : public Engine::Component {
public:
    void Init(const std::string& bundleId, std::function<void(UnlimitedHeartProductItem&)> buttonHandler,
              const std::string& baseBundleId);
    const std::string& GetProductId() const { return productId; }
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> discountText, amountText, priceText;
    Engine::Handle<Engine::Button> buyButton;
    std::string productId;   // of the bundle
};

}  // namespace Corvex::Zuzivaz
