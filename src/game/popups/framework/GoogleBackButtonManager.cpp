#include "game/popups/framework/GoogleBackButtonManager.h"

#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;
using Popup::PopupManager;
using Zuzivaz::ButtonBlockManager;

REGISTER_COMPONENT(GoogleBackButtonManager)

void GoogleBackButtonManager::Describe(Engine::Fields& fields) { AUTHORED(fields, listeners); }

void GoogleBackButtonManager::RegisterListener(Engine::Handle<IBackButtonListener> listener, BackButtonListener type) {
    Assert::IsFalse(static_cast<bool>(listenerDict[type]), "listener added twice!");
    listenerDict[type] = listener;
}

void GoogleBackButtonManager::OnUpdate() {
    if (Engine::Input::IsBackPressed()) InvokeBackButtonEvent();
}

// Handles a press of the phone's back button. The listeners, such as popups, the level or the map, get the press one after another,
// until one of them reacts to it. During animations and some tutorials, the button does nothing.
void GoogleBackButtonManager::InvokeBackButtonEvent() {
    // A visible spinner doesn't count as an animation, because the back button can close it.
    const bool isAnimating = PopupManager::IsAnimating() && !PopupManager::GetInstance().GetShowSpinner();
    if (ButtonBlockManager::GetButtonsBlocked() || isAnimating || FTUEManager::GetBackButtonBlocked()) return;
    for (const BackButtonListener type : listeners) {
        const auto listener = listenerDict.find(type);
        if (listener == listenerDict.end() || !listener->second) continue;
        const bool isPassedOn = listener->second->OnGoogleBackButtonPressed();
        if (isPassedOn) continue;
        DataFramework::Get<AnalyticsDataDispatcher>()->FireUITouched(AnalyticsUserInputData()
                                                                         .SetAction("Google back button pressed")
                                                                         .SetTouchPos("Back button pos")
                                                                         .SetComponentPath("The phone"));
        // Blocks all buttons for a moment, like a tap on any other button, so that a double press only counts once.
        DataFramework::Get<ButtonBlockManager>()->BlockButtons(/*keepBlocked=*/false, UI::ButtonTag::None);
        return;
    }
}

}  // namespace Corvex
