#include "services/partners/Reminders.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "services/SealedFile.h"
#include "services/partners/PartnerClock.h"

namespace Services {

using Engine::Clock;

REGISTER_COMPONENT(ReminderView)

void ReminderView::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, card, title, message, button); }

void ReminderView::OnCreate() { GetObject().SetLayerOfTree(Engine::GetRenderLayer("Reminders")); }

// Shows a notification at the top of the window. It disappears by itself after some seconds.
ReminderView& ReminderView::Open(const Corvex::LNS::LocalNotification& reminder) {
    Engine::SceneObject& object = Engine::SceneObject::Instantiate("Reminder");
    object.KeepAcrossScenes();
    const auto view = object.GetComponent<ReminderView>();
    view->Show(reminder);
    return *view;
}

void ReminderView::Show(const Corvex::LNS::LocalNotification& reminder) {
    shownAt = Clock::GetRealtime();
    title->SetPlainText(reminder.title);
    message->SetPlainText(reminder.message);
    button->clicked.Add(*this, [this] {
        GetObject().Destroy();
        if (tapped) tapped();
    });
    OnUpdate();   // puts the notification at its start, above the window
}

// Slides the notification in, and out again at the end.
void ReminderView::OnUpdate() {
    constexpr float distanceFromTop = 24;
    const double seconds = Clock::GetRealtime() - shownAt;
    const double slidIn = seconds / secondsToSlide, notYetSlidOut = (secondsShown - seconds) / secondsToSlide;
    const auto visibleShare = static_cast<float>(std::min({1.0, slidIn, notYetSlidOut}));
    const float hiddenShare = (1 - visibleShare) * (1 - visibleShare);   // the square lets the notification come to rest gently
    const float distanceToHide = card->GetSize().y + 40;                 // a bit more than necessary
    card->SetAnchoredPosition({0, distanceToHide * hiddenShare - distanceFromTop});
    if (seconds > secondsShown) GetObject().Destroy();
}

Reminders::Reminders() : path(Engine::Files::GetDataFolder() / "reminders.json") {}

// While the player is away, a phone shows notifications of the game, for example that all lives are back. This stands in for a
// phone, and shows a notification in the game's window when it is due.
void Reminders::Schedule(const std::string& channelId, const Reminder& reminder) {
    if (channelId != channel) return;   // phones ignore notifications for unknown channels
    scheduled.push_back(reminder);
    Save();
    // Phones use their own clock for notifications, even if it is wrong.
    const double secondsUntilDue = std::chrono::duration<double>(reminder.fireDate - Clock::GetPhoneUtc()).count();
    // CallLater() also works while the game is paused in the background.
    PartnerClock::CallLater(secondsUntilDue, [this, reminder, scheduledGeneration = generation] {
        const bool wasCancelled = scheduledGeneration != generation;   // CancelAll() begins a new generation
        if (!wasCancelled) Show(reminder);
    });
}

// Called when the player returns to the game, because notifications are only meant for players who are away. Removes the visible
// notification, and all that aren't due yet.
void Reminders::CancelAll() {
    ++generation;   // so that notifications that are waiting now never appear
    // Perhaps the player has returned by tapping the notification. It only receives the tap after this call, so it must exist until
    // then.
    constexpr double secondsUntilTapArrives = 0.5;
    if (view) view->GetObject().Destroy(secondsUntilTapArrives);
    if (scheduled.empty()) return;
    scheduled.clear();
    Save();
}

// Shows a notification that has become due. It replaces the one that is visible.
void Reminders::Show(const Reminder& reminder) {
    std::erase_if(scheduled, [&](const Reminder& each) { return each.notificationId == reminder.notificationId; });
    Save();
    if (view) view->GetObject().Destroy();
    view = ReminderView::Open(reminder);
    view->tapped = [this, reminder] { lastOpened = reminder; };   // the game reports which notifications were tapped
}

// Writes all scheduled notifications to a file, so that tests and developers can look at them.
void Reminders::Save() const {
    Engine::Json list = Engine::Json::array();
    for (const Reminder& reminder : scheduled) {
        list.push_back(
            {{"id", reminder.notificationId},
             {"title", reminder.title},
             {"message", reminder.message},
             {"time", std::chrono::duration_cast<std::chrono::milliseconds>(reminder.fireDate.time_since_epoch()).count()}});
    }
    SaveState(path, list.dump(1));
}

}  // namespace Services
