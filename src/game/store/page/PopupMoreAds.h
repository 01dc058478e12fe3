#pragma once

#include "engine/text/Text.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Between two videos for gold: what they have brought, which is the player's already, and what the next one would add.
class PopupMoreAds : public PopupBase {
public:
    void ClosePU() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void Leave(void (FreeGoldAdManager::*next)());

    Engine::Handle<Engine::Text> collectedAmount, addingAmount, rewardText;
    Engine::Handle<Engine::SceneObject> moreAdsObject;
    Engine::Handle<Engine::Button> collectButton, increaseButton;
    Engine::Handle<FreeGoldAdManager> adManager;   // none once the player has chosen
};

}  // namespace Corvex::Zuzivaz
