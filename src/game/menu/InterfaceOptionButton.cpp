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
    LIST_FIELDS(fields, type, button, gameController);
}

void InterfaceOptionButton::OnCreate() {
    button->clicked.Add(*this, [this] { OnPressed(); });
}

// The settings button opens a row of options, which are small buttons. Called when the player taps this option.
void InterfaceOptionButton::OnPressed() {
    AudioController& audio = AudioController::GetInstance();
    switch (type) {
        case OptionType::Music: audio.SetMusicEnabled(!audio.GetMusicEnabled()); break;
        case OptionType::Sound:
            audio.SetSoundEnabled(!audio.GetSoundEnabled());
            // Buttons play a sound when they are tapped. If sounds were off at that time, the player hears it now.
            audio.PlayButtonSound(SoundEffectType::UIButton);
            break;
        case OptionType::Quit: gameController->ShowLevelQuitWarning(); break;   // asks before it leaves the level
        case OptionType::Info:   // leads to all settings that have no button in the row
            Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSettings>();
            break;
        case OptionType::SettingsClose:   // hides all buttons on the map, so that the player sees more of it
            break;                        // InterfaceTransitionButton, which listens to this button, does that
    }
}

void InterfaceMapOption::Describe(Engine::Fields& fields) {
    InterfaceOptionButton::Describe(fields);
    LIST_FIELDS(fields, map);
}

bool InterfaceMapOption::IsOffered() const {
    const auto& bar = BottomUi::GetInstance();
    return map->IsActive() && bar && bar->IsSelected<PageMaps>();
}

void InterfaceOptionToggle::Describe(Engine::Fields& fields) {
    InterfaceOptionButton::Describe(fields);
    LIST_FIELDS(fields, onIcon, offIcon);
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
