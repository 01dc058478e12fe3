#pragma once

#include <filesystem>
#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/device/LocalNotificationHandler.h"

namespace Services {

// A notification that slides in at the top edge of the window.
class ReminderView : public Engine::Component {
public:
    std::function<void()> tapped;

    static ReminderView& Open(const Corvex::LNS::LocalNotification& reminder);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Show(const Corvex::LNS::LocalNotification& reminder);

    static constexpr double secondsToSlide = 0.35, secondsShown = 8;

    Engine::Handle<Engine::Transform> card;
    Engine::Handle<Engine::Text> title, message;
    Engine::Handle<Engine::Button> button;
    double shownAt = 0;
};

// Stands in for the phone's notifications. Scheduled notifications are saved in reminders.json in the data folder. They
// appear in the game's window if they become due while it is in the background.
class Reminders : public Corvex::LNS::ILocalNotificationService {
public:
    using Reminder = Corvex::LNS::LocalNotification;

    Reminders();

    void RegisterChannel(const std::string& id, const std::string&, const std::string&) override { channel = id; }
    void Schedule(const std::string& channelId, const Reminder& reminder) override;
    void CancelAll() override;
    std::optional<Reminder> TakeLastOpened() override { return std::exchange(lastOpened, {}); }

private:
    void Show(const Reminder& reminder);
    void Save() const;

    std::filesystem::path path;
    std::string channel;
    std::vector<Reminder> scheduled;
    std::optional<Reminder> lastOpened;
    Engine::Handle<ReminderView> view;
    int generation = 0;   // increased by CancelAll(), so that older notifications don't appear any more
};

}  // namespace Services
