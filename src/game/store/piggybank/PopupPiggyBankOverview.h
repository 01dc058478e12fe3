#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex {
class PiggyBankStatusIcon;
class RewardedAdButton;
class StorePurchase;
}

namespace Corvex::Zuzivaz {

// Shows how much gold is in the piggy bank, and how much money it costs to open it. There are two versions
// of this popup: one for a full piggy bank, and one for a piggy bank that isn't full.
class PopupPiggyBankOverviewBase : public PopupBase {
public:
    static PopupBase& GetPopupForStatus();   // returns the version that fits the piggy bank's status

    float GetBgAlpha() const override { return 0.75f; }
    ErrorType CheckOpenConditions(const PopupData& data) override;
    void ReturnToPool() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override { UpdateIfChanged(); }
    void FillViewAnalytics(AnalyticsDataDispatching::AnalyticsNavigationData& data) override;

    virtual void UpdateTexts() = 0;
    virtual void OnPurchasePressed();
    static std::string GetBreakLocalizedPrice();

    Engine::Handle<Engine::Text> priceButtonLabel;
    Engine::Handle<Engine::Button> purchaseButton;
    Engine::Handle<Engine::SceneObject> breakRewardBubbleSale;
    Engine::Handle<Engine::Text> breakRewardTextSaleOld, breakRewardTextSaleNew;

private:
    // Updates the texts if the amount of gold has changed, for example because a sale has ended. Returns true if so.
    bool UpdateIfChanged();

    Engine::Handle<StorePurchase> purchase;
    int shownGold = 0;   // the amount that the popup offers for opening the piggy bank
};

class PopupPiggyBankOverviewInProgress : public PopupPiggyBankOverviewBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdateTexts() override;
    void OnPurchasePressed() override;

private:
    Engine::Handle<PiggyBankStatusIcon> piggyBankIcon;
    Engine::Handle<Engine::Image> purchaseButtonBackground;
    Engine::SpriteRef purchaseButtonGreenBgSprite, purchaseButtonGrayBgSprite;
    std::string fontStyleGreen, fontStyleGrey;
    Engine::Handle<Engine::Text> headerText, explanationText;
};

class PopupPiggyBankOverviewFull : public PopupPiggyBankOverviewBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void UpdateTexts() override;

private:
    void ShowShakeSection(bool canShake);
    void OnShakePressed();
    void ShowShaking();

    Engine::Handle<RewardedAdButton> adManager;
    Engine::Handle<Engine::SceneObject> shakeSection, breakRewardBubble;
    Engine::Handle<Engine::Button> shakeButton;
    Engine::Handle<Engine::Text> explanationText, shakeButtonText, shakeRewardText, breakRewardText;
    Engine::Handle<Engine::Transform> pig;
    float smallFontSize = 40, bigFontSize = 52;
};

}  // namespace Corvex::Zuzivaz
