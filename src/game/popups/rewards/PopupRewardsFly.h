#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/IHeartsCounter.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/popups/rewards/RewardFlyObject.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

struct PopupRewardsFlyData : PopupDataBase {
    using Destinations = std::map<GoodType, Engine::Handle<Engine::SceneObject>>;
    using Action = std::function<void()>;

    // Set either `bundle` or `bundles`. Each element of `bundles` gets its own row.
    std::optional<Bundle> bundle;
    std::vector<Bundle> bundles;
    std::vector<Destinations> destinations;                       // for each bundle; if empty, the goods fly to the top counters
    // For each bundle; called for each icon that arrives. If claimButton is set, all actions are called for each icon that
    // arrives at one of the `destinations`, and none for icons that arrive at a counter.
    std::vector<std::function<void(GoodType)>> onArriveActions;

    Engine::Vector3 startPosition = {0, 0, 0};                    // world coordinates
    float flyToTopSpeed = 7, flyToMiddleSpeed = 7;                // world units per second
    int maxShowingItem = 12;                                      // maximum number of icons for each good
    // The player's gold before and after the reward. Leave both at 0 if the bundles already contain the gold.
    int lastGold = 0, currentGold = 0;

    // Called when all icons of `bundles` have arrived at their counters, or at the places where they stay until the player
    // claims them. Not called for a single `bundle`.
    Action onAnimationFinish;
    // Called for each good that flies to one of the `destinations`, but only if claimButton is set.
    Action onFlyToDestination;
    Action onClosing;

    // Buttons on the screen that opens this popup. If claimButton is set, the icons wait until the player presses
    // one of the two buttons. claimWithVideoButton shows a video ad, which adds more gold to the reward.
    Engine::Handle<Engine::Button> claimButton, claimWithVideoButton;
    Action onPressClaimButton;
    std::function<void(Action rewarded)> onPressAdButton;
    std::optional<Bundle> additionalGoldBundle;   // the gold from the video ad; each good in it gets an icon
    int additionalGold = 0;

    float bgAlpha = 0;
    bool useBackgroundImage = true;
    bool useOwnAnimateOpen = false;
};

// Shows how goods fly from the place where they were won to their counters. This popup doesn't grant the goods.
class PopupRewardsFly : public PopupBase {
public:
    float GetBgAlpha() const override { return puData ? puData->bgAlpha : 0; }
    bool GetUseBackgroundImage() const override { return !puData || puData->useBackgroundImage; }
    bool GetUseOwnAnimateOpen() const override { return puData && puData->useOwnAnimateOpen; }
    bool GetPlayOpenSound() const override { return false; }
    bool GetPlayCloseSound() const override { return false; }
    void OnUseOwnAnimateOpen() override;
    void OnLeaving() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnFadedIn() override;
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    SoundEffectType flySound{}, landSound{}, countSound{};

private:
    using CommandDelegate = CommandLibrary::CommandDelegate;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;
    using Icons = std::vector<Engine::Handle<RewardFlyObject>>;
    using Legs = std::vector<RewardFlyObject::Leg>;   // the parts of a flight, with a pause after each but the last

    // The state of a group of icons that fly together.
    struct FlightGroup {
        int iconsBeforePause = 0;       // icons that haven't reached the place where they pause
        int iconsBeforeTarget = 0;      // icons that haven't reached their target yet
        bool hasPlayedSound = false;   // only the first icon that arrives plays a sound
    };
    using FlightGroupRef = std::shared_ptr<FlightGroup>;
    struct Route {
        Engine::Vector3 pausePosition;                   // where the icon pauses, or stays until the player claims it
        Engine::Handle<Engine::SceneObject> target;
        bool isToCounter = true;
    };

    void Present();
    CommandEnumerator FlyOneAfterAnother();
    CommandEnumerator FlyWhenClaimed();
    void HideFromCounters();                        // until the goods arrive there
    Bundle GetGoodsForCounters() const;
    CommandEnumerator FlyToCounters(Bundle bundle);
    void FlyToCounter(GoodType type, const Legs& legs, double pause, int iconCount, FlightGroupRef group);
    CommandEnumerator FlyBundle(int bundleIndex);
    void FlyWithPause(RewardFlyObject& icon, const Route& route, int bundleIndex, FlightGroupRef group);
    void ShowAmountDuringPause(const RewardFlyObject& icon, Engine::Vector3 place);
    void ArriveAtCounter(const RewardFlyObject& icon);
    void PlayArrivalSoundOnce(int iconCount, FlightGroup& group);

    // Rewards that the player has to claim
    void ListenForClaim();
    void CreateIconsOfVideoGold();
    CommandEnumerator ShowBundleToClaim(int bundleIndex);
    void SendTo(Engine::Vector3 place, RewardFlyObject& icon, FlightGroupRef group);
    void ShowWaitingAmount(RewardFlyObject& icon, Engine::Vector3 place);
    void DisappearAtDestination(RewardFlyObject& icon);
    void OnClaimed();
    void OnAdClaimed();
    void OfferFastForwardSoon();
    CommandEnumerator SendToCounters(Icons icons);
    CommandEnumerator AddGoldOfVideo();
    void MoveLeftToMakeRoom(const Icons& icons);
    void ShowGoldOfVideo(const Icons& goldIcons);
    void CountInAdditionalGold(Engine::Handle<ItemAmountText> total, Engine::Vector3 place, int goldBefore);

    bool HasDestinations(int bundleIndex) const;         // if false, the goods fly to the counters at the top
    int GetIconCount(GoodType type, int count) const;
    Engine::Handle<Engine::SceneObject> GetTopAnchor(GoodType type) const;
    Engine::Vector3 GetPausePosition(int index, int goodCount, bool isAtBottom) const;
    Route FindRoute(int bundleIndex, GoodType type, int goodIndex) const;
    RewardFlyObject& CreateIcon(GoodType type);
    // Creates the next icon of a good, which the caller then has to move. `shownAmount` is 0 if another icon shows the amount.
    RewardFlyObject& AddIcon(GoodType type, int shownAmount, int iconCount, const Route& route, FlightGroup& group);
    ItemAmountText& CreateText(const Engine::Handle<ItemAmountText>& original, Engine::Vector3 place);
    void PlayCounterPanel(std::string_view state);

    Engine::Handle<RewardFlyObject> itemCreator;
    Engine::Handle<InterfaceCurrency> goldCurrency;
    Engine::Handle<IHeartsCounter> heartCurrency;
    Engine::Handle<ItemAmountText> itemAmountText, additionalItemAmountText;
    Engine::Handle<Engine::SceneObject> coinPositionOnTop, heartsPositionOnTop;
    Engine::Handle<Engine::Transform> middleScreenPoint, bottomScreenPoint;
    Engine::Handle<Engine::Animator> topPanel;           // moves the counters in and out; null if they are always visible

    std::shared_ptr<PopupRewardsFlyData> puData;
    std::map<GoodType, CommandLibrary::Token> uncountedGoods;   // each token keeps a good off its counter as long as it exists
    CommandLibrary::Token fastForward;                   // taps speed up the flights; null while the icons wait to be claimed
    Icons waitingIcons, videoGoldIcons;
    Engine::Handle<ItemAmountText> goldText;             // the amount next to the waiting gold
    bool mustBeClaimed = false;                          // the player must press a button before they get the reward
    bool hasClaimedRewardArrived = false;
    bool adRewardClaimed = false;
    // True if the gold from a video ad is added to gold that the reward contains. Otherwise, it gets an icon of its own.
    bool rewardContainsGold = false;
};

}  // namespace Corvex::Zuzivaz
