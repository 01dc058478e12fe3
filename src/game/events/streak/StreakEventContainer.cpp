#include "game/events/streak/StreakEventContainer.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Extension::DateTimeExtension;
using Extension::Int64Extension;

REGISTER_COMPONENT(StreakEventContainer)

namespace {

StreakEventSetting& GetSetting() { return DataFramework::Get<UserDataBehaviour>()->GetProgress().GetStreakEventSetting(); }

}  // namespace

void StreakEventContainer::Describe(Engine::Fields& fields) {
    AnimatableButton::Describe(fields);
    AUTHORED(fields, look, button, timeText);
}

void StreakEventContainer::OnCreate() {
    button->clicked.Add(this, &StreakEventContainer::OnPressed);
    GetSetting().refreshStreakEvent.Add(this, &StreakEventContainer::UpdateState);
    UpdateState();
}

bool StreakEventContainer::IsAvailable() { return GetSetting().IsActive() && !GetSetting().GetHasSeenEventCompleted(); }

void StreakEventContainer::UpdateState() { look->SetActive(IsAvailable()); }

void StreakEventContainer::OnUpdate() {
    UpdateState();
    if (!IsAvailable()) return;
    const std::int64_t end = GetSetting().GetEndTimestamp(*GetSetting().GetCurrentConfig(), false);
    const auto date = Int64Extension::ToDateTime(end, false);
    timeText->SetText(DateTimeExtension::GenerateShortDurationString(date));
    if (date < Engine::Clock::GetUtc() && !GetSetting().withInStreakEventPU) GetSetting().TryValidate();
}

void StreakEventContainer::OnPressed() {
    if (IsAvailable() && GetSetting().GetInteracted()) {
        Popup::PopupManager::GetInstance().ShowPU<Zuzivaz::PopupStreakEvent>();
    } else {
        look->SetActive(false);
    }
}

}  // namespace Corvex
