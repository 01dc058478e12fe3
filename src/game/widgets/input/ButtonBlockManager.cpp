#include "game/widgets/input/ButtonBlockManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

using UI::ButtonTag;

REGISTER_COMPONENT(ButtonBlockManager)

namespace {

constexpr double unblockDelay = 0.2;

}  // namespace

Engine::Event<> ButtonBlockManager::buttonInteractingStarted, ButtonBlockManager::buttonInteractingEnded;
bool ButtonBlockManager::buttonsBlocked = false;
bool ButtonBlockManager::isInteracting = false;
ButtonTag ButtonBlockManager::excludeTag = ButtonTag::None;

// Blocks all buttons until UnBlockButtons() is called, or only for a moment if keepBlocked is false. Buttons with the tag
// `exclude` still work.
void ButtonBlockManager::BlockButtons(bool keepBlocked, ButtonTag exclude) {
    const bool wasBlocked = buttonsBlocked;
    buttonsBlocked = true;
    // Keep an exclusion that is still in effect: a tap on an excluded button also ends up here, and must not block that button.
    const bool hasExclusion = wasBlocked && excludeTag != ButtonTag::None;
    if (!hasExclusion) excludeTag = exclude;
    if (keepBlocked) {
        StopAllRoutines();   // otherwise, a pending Release() would unblock the buttons
    } else if (!wasBlocked) {
        StartRoutine(Release());
    }
}

void ButtonBlockManager::UnBlockButtons() {
    excludeTag = ButtonTag::None;
    StartRoutine(Release());
}

// Unblocks the buttons at once, because Release() can't run any more.
void ButtonBlockManager::OnDestroy() { buttonsBlocked = isInteracting = false; }

// Waits in real time, because buttons also work while the game is paused.
Engine::Routine ButtonBlockManager::Release() {
    co_await Engine::RealSeconds{unblockDelay};
    buttonsBlocked = false;
}

void ButtonBlockManager::MarkButtonInteraction(bool interacting) {
    isInteracting = interacting;
    (interacting ? buttonInteractingStarted : buttonInteractingEnded)();
}

int ButtonHold::count = 0;

ButtonHold::ButtonHold(ButtonTag exclude) {
    ++count;
    DataFramework::Get<ButtonBlockManager>()->BlockButtons(true, exclude);
}

ButtonHold::~ButtonHold() {
    if (--count == 0 && DataFramework::IsNotNull()) DataFramework::Get<ButtonBlockManager>()->UnBlockButtons();
}

}  // namespace Corvex::Zuzivaz
