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

namespace {

// The back button does nothing while a popup opens or closes, and during some tutorials. But while a spinner is visible, the player
// can cancel the popup that is still loading.
bool IsBackButtonBlocked() {
    const bool isPopupMoving = PopupManager::IsAnimating() && !PopupManager::GetInstance().GetShowSpinner();
    return ButtonBlockManager::GetButtonsBlocked() || isPopupMoving || FTUEManager::GetBackButtonBlocked();
}

// Tells analytics that the player has pressed the phone's back button.
void ReportPress() {
    DataFramework::Get<AnalyticsDataDispatcher>()->FireUITouched(AnalyticsUserInputData()
                                                                     .SetAction("Google back button pressed")
                                                                     .SetTouchPos("Back button pos")
                                                                     .SetComponentPath("The phone"));
}

}  // namespace

void GoogleBackButtonManager::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, listeners); }

void GoogleBackButtonManager::RegisterListener(Engine::Handle<IBackButtonListener> listener, BackButtonListener type) {
    Assert::IsFalse(static_cast<bool>(listenerDict[type]), "listener added twice!");
    listenerDict[type] = listener;
}

void GoogleBackButtonManager::OnUpdate() {
    if (Engine::Input::IsBackPressed()) InvokeBackButtonEvent();
}

// Called when the player presses the phone's back button. Popups, the level, the map and other listeners are asked one after
// another, until one of them reacts, for example by closing a popup.
void GoogleBackButtonManager::InvokeBackButtonEvent() {
    if (IsBackButtonBlocked()) return;
    for (const BackButtonListener type : listeners) {
        const auto listener = listenerDict.find(type);
        const bool exists = listener != listenerDict.end() && listener->second;   // for example, there may be no level now
        if (!exists) continue;
        const bool isPassedOn = listener->second->OnGoogleBackButtonPressed();
        if (isPassedOn) continue;   // this listener had nothing to do, so the next one is asked
        ReportPress();
        // Blocks all buttons for a moment, like a tap on any other button, so that a double press only counts once.
        DataFramework::Get<ButtonBlockManager>()->BlockButtons(/*keepBlocked=*/false, UI::ButtonTag::None);
        return;
    }
}

}  // namespace Corvex
