#pragma once

#include <optional>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex {
class RewardedAdButton;
}

namespace Corvex::Zuzivaz {

struct BuyBundlesData : PopupDataBase {
    GoodType selectedBundleType = GoodType::BoostBombs;
};

// An experiment: a booster that the player lacks comes in a pack for gold, or a few for a video.
class PopupBuyBundles : public PopupBase {
public:
    static bool UseBundlePurchasing();   // whether this player takes part

    ErrorType CheckOpenConditions(const PopupData& data) override;
    float GetBgAlpha() const override { return 0.7f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnBuyButtonPressed();
    void OnAdButtonPressed();

    Engine::Handle<Engine::Image> bundleImage;
    Engine::Handle<Engine::Text> bundleHeader, bundleDescription, bundleAmount, buyPriceText, adAmountText;
    Engine::Handle<Engine::Button> buyButton, adButton;
    Engine::Handle<RewardedAdButton> rewardedAdButton;

    GoodType selectedBundleType = GoodType::BoostBombs;
    std::optional<GoldOffer> offer;     // either may be missing
    std::optional<Bundle> adBundle;
    bool isBought = false;
};

}  // namespace Corvex::Zuzivaz
