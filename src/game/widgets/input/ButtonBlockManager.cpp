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
bool ButtonBlockManager::isUnblocking = false;
bool ButtonBlockManager::isInteracting = false;
ButtonTag ButtonBlockManager::excludeTag = ButtonTag::None;

void ButtonBlockManager::BlockButtons(bool keepBlocked, ButtonTag exclude) {
    if (buttonsBlocked) {
        if (excludeTag == ButtonTag::None) excludeTag = exclude;
        if (!keepBlocked || isUnblocking) return;
    } else {
        excludeTag = exclude;
        buttonsBlocked = true;
        if (!keepBlocked) {
            StartRoutine(Release());
            return;
        }
    }
    StopAllRoutines();   // a release that was on its way
}

void ButtonBlockManager::UnBlockButtons() {
    isUnblocking = true;
    excludeTag = ButtonTag::None;
    StartRoutine(Release());
}

// Nobody would release them any more.
void ButtonBlockManager::OnDestroy() { buttonsBlocked = isUnblocking = isInteracting = false; }

// In real time: buttons work on while the game stands still.
Engine::Routine ButtonBlockManager::Release() {
    co_await Engine::RealSeconds{unblockDelay};
    buttonsBlocked = false;
    isUnblocking = false;
}

void ButtonBlockManager::MarkButtonInteraction(bool interacting) {
    isInteracting = interacting;
    (interacting ? buttonInteractingStarted : buttonInteractingEnded)();
}

ButtonHold::ButtonHold(ButtonTag exclude) { DataFramework::Get<ButtonBlockManager>()->BlockButtons(true, exclude); }

ButtonHold::~ButtonHold() {
    if (DataFramework::IsNotNull()) DataFramework::Get<ButtonBlockManager>()->UnBlockButtons();
}

}  // namespace Corvex::Zuzivaz
