#include "game/levelpopups/PopupPause.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/ui/Button.h"
#include "game/play/GameController.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupPause)

void PopupPause::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    fields("quitButton", quitButton);
}

void PopupPause::OnCreate() {
    PopupBase::OnCreate();
    quitButton->clicked.Add(this, &PopupPause::OnQuitButton);
}

ErrorType PopupPause::CheckOpenConditions(const PopupData&) { return isOn ? ErrorType::Silent : ErrorType::None; }

void PopupPause::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PausePUData>(newData);
    if (!data) return;
    isOn = true;
    gameController = data->gameController;
}

void PopupPause::OnQuitButton() {
    if (!Popup::PopupManager::IsAnimating())
        gameController->ShowLevelQuitWarning();   // a second tap asks no second time
}

void PopupPause::ClosePU(int closeLevel) {
    gameController->ShowBannerAd();
    Popup::PopupManager::GetInstance().ClosePU(closeLevel, [controller = gameController] {
        if (controller) controller->UnPause();
    });
}

void PopupPause::OnDisable() {
    isOn = false;
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
