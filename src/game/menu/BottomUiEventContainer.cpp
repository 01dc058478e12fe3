#include "game/menu/BottomUiEventContainer.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(BottomUiEventContainer)

void BottomUiEventContainer::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, timeText, timeGo, bubbleGo, spriteGroup);
}

void BottomUiEventContainer::OnCreate() {
    ASSERT_PRESENT(timeText, timeGo);
    if (spriteGroup) spriteGroup->FindMembersAndFadeIn();
}

void BottomUiEventContainer::SetAlpha(float alpha) {
    if (spriteGroup) spriteGroup->SetAlpha(alpha);
}

// A button of the bottom bar can show that there is an event on its page: with a small badge, called the bubble, and with the
// remaining time. `config` says which of them the event needs. A default-constructed `config` means that there is no event.
void BottomUiEventContainer::SetUpEvent(const EventConfig& config) {
    if (bubbleGo) bubbleGo->SetActive(config.hasBubble);
    timeGo->SetActive(config.hasTime);
    hasTime = config.hasTime;
    expiration = config.expiration;
    if (IsActiveAndEnabled()) CheckTime();   // otherwise, OnEnable() does this later
}

void BottomUiEventContainer::CheckTime() {
    countdown.Stop();
    if (hasTime) countdown = StartRoutine(CountDown());
}

// Updates the remaining time each second, and removes everything when the event has ended. The time is rounded up (`addOne`), so
// that 4 hours and 20 minutes become "5h".
Engine::Routine BottomUiEventContainer::CountDown() {
    using namespace std::chrono_literals;
    for (;;) {
        const auto remaining = std::chrono::duration_cast<Extension::TimeSpan>(expiration - Engine::Clock::GetUtc());
        if (remaining < 1s) break;
        const std::string noLabel;
        timeText->SetText(TimeHelper::GenerateTimeString(noLabel, remaining, noLabel, /*useFullWords=*/false, /*addOne=*/true));
        co_await Engine::Seconds{1};
    }
    SetUpEvent({});
}

}  // namespace Corvex
