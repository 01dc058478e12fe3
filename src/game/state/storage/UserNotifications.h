#pragma once

#include <vector>

namespace Corvex {

class UserDataBehaviour;
struct StreakEvent;
namespace LNS {
struct LocalNotification;
}

// Creates the notifications that the device shows while the game isn't running: for full lives, gifts, tournaments and events.
class UserNotifications {
public:
    explicit UserNotifications(UserDataBehaviour& userData) : userData(userData) {}

    void Register();   // registers the functions below, which create the notifications

private:
    using Notifications = std::vector<LNS::LocalNotification>;

    Notifications GetRefill();
    Notifications GetDailySpinUnused();
    Notifications GetWeeklyTournament();
    Notifications GetDailyGift();
    Notifications GetMicroChallenge();
    Notifications GetStreakEvent();
    Notifications GetStreakEventStart();
    Notifications GetStreakEventEnd(const StreakEvent& event);

    UserDataBehaviour& userData;
};

}  // namespace Corvex
