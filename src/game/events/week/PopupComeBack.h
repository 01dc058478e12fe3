#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"
#include "game/events/week/DoubleComebackRewardAdManager.h"
#include "game/popups/framework/PopupBase.h"
#include "game/state/events/ComebackSetting.h"

namespace Corvex::Zuzivaz {

enum class CombackCoinState { Past, Today, Future };

// A day in the list of daily gifts.
class ComebackDay : public Engine::Component {
public:
    void Init(int day, CombackCoinState state, int amount);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> selection;
    Engine::Handle<Engine::Text> dayText;
    Engine::Handle<Engine::SceneObject> check, coin;   // null for the last day, like amountText
    Engine::Handle<Engine::Text> amountText;
};

// A series of daily gifts. On the first six days the player gets gold, and can double it by watching a video. On the seventh day
// they get a gift box. At the moment nothing opens this popup, because PopupWelcomeWeek already gives a gift each day.
class PopupComeBack : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::DailyComeback; }

    void OnClaim();
    void OnDouble();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    static ComebackSetting& GetSetting();
    static std::optional<Bundle> GetReward(int day);
    static AnalyticsDataDispatching::AnalyticsComebackData DescribeForAnalytics();
    void ShowDays(int today);
    void ShowDoubleButton();
    void Grant(Bundle reward, bool isDouble);   // grants the gift, and marks the day as claimed
    void ShowGift(GiftType type);

    std::vector<Engine::Handle<ComebackDay>> days;
    Engine::Handle<Engine::Button> claimButton, doubleButton, claimGiftButton;
    Engine::Handle<Engine::Text> description, goldText, doubledGoldText;
    Engine::Handle<DoubleComebackRewardAdManager> adLoader;

    bool isClaiming = false;
    std::optional<Bundle> todaysGift;   // as the popup shows it
    Bundle granted;
    AnalyticsDataDispatching::AnalyticsComebackData analyticsRecord;
};

}  // namespace Corvex::Zuzivaz
