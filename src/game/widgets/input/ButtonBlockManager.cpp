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

// Prevents accidental taps: all buttons stop working, except those with the tag `exclude`. This lasts until UnBlockButtons() is
// called. If `keepBlocked` is false, it only lasts for a moment.
void ButtonBlockManager::BlockButtons(bool keepBlocked, ButtonTag exclude) {
    const bool wasBlocked = buttonsBlocked;
    buttonsBlocked = true;
    // Keep an earlier exception. For example, only the menu bar may work at the moment. Each tap on the bar also calls this
    // function, without an exception, to prevent a double tap. The bar must still work after that.
    const bool hasException = wasBlocked && excludeTag != ButtonTag::None;
    if (!hasException) excludeTag = exclude;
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
