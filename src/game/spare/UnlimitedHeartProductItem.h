#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// Sells some days of unlimited hearts for gold. It shows the discount compared to the base offer.
class UnlimitedHeartProductItem : public Engine::Component {
public:
    void Init(const std::string& newBundleId, std::function<void(UnlimitedHeartProductItem&)> buttonHandler,
              const std::string& baseBundleId);
    const std::string& GetBundleId() const { return bundleId; }
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> discountText, amountText, priceText;
    Engine::Handle<Engine::Button> buyButton;
    std::string bundleId;
};

}  // namespace Corvex::Zuzivaz
