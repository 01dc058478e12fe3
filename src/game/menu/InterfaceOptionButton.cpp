#include "game/menu/InterfaceOptionButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/accounts/settings/PopupSettings.h"
#include "game/audio/AudioController.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageMaps.h"
#include "game/play/GameController.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceOptionButton)
REGISTER_COMPONENT(InterfaceMapOption)
REGISTER_COMPONENT(InterfaceOptionToggle)

void InterfaceOptionButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, type, button, gameController);
}

void InterfaceOptionButton::OnCreate() {
    button->clicked.Add(*this, [this] { OnPressed(); });
}

// Called when the player taps an option, such as the switch for the music.
void InterfaceOptionButton::OnPressed() {
    AudioController& audio = AudioController::GetInstance();
    switch (type) {
        case OptionType::Music: audio.SetMusicEnabled(!audio.GetMusicEnabled()); break;
        case OptionType::Sound:
            audio.SetSoundEnabled(!audio.GetSoundEnabled());
            audio.PlayButtonSound(SoundEffectType::UIButton);   // the button's automatic sound came before sounds were enabled
            break;
        case OptionType::Quit: gameController->ShowLevelQuitWarning(); break;
        case OptionType::Info: Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSettings>(); break;   // other settings
        case OptionType::SettingsClose: break;   // another component of this button hides the controls of the map
    }
}

void InterfaceMapOption::Describe(Engine::Fields& fields) {
    InterfaceOptionButton::Describe(fields);
    AUTHORED(fields, map);
}

bool InterfaceMapOption::IsOffered() const {
    const auto& bar = BottomUi::GetInstance();
    return map->IsActive() && bar && bar->IsSelected<PageMaps>();
}

void InterfaceOptionToggle::Describe(Engine::Fields& fields) {
    InterfaceOptionButton::Describe(fields);
    AUTHORED(fields, onIcon, offIcon);
}

void InterfaceOptionToggle::OnPressed() {
    InterfaceOptionButton::OnPressed();
    Refresh();
}

void InterfaceOptionToggle::SetToggleOn(bool isOn) {
    isToggleOn = isOn;
    onIcon->SetEnabled(isOn);
    offIcon->SetEnabled(!isOn);
}

void InterfaceOptionToggle::Refresh() {
    const AudioController& audio = AudioController::GetInstance();
    if (GetType() == OptionType::Music) SetToggleOn(audio.GetMusicEnabled());
    if (GetType() == OptionType::Sound) SetToggleOn(audio.GetSoundEnabled());
}

}  // namespace Corvex
