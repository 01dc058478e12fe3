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

// Lists the dates of an event or offer for testers. The calendar (`record`) has the same dates for all players. But an event can
// start later for a single player, and then also end later for them. `setting` has these dates. After the end, the player has to
// wait for some time before they can get the event again (the "cooldown").
std::string BaseInfoItem::DescribeTimes(const CorvexConfigurable& record, ConfigurableSetting& setting) {
    const auto [start, end] = record.GetTimestamps(/*startedTimestamp=*/{});   // the current or next run in the calendar
    const std::int64_t playerStart = setting.GetStartedTimestamp().GetValue();   // 0 if it hasn't started for this player
    const std::int64_t playerEnd = setting.GetEndTimestamp(record, /*asIfStartedNow=*/false);
    const Engine::UtcTime cooldownEnd = setting.GetCooldownUntilDateTime();
    const bool isOnCooldown = cooldownEnd > Engine::Clock::GetUtc();
    return fmt::format(
        "- startTimestamp: {}\n- endTimestamp: {}\n- startedTimestamp: {}\n- expectedEndTimestamp: {}\n- cooldownUntil: {}\n",
        ToDate(start), ToDate(end), playerStart ? ToDate(playerStart) : "Not started", ToDate(playerEnd),
        isOnCooldown ? ToDate(DateTimeExtension::ToUnixMS(cooldownEnd)) : "Not on cooldown");
}

void DebugInfoRow::Describe(Engine::Fields& fields) {
    DebugExpandableEntry::Describe(fields);
    AUTHORED(fields, infoText, activateButton, deactivateButton, backgroundImage);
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
