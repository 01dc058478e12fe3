#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/InterfaceReward.h"
#include "game/store/page/Store.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex::Zuzivaz {

struct HeartsPuData : PopupDataBase {
    std::function<void()> play;    // the level that waits for a life
    std::function<void()> leave;   // for who doesn't wait
};

// Keeps who has no life left company until the next one is there, and goes on by itself then. Who has the gold, or watches a
// video, needn't wait.
class PopUpNewHearts : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void ClosePU() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnCloseButton() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    bool IsInLesson() const;
    void OnRefill();
    void ShowLives();
    void OpenShop();
    Engine::Routine TeachFreeHeart();

    Engine::Handle<Engine::Text> refillTime, refillCost;
    Engine::Handle<Engine::Button> refillButton, shopButton;
    Engine::Handle<Purchasable::Store> store;
    Engine::Handle<Engine::Transform> panel;
    Engine::Handle<InterfaceReward> livesTemplate;   // that fly out of what he has bought
    std::shared_ptr<HeartsPuData> data;
    float panelHeight = 0;     // without what the store adds
    std::optional<GoldOffer> refill;
    bool shopOpened = false;
    bool isClosing = false;
    bool isTeaching = false;   // it has begun the lesson about the free life
};

}  // namespace Corvex::Zuzivaz
