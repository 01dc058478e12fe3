#pragma once

#include <vector>

namespace Corvex {

class UserDataBehaviour;
namespace LNS {
struct LocalNotification;
}

// What the device may tell the player while he is away: full lives, gifts, tournaments and events.
class UserNotifications {
public:
    explicit UserNotifications(UserDataBehaviour& userData) : userData(userData) {}

    void Register();   // in the order in which they are scheduled

private:
    using Notifications = std::vector<LNS::LocalNotification>;

    Notifications GetRefill();
    Notifications GetDailySpinUnused();
    Notifications GetWeeklyTournament();
    Notifications GetDailyGift();
    Notifications GetMicroChallenge();
    Notifications GetStreakEvent();

    UserDataBehaviour& userData;
};

}  // namespace Corvex
