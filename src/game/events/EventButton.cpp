#include "game/events/EventButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Extension::DateTimeExtension;
using Extension::Int64Extension;

void EventButton::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    LIST_FIELDS(fields, timeText, passedImage);
}

void EventButton::OnCreate() {
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(this, &EventButton::OnPressed);
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { UpdateUI(); });   // hidden buttons get no OnUpdate
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &EventButton::UpdateUI);
    UpdateUI();
}

bool EventButton::IsAvailable() const { return GetSetting().IsConfigurableActive() && GetSetting().GetRecord(); }
void EventButton::OnTimeOver() { GetSetting().TryValidate(); }

void EventButton::UpdateUI() { GetObject().SetActive(IsAvailable()); }

// The map has a button for each running event. Shows on the button how much time is left until the event ends.
void EventButton::OnUpdate() {
    if (!IsAvailable()) {   // the event has ended
        UpdateUI();         // hides the button
        return;
    }
    const EventSetting& savedState = GetSetting();
    const CorvexEvent& configuration = *savedState.GetRecord();
    const std::int64_t start = savedState.GetStartedTimestamp().GetValue(), end = savedState.GetEndTimestamp(configuration);
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    timeText->SetText(DateTimeExtension::FormatTimeLeft(Int64Extension::ToDateTime(end, /*asLocal=*/false)));
    const std::int64_t duration = std::max<std::int64_t>(end - start, 1);   // prevents a division by 0
    passedImage->SetFillAmount(static_cast<float>(now - start) / static_cast<float>(duration));   // fills up while time passes
    if (end < now) OnTimeOver();   // usually ends the event
}

}  // namespace Corvex
