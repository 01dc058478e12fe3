#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/scene/Component.h"
#include "game/analytics/hub/AnalyticsEvent.h"
#include "game/month/Boards.h"
#include "game/month/Tour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

class UIPageBase;

namespace AnalyticsDataDispatching {
struct AnalyticsIAPData;
struct AnalyticsProgressSyncData;
}

// Checks in each frame that the game treats the player fairly:
//
// Reports: goods only change together with an analytics report, and by the reported amount. Otherwise something was granted without
// a report, granted twice, or lost. Players only pay prices that the screen has shown, and always get something for them.
//
// Saved state: neither a kill nor a restart takes anything away. Levels, stars, souvenirs, tile sets and pictures are never lost.
// After a sync, the backend has all of them, too.
//
// Screen: visible counters, levels and badges show the saved values. They may be some seconds late, because goods fly and gold is
// counted up. A page that has been open for a long time shows the same as a new page.
//
// CompareWithFreshGame() also checks that a restarted game shows the same pictures in the same places.
class Bookkeeper : public AnalyticsDataDispatching::AnalyticsDataDispatcherBase {
public:
    std::function<void(const std::string& what)> complain;

    void Look(double passed);   // call after each frame, even while the game starts
    void Accept();              // accepts the current state, for example after the backend's saved game was loaded

    // Takes a tour of the menu, restarts the game from its saved state, and takes the same tour again. The restarted game keeps
    // running.
    void CompareWithFreshGame(const std::function<void()>& start, const Tour::Choose& choose);

    const std::map<std::string, int>& GetGoldByReasons() const { return goldByReasons; }   // gold gained or spent, by reason

private:
    using Goods = UserConsumables::Goods;
    using Lasting = std::map<std::string, int>;
    using ItemArgs = AnalyticsDataDispatching::AnalyticsEventArgs<AnalyticsDataDispatching::AnalyticsItemReceivedData>;
    using PaymentArgs = AnalyticsDataDispatching::AnalyticsEventArgs<AnalyticsDataDispatching::AnalyticsIAPData>;
    using SyncArgs = AnalyticsDataDispatching::AnalyticsEventArgs<AnalyticsDataDispatching::AnalyticsProgressSyncData>;

    bool Follow();   // subscribes to the events of a restarted game; returns false until the player's data is loaded
    void OnItemReceived(const ItemArgs& e);
    void OnPurchaseCurrencyAttempting(const PaymentArgs& e);
    void OnServerProgressSelected(const SyncArgs&) { Accept(); }   // the backend's saved game replaces this one
    void OnSynced();

    bool HasSeen(const std::string& number) const;
    void CheckPrice(const AnalyticsDataDispatching::AnalyticsItemReceivedData& record);
    void CheckGoods();
    void CheckLasting(bool isAfterStart);
    void CheckPayments();
    void CheckScreen();
    void Compare(const std::string& place, const std::string& shown, const std::string& saved);
    void CompareAnew(const Engine::Component& thing, const std::function<void()>& refresh);
    void BuildPage();
    void ComparePage();
    void Complain(const std::string& place, const std::string& shown, const std::string& saved);
    void ComplainOfSight(const char* what, const std::vector<std::string>& differences);

    double now = 0, startedAt = 0, nextLook = 0;
    Engine::Handle<AnalyticsDataDispatching::AnalyticsDataDispatcher> analytics;
    bool isStarting = false, isHeartAtStake = false;
    bool isReplaced = true;     // Accept() was called, so the next check of the goods only records them
    bool isAnswerDue = false;   // Accept() was called, so the next sync isn't checked

    std::deque<std::pair<double, Goods>> latest;   // what the player must have according to the reports, and since when
    std::map<std::string, int> goldByReasons;
    std::string lastReason;                                            // why goods were granted or paid in the last report
    std::map<std::string, std::map<std::string, double>> deliveries;   // time of each delivery, by product and transaction
    std::string seen, seenBefore;                                      // texts on the screen at the last two touches
    std::deque<std::pair<double, Lasting>> lasting;                    // the results of CountLasting(), with their times

    struct Difference {
        std::string what;
        double since = 0, seen = 0;
    };
    std::map<std::string, Difference> differences;   // between the screen and the saved state, by the path of the text
    double quietSince = 0;                  // when the map was last animated, covered or checked
    double clockAhead = 0;                  // the date minus `now`; changes when the clock is changed
    Boards boards;
    Engine::Handle<UIPageBase> builtPage;   // a hidden copy of the visible page
};

}  // namespace Corvex
