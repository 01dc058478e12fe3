#include "game/widgets/input/HandleClick.h"

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Zuzivaz::ButtonBlockManager;

// Handles a tap on a button or another control, unless buttons are blocked. Afterwards, all buttons are blocked for a moment, so
// that a double tap doesn't press two of them.
void HandleClick(const Engine::Component& control, const Engine::PointerEvent& event, UI::ButtonTag tag,
                 const std::function<void()>& handle) {
    if (ButtonBlockManager::IsBlocked(tag)) return;
    const Engine::Vector2 place = event.touch.startPosition;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireUITouched(
        AnalyticsUserInputData()
            .SetAction("OnPointerClick")
            .SetTouchPos(fmt::format("({:.2f}, {:.2f})", place.x, place.y))
            .SetComponentPath(control.GetObject().GetPath()));
    handle();
    DataFramework::Get<ButtonBlockManager>()->BlockButtons(/*keepBlocked=*/false, /*exclude=*/UI::ButtonTag::None);
}

}  // namespace Corvex
