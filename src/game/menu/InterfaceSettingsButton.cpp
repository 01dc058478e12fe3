#include "game/menu/InterfaceSettingsButton.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/menu/MenuUI.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(InterfaceSettingsButton)

namespace {

constexpr double firstDelay = 0.01, delayBetweenOptions = 0.03, growDuration = 0.1;   // seconds
constexpr float trayMargin = 66;   // the tray ends this far below the middle of the last button

// The settings button opens a row of options, which appear one after another. Returns the animation in which an object of the row
// appears. `delaySteps` says how many others come before it.
CommandDelegate Grow(Engine::SceneObject& object, int delaySteps) {
    object.GetTransform().SetLocalScale(Engine::Vector3(0));
    object.SetActive(true);
    return Commands::Sequence(Commands::WaitForSeconds(firstDelay + delayBetweenOptions * delaySteps),
                              Commands::ScaleTo(Engine::Handle(&object.GetTransform()), 1, growDuration, Ease::OutElastic()));
}

}  // namespace

void InterfaceSettingsButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, optionButtons, tray, toggle);
}

void InterfaceSettingsButton::OnCreate() {
    toggle->changed.Add(this, &InterfaceSettingsButton::SetSettingsVisibility);
    Popup::PopupManager::firstPopupOpening.Add(*this, [this] { CloseOptions(); });
    HideOptions();
}

// One of the options hides the buttons around the map. Closes the row when the player leaves the map for another page, because they
// wouldn't see there what this option does.
void InterfaceSettingsButton::OnUpdate() {
    const auto isOutOfPlace = [](const auto& option) { return option->GetObject().IsActiveSelf() && !option->IsOffered(); };
    if (std::ranges::any_of(optionButtons, isOutOfPlace)) CloseOptions();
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
    if (enable) opened();
}

void InterfaceSettingsButton::CloseOptions() {
    if (!IsOpen()) return;
    toggle->SetOnWithoutNotify(false);
    ShowOptions(false);
}

void InterfaceSettingsButton::CloseOnScroll(Engine::ScrollView& map) {
    map.changed.Add(map, [&map](Engine::Vector2) {
        if (const auto menu = map.GetComponentInParent<MenuUI>()) menu->GetSettings()->CloseOptions();
    });
    // After a drag, the map moves on for some seconds. That would close the options at once if the player opens them then.
    opened.Add(map, [&map] { map.StopMovement(); });
}

// Opens or closes the row of options below the settings button. Each option is a small button, for example for the music.
void InterfaceSettingsButton::ShowOptions(bool enable) {
    animation.Stop();   // the row may still be opening or closing
    if (!GetObject().IsActive()) return HideOptions();   // the settings button is hidden, so its options are, too
    // While the row is closing, its buttons ignore taps. Disable them as a group, because single disabled buttons would turn grey.
    tray->GetComponentInParent<Engine::CanvasGroup>()->isInteractable = enable;
    animation = Commands::RunOnUnscaled(enable ? GrowOptions() : ShrinkOptions(), *this);
}

// Returns the animation that opens the row of options below the settings button. The tray is the background behind them. It appears
// together with the first option.
CommandDelegate InterfaceSettingsButton::GrowOptions() {
    const auto growOption = [this](const Engine::Handle<InterfaceOptionButton>& option, int index) -> CommandDelegate {
        if (!option->IsOffered()) return Commands::None();   // some options are only offered on the map
        // The tray must reach to the last option. This is called for one option after another, so the last one decides the height.
        tray->SetHeight(trayMargin - option->GetTransform().GetAnchoredPosition().y);
        return Grow(option->GetObject(), /*delaySteps=*/index);
    };
    auto options = Commands::ForEachParallel(optionButtons, growOption);
    return Commands::Parallel(Grow(tray->GetObject(), /*delaySteps=*/0), std::move(options));
}

// Returns the animation that closes the row of options below the settings button. They disappear one after another, from the last
// one to the first. The tray, which is the background behind them, disappears together with the first one.
CommandDelegate InterfaceSettingsButton::ShrinkOptions() {
    const int count = static_cast<int>(optionButtons.size());
    const auto shrink = [](const Engine::Handle<Engine::SceneObject>& object, int delaySteps) {
        object->GetTransform().SetLocalScale(Engine::Vector3(1));
        return Commands::Sequence(
            Commands::WaitForSeconds(firstDelay + delayBetweenOptions * delaySteps),
            Commands::ScaleTo(Engine::Handle(&object->GetTransform()), 0, growDuration, Ease::InBack(0.2)),
            Commands::SetActive(object, false));
    };
    const auto shrinkOption = [=](const Engine::Handle<InterfaceOptionButton>& option, int index) -> CommandDelegate {
        return shrink(option->GetObject(), /*delaySteps=*/count - index);
    };
    auto options = Commands::ForEachParallel(optionButtons, shrinkOption);
    return Commands::Parallel(shrink(tray->GetObject(), /*delaySteps=*/count), std::move(options));
}

}  // namespace Corvex
