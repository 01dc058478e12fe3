#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/store/page/Store.h"

namespace Corvex::Zuzivaz {

struct HeartsPuData : PopupDataBase {
    std::function<void()> play;    // the level that waits for a life
    std::function<void()> leave;   // for who doesn't wait
};

// Keeps who has no life left company until the next one is there, and goes on by itself then. Who has the gold, or watches a
// video, needn't wait.
class PopUpNewHearts : public PopupBase {
public:
    static std::string GetRefillingTime();

    float GetBgAlpha() const override { return 0.6f; }
    void ClosePU(int closeLevel = 0) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnFadedIn() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void StartFTUE();   // once there is a video for a life
    void OnRefill();

    Engine::Handle<Engine::Text> refillTime, refillCost;
    Engine::Handle<Engine::Button> refillButton;
    Engine::Handle<Purchasable::Store> store;
    Engine::Handle<Engine::Transform> panel;
    std::shared_ptr<HeartsPuData> data;
    float panelHeight = 0;     // without what the store adds
    bool shopOpened = false;
    bool isClosing = false;
};

}  // namespace Corvex::Zuzivaz
