#pragma once

#include "engine/text/Text.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Opens between two videos for gold. It shows how much gold the player has received
// so far, and how much they get for the next video.
class PopupMoreAds : public PopupBase {
public:
    void ClosePopup() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void CloseAndThen(void (FreeGoldAdManager::*nextStep)());

    Engine::Handle<Engine::Text> collectedAmount, addingAmount, rewardText;
    Engine::Handle<Engine::SceneObject> moreAdsObject;
    Engine::Handle<Engine::Button> collectButton, increaseButton;
    Engine::Handle<FreeGoldAdManager> adManager;
};

}  // namespace Corvex::Zuzivaz
