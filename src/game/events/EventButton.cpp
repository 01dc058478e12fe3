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
    AUTHORED(fields, timeText, passedImage);
}

void EventButton::OnCreate() {
    GetComponentInChildren<Engine::Button>(true)->clicked.Add(this, &EventButton::OnPressed);
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { UpdateUI(); });   // hidden buttons get no OnUpdate
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &EventButton::UpdateUI);
    UpdateUI();
}

bool EventButton::IsAvailable() const { return GetSetting().IsConfigurableActive() && GetSetting().GetRecord(); }
void EventButton::OnTimeOver() { GetSetting().TryValidate(); }

void EventButton::UpdateUI() { GetObject().SetActive(IsAvailable()); }

void EventButton::OnUpdate() {
    if (!IsAvailable()) return UpdateUI();
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds(), begin = GetSetting().GetStartedTimestamp().GetValue();
    const std::int64_t end = GetSetting().GetEndTimestamp(*GetSetting().GetRecord(), false);
    timeText->SetText(DateTimeExtension::GenerateShortDurationString(Int64Extension::ToDateTime(end, false)));
    passedImage->SetFillAmount(static_cast<float>(now - begin) / static_cast<float>(std::max<std::int64_t>(end - begin, 1)));
    if (end < now) OnTimeOver();
}

}  // namespace Corvex
