#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/InterfaceReward.h"
#include "game/store/page/Store.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex::Zuzivaz {

struct HeartsPuData : PopupDataBase {
    std::function<void()> play;    // starts the level; called when the player has a life
    std::function<void()> leave;   // called if the popup closes and the player still has no life
};

// Opens when the player wants to start a level, but has no lives. They can buy lives for gold, watch a video for a free life, or
// just wait for the next one. When the player has a life, the popup closes, and the level starts.
class PopUpNewHearts : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void ClosePopup() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnCloseButton() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void MakeRoomForFreeOffers();
    void ShowWhereLivesComeFrom();
    bool IsInLesson() const;
    void OnRefill();
    void ShowLives();
    void OpenShop();
    Engine::Routine TeachFreeHeart();

    Engine::Handle<Engine::Text> message, refillTime, refillCost;
    Engine::Handle<Engine::Button> refillButton, shopButton;
    Engine::Handle<Purchasable::Store> store;
    Engine::Handle<Engine::Transform> panel;
    Engine::Handle<InterfaceReward> livesTemplate;   // template for the lives that fly to the counter after a purchase
    std::shared_ptr<HeartsPuData> data;
    float panelHeight = 0;     // height of the panel without the store's items
    std::optional<GoldOffer> refill;
    bool shopOpened = false;
    bool isTeaching = false;   // this popup has started the tutorial about the free life
};

}  // namespace Corvex::Zuzivaz
