#pragma once

#include <filesystem>
#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/device/LocalNotificationHandler.h"

namespace Services {

// One that slides in at the top edge.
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

// Stands in for the phone's notifications. What is scheduled lies in reminders.json of the data folder; what is due while
// the window is in the background shows in it.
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
    int pass = 0;   // counts what was scheduled together
};

}  // namespace Services
