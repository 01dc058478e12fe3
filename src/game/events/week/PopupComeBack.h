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

// One day of the ladder of gifts.
class ComebackDay : public Engine::Component {
public:
    void Init(int day, CombackCoinState state, int amount);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> selection;
    Engine::Handle<Engine::Text> dayText;
    Engine::Handle<Engine::SceneObject> check, coin;   // the last day has neither, nor an amount
    Engine::Handle<Engine::Text> amountText;
};

// The ladder of gifts: gold on six days, which a video doubles, and a box on the seventh. Nothing opens it while each morning
// has its gift anyway.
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
    void ShowDoubleButton();
    void Grant(Bundle reward, bool isDouble);   // claims the day, too
    void ShowGift(GiftType type);

    std::vector<Engine::Handle<ComebackDay>> days;
    Engine::Handle<Engine::Button> claimButton, doubleButton, claimGiftButton;
    Engine::Handle<Engine::Text> description, goldText, doubledGoldText;
    Engine::Handle<DoubleComebackRewardAdManager> adLoader;

    bool isClaiming = false;
    std::optional<Bundle> today;   // as shown
    Bundle granted;
    AnalyticsDataDispatching::AnalyticsComebackData record;
};

}  // namespace Corvex::Zuzivaz
