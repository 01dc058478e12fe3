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

// For players in an experiment: sells several boosters at once, or gives the player a few for watching a video.
class PopupBuyBundles : public PopupBase {
public:
    static bool UseBundlePurchasing();   // whether the player takes part in the experiment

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
    std::optional<GoldOffer> offer;   // at least one of `offer` and `adBundle` is set
    std::optional<Bundle> adBundle;
    bool isBought = false;
};

}  // namespace Corvex::Zuzivaz
