#include "game/events/EventButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

using Extension::DateTimeExtension;
using Extension::Int64Extension;

void EventButton::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    AUTHORED(fields, timeText);
}

void EventButton::OnCreate() {
    GetComponentInChildren<Engine::Button>(true)->clicked.Add(this, &EventButton::OnPressed);
    UpdateUI();
}

void EventButton::UpdateUI() { GetObject().SetActive(IsAvailable()); }

void EventButton::OnUpdate() {
    if (!IsAvailable()) return UpdateUI();
    const auto end = Int64Extension::ToDateTime(GetSetting().GetEndTimestamp(*GetSetting().GetRecord(), false), false);
    timeText->SetText(DateTimeExtension::GenerateShortDurationString(end));
    if (end < Engine::Clock::GetUtc()) OnTimeOver();
}

}  // namespace Corvex
