#include "game/debug/DebugInfoItem.h"

#include "engine/graphics/Image.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/debug/DebugMenu.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/state/liveops/ConfigurableSetting.h"

namespace Corvex {

using Extension::DateTimeExtension;

REGISTER_COMPONENT(DebugInfoRow)

std::string BaseInfoItem::ToDate(std::int64_t milliseconds) {
    using namespace std::chrono;
    return DateTimeExtension::ToAnalyticsDateString(floor<seconds>(Engine::UtcTime(std::chrono::milliseconds(milliseconds))));
}

// Lists the dates of an event or offer for testers. First come the dates in the calendar (`record`), which are the same for all
// players. Then come this player's own dates (`setting`), because an event can start and end later for them. The last date is the
// end of the "cooldown", a pause before the event or its popup can come again.
std::string BaseInfoItem::DescribeTimes(const CorvexConfigurable& record, ConfigurableSetting& setting) {
    const auto [plannedStart, plannedEnd] = record.GetTimestamps(/*startedTimestamp=*/{});   // of the current or next run
    const std::int64_t playerStart = setting.GetStartedTimestamp().GetValue();   // 0 if it hasn't started for this player
    const std::int64_t playerEnd = setting.GetEndTimestamp(record, /*asIfStartedNow=*/false);
    const Engine::UtcTime cooldownEnd = setting.GetCooldownUntilDateTime();
    const bool isOnCooldown = cooldownEnd > Engine::Clock::GetUtc();
    return fmt::format(
        "- startTimestamp: {}\n- endTimestamp: {}\n- startedTimestamp: {}\n- expectedEndTimestamp: {}\n- cooldownUntil: {}\n",
        ToDate(plannedStart), ToDate(plannedEnd), playerStart ? ToDate(playerStart) : "Not started", ToDate(playerEnd),
        isOnCooldown ? ToDate(DateTimeExtension::ToUnixMS(cooldownEnd)) : "Not on cooldown");
}

// This row of the debug menu is built from a template, a file that describes its texts and buttons. Lists what the template can
// use: the members that it sets, and the methods that its buttons call.
void DebugInfoRow::Describe(Engine::Fields& fields) {
    DebugExpandableEntry::Describe(fields);
    LIST_FIELDS(fields, infoText, activateButton, deactivateButton, backgroundImage);
    fields.AddMethod("Activate", &DebugInfoRow::Activate);
    fields.AddMethod("Deactivate", &DebugInfoRow::Deactivate);
}

void DebugInfoRow::Init(std::shared_ptr<BaseInfoItem> newItem) {
    item = std::move(newItem);
    Refresh();
}

// Shows the current state of the entry. Its colour tells whether the player belongs to the entry's target group.
void DebugInfoRow::Refresh() {
    const BaseInfoItem::State state = item->GetState();
    nameText->SetPlainText(state.name);
    infoText->SetPlainText(state.info);
    backgroundImage->SetColor(state.color);
    activateButton->GetObject().SetActive(state.isActive.has_value());
    deactivateButton->GetObject().SetActive(state.isActive.has_value());
    activateButton->SetInteractable(state.isActive == false);
    deactivateButton->SetInteractable(state.isActive == true);
}

void DebugInfoRow::Activate() {
    const bool hasBegun = item->Activate();
    Refresh();
    if (hasBegun) GetComponentInParent<DebugMenu>()->CloseDebugMenu();
}

void DebugInfoRow::Deactivate() {
    item->Deactivate();
    Refresh();
}

}  // namespace Corvex
