#include "game/widgets/input/TakeClick.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Zuzivaz::ButtonBlockManager;

void TakeClick(const Engine::Component& control, const Engine::PointerEvent& event, UI::ButtonTag tag,
               const std::function<void()>& handle) {
    if (ButtonBlockManager::IsBlocked(tag)) return;
    const Engine::Vector2 place = event.touch.startPosition;
    const AnalyticsUserInputData data{.action = "OnPointerClick",
                                      .touchPos = fmt::format("({:.2f}, {:.2f})", place.x, place.y),
                                      .componentPath = control.GetObject().GetPath()};
    DataFramework::Get<AnalyticsDataDispatcher>()->FireUITouched(data, AnalyticsFireMode::Instant);
    handle();
    DataFramework::Get<ButtonBlockManager>()->BlockButtons(false, UI::ButtonTag::None);
}

}  // namespace Corvex
