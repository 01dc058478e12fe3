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

// Keeps books beside the player, frame by frame. What he has must be three things:
//
// Told. Goods come and go only by a report, and by as much as that says. A difference is a gift that nobody hears of, or something
// that was doubled or lost. Gold and money are paid as the price said that he saw, and for something.
//
// Kept. Neither a kill nor a start takes anything away, and what lasts never gets less: levels, stars, souvenirs, tile sets,
// pictures. The backend has it all, too, once it has said so.
//
// Shown. Counters, levels and badges that are in view say what is saved. They may take some seconds for it, since gifts fly and
// gold is counted up. A page that has stayed open says what it would say if it were built anew.
//
// And nothing more is shown than that: a game that is started anew from what is saved shows the same pictures in the same places.
class Bookkeeper : public AnalyticsDataDispatching::AnalyticsDataDispatcherBase {
public:
    std::function<void(const std::string& what)> complain;

    void Look(double passed);   // after each frame, also while the game starts
    void Accept();              // what the player has now comes from elsewhere

    // Walks through the menu, and again in a game that is started anew from what is saved here. That one goes on.
    void CompareWithFreshGame(const std::function<void()>& start, const Tour::Choose& choose);

    const std::map<std::string, int>& GetGoldByReasons() const { return goldByReasons; }   // that came or went

private:
    using Goods = UserConsumables::Goods;
    using Lasting = std::map<std::string, int>;
    using ItemArgs = AnalyticsDataDispatching::AnalyticsEventArgs<AnalyticsDataDispatching::AnalyticsItemReceivedData>;
    using PaymentArgs = AnalyticsDataDispatching::AnalyticsEventArgs<AnalyticsDataDispatching::AnalyticsIAPData>;
    using SyncArgs = AnalyticsDataDispatching::AnalyticsEventArgs<AnalyticsDataDispatching::AnalyticsProgressSyncData>;

    bool Follow();              // the game that runs now; false: it has nothing to tell yet
    void OnItemReceived(const ItemArgs& e);
    void OnPurchaseCurrencyAttempting(const PaymentArgs& e);
    void OnServerProgressSelected(const SyncArgs&) { Accept(); }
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
    bool isStarting = false, isReplaced = true, isAnswerDue = false, isHeartAtStake = false;

    std::deque<std::pair<double, Goods>> latest;   // what he must have by all that was told, and since when
    std::map<std::string, int> goldByReasons;
    std::string told;                              // the latest report
    std::map<std::string, std::map<std::string, double>> deliveries;   // by product and transaction: when
    std::string seen, seenBefore;                  // when he touched something: he may have gone on before he pays
    std::deque<std::pair<double, Lasting>> lasting;

    struct Difference {
        std::string what;
        double since = 0, seen = 0;
    };
    std::map<std::string, Difference> differences;   // on the screen, by their places
    double quietSince = 0, clockAhead = 0;
    Boards boards;
    Engine::Handle<UIPageBase> builtPage;   // a second one like that in view, which nobody sees
};

}  // namespace Corvex
