#include "game/menu/InterfaceSettingsButton.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(InterfaceSettingsButton)

namespace {

constexpr double firstDelay = 0.01, delayBetweenOptions = 0.03, growDuration = 0.1;   // seconds
constexpr float trayMargin = 66;   // the tray ends this far below the middle of the last button

}  // namespace

void InterfaceSettingsButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, optionButtons, tray, toggle);
}

void InterfaceSettingsButton::OnCreate() {
    toggle->changed.Add(this, &InterfaceSettingsButton::SetSettingsVisibility);
    Popup::PopupManager::firstPopupOpening.Add(*this, [this] { CloseOptions(); });
    HideOptions();
}

void InterfaceSettingsButton::HideOptions() {
    tray->GetObject().SetActive(false);
    for (const auto& option : optionButtons) option->GetObject().SetActive(false);
}

Engine::Handle<InterfaceOptionButton> InterfaceSettingsButton::GetOptionButton(OptionType type) const {
    const auto found = std::ranges::find_if(optionButtons, [type](auto& each) { return each->GetType() == type; });
    return found == optionButtons.end() ? nullptr : *found;
}

void InterfaceSettingsButton::SetSettingsVisibility(bool enable) {
    ShowOptions(enable);
    if (enable) toggleOnEvent();
}

void InterfaceSettingsButton::CloseOptions() {
    if (!IsOpen()) return;
    toggle->SetOnWithoutNotify(false);
    ShowOptions(false);
}

// Opens or closes the row of options. They grow one after another, and shrink in the opposite order. The tray is the background
// behind them.
void InterfaceSettingsButton::ShowOptions(bool enable) {
    animation.Stop();
    if (!GetObject().IsActive()) return HideOptions();   // the button is hidden, so its options are, too
    const int count = static_cast<int>(optionButtons.size());
    const auto growOrShrink = [=](const Engine::Handle<Engine::SceneObject>& object, int index) {
        const float startScale = enable ? 0 : 1, endScale = enable ? 1 : 0;
        object->GetTransform().SetLocalScale(Engine::Vector3(startScale));
        if (enable) object->SetActive(true);
        const int turn = enable ? index : count - index;   // number of delays before this option; the last one closes first
        return Commands::Sequence(Commands::WaitForSeconds(firstDelay + delayBetweenOptions * turn),
                                  Commands::ScaleTo(Engine::Handle(&object->GetTransform()), endScale, growDuration,
                                                    enable ? Ease::OutElastic() : Ease::InBack(0.2)),
                                  Commands::SetActive(object, enable));
    };
    const auto animateOption = [=, this](const Engine::Handle<InterfaceOptionButton>& option, int index) -> CommandDelegate {
        if (enable && !option->IsOffered()) return Commands::None();
        if (enable) tray->SetHeight(trayMargin - option->GetTransform().GetAnchoredPosition().y);   // ends below the last option
        return growOrShrink(option->GetObject(), index);
    };
    // Disables the group, because single disabled buttons would turn grey.
    tray->GetComponentInParent<Engine::CanvasGroup>()->isInteractable = enable;
    auto options = Commands::ForEachParallel(optionButtons, animateOption);
    auto trayAnimation = growOrShrink(tray->GetObject(), /*index=*/0);   // together with the first option
    animation = Commands::RunOnUnscaled(Commands::Parallel(std::move(trayAnimation), std::move(options)), *this);
}

}  // namespace Corvex
