#pragma once

#include "engine/text/Text.h"
#include "game/play/popups/WinPuData.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class HardLook;
class WinPUGiftSection;
class WinPuStarSection;

// Celebrates a won level. First the stars appear, and then gift boxes. The player has to open one of them to continue.
class PopupWinCeremony : public PopupBase {
public:
    void ClosePopup() override;
    void OnLeaving() override;
    float GetBgAlpha() const override { return 0.6f; }
    bool IsHelpOnTheRight() const override { return true; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnCloseButton() override;

private:
    void RefreshConfiguration();

    Engine::Handle<WinPuStarSection> starSection;
    Engine::Handle<WinPUGiftSection> giftSection;
    Engine::Handle<Engine::Text> headerText, praiseText;
    Engine::Handle<HardLook> look;
    Engine::Handle<Engine::Transform> ranking;
    Engine::Handle<Engine::SceneObject> bPProgress;   // may be null

    std::shared_ptr<WinPuData> winPUData;
    bool isLeaving = false;
};

}  // namespace Corvex::Zuzivaz
