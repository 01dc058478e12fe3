#include "game/events/EventTimeLeft.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Extension::DateTimeExtension;
using Extension::Int64Extension;

REGISTER_COMPONENT(EventTimeLeft)

void EventTimeLeft::Describe(Engine::Fields& fields) { AUTHORED(fields, type); }

void EventTimeLeft::OnUpdate() {
    const auto& events = GetPlayer().GetProgress().GetEvents();
    const auto setting = std::ranges::find(events, type, &EventSetting::GetEventType);
    const CorvexEvent* event = setting == events.end() ? nullptr : (*setting)->GetRecord();
    std::string text;
    if (event) text = DateTimeExtension::GenerateLongDurationString(Int64Extension::ToDateTime((*setting)->GetEndTimestamp(*event, false), false));
    GetComponent<Engine::Text>()->SetText(text);
}

}  // namespace Corvex
