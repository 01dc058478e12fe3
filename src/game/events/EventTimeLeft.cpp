#include "game/events/EventTimeLeft.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Extension::DateTimeExtension;
using Extension::Int64Extension;

REGISTER_COMPONENT(EventTimeLeft)

void EventTimeLeft::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, type); }

// Shows how long the event still lasts, or that it has ended. The event can end while its popup is open.
void EventTimeLeft::OnUpdate() {
    const auto& events = GetPlayer().GetProgress().GetEvents();
    const auto setting = std::ranges::find(events, type, &EventSetting::GetEventType);
    const CorvexEvent* event = setting == events.end() ? nullptr : (*setting)->GetRecord();
    const std::int64_t end = event ? (*setting)->GetEndTimestamp(*event) : 0;
    const bool isOver = end <= Engine::Clock::GetUnixMilliseconds();
    GetComponent<Engine::Text>()->SetText(
        isOver ? Translate("generic_ended")
               : DateTimeExtension::DescribeTimeLeft(Int64Extension::ToDateTime(end, /*asLocal=*/false)));
}

}  // namespace Corvex
