#include "game/play/popups/PopupPause.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/audio/AudioController.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupPause)

void PopupPause::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, quitButton, musicToggle, soundToggle, autoZoomToggle);
}

// Each toggle changes a setting of the player at once.
void PopupPause::OnCreate() {
    PopupBase::OnCreate();
    quitButton->clicked.Add(*this, [this] { gameController->ShowLevelQuitWarning(); });
    musicToggle->changed.Add(*this, [](bool isOn) { AudioController::GetInstance().SetMusicEnabled(isOn); });
    soundToggle->changed.Add(*this, [](bool isOn) {
        AudioController::GetInstance().SetSoundEnabled(isOn);
        // Play this sound here, because the toggle itself would play it before sounds are turned on.
        AudioController::GetInstance().PlayButtonSound(SoundEffectType::UIButton);
    });
    autoZoomToggle->changed.Add(*this, [](bool isOn) { GetPlayer().GetSettings().SetUseAutoZoom(isOn); });
}

// The pause menu can't be open twice.
ErrorType PopupPause::CheckOpenConditions(const PopupData&) { return isOpen ? ErrorType::Silent : ErrorType::None; }

// Shows the player's current settings. The banner with an ad is hidden as long as the menu is open.
void PopupPause::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PausePUData>(newData);
    if (!data) return;
    isOpen = true;
    gameController = data->gameController;
    DataFramework::Get<Ads::IAdProvider>()->GetBanner().Hide();
    musicToggle->SetOnWithoutNotify(AudioController::GetInstance().GetMusicEnabled());
    soundToggle->SetOnWithoutNotify(AudioController::GetInstance().GetSoundEnabled());
    autoZoomToggle->SetOnWithoutNotify(GetPlayer().GetSettings().GetUseAutoZoom());
}

// Shows the banner again, and lets the level continue when the popup has closed.
void PopupPause::ClosePopup() {
    gameController->ShowBannerAd();
    Close([controller = gameController] {
        if (controller) controller->UnPause();
    });
}

void PopupPause::OnDisable() {
    isOpen = false;
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
