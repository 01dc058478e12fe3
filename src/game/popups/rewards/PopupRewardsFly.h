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

    std::optional<Bundle> bundle;    // the one that flies; or several, each in a row of its own
    std::vector<Bundle> bundles;
    std::vector<Destinations> destinations;                       // of each bundle; none: the counters at the top
    std::vector<std::function<void(GoodType)>> onArriveActions;   // of each bundle, for each icon

    Engine::Vector3 startPosition = {0, 0, 0};                    // in the world
    float flyToTopSpeed = 7, flyToMiddleSpeed = 7;                // world units a second
    int maxShowingItem = 12;                                      // icons of one good
    int lastGold = 0, currentGold = 0;                            // the player's, before and after; none: as the bundles say

    Action onAnimationFinish;       // all bundles lie there
    Action onStartFlyToBottom;      // the first item of a bundle with destinations sets off
    Action onClosing;

    // Buttons on the screen of whoever opens it: the icons wait until one is pressed. A video brings more gold.
    Engine::Handle<Engine::Button> claimNormalReward, claimAdReward;
    Action onPressClaimButton;
    std::function<void(Action rewarded)> onPressAdButton;
    std::optional<Bundle> additionalGoldBundle;
    int additionalGold = 0;

    float bgAlpha = 0;
    bool useBackgroundImage = true;
    bool useOwnAnimateOpen = false;
};

// Lets goods fly from where they were won to whatever counts them. The player has them already.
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

    // What flies together.
    struct Run {
        int inFlight = 0, beforeMid = 0;
        bool playedSound = false;
    };
    using RunRef = std::shared_ptr<Run>;
    struct Way {
        Engine::Vector3 slot;                            // where it rests, or waits for a button
        Engine::Handle<Engine::SceneObject> target;
        bool isToTopPanel = true;
    };

    void Present();
    void Hold();                                   // he has it all; the counters here wait for what flies to them
    Bundle GetGoodsForCounters() const;
    CommandEnumerator MoveOneItem(Bundle bundle);
    CommandEnumerator MoveItemsToObject(int bundleIndex);
    void FlyBySlot(RewardFlyObject& icon, const Way& way, int bundleIndex, int count, RunRef run);
    void ShowCountAtMid(const RewardFlyObject& icon, Engine::Vector3 slot, int count);
    void ArriveAtCounter(const RewardFlyObject& icon);
    void PlayArrivalSound(int iconCount, Run& run);

    // With buttons
    void ListenForClaim();
    void PrepareAdditionalGold();
    CommandEnumerator MoveItemsToSlots(int bundleIndex);
    void WaitAtSlot(RewardFlyObject& icon, Engine::Vector3 slot, int count, RunRef run);
    void OnClaimed();
    void OnAdClaimed();
    CommandEnumerator AnimateRewardsToFinalLocations(Icons icons, bool lastRewardsAnimated);
    CommandEnumerator UpdateRewardsOnAdWatch();
    void CountInAdditionalGold(Engine::Handle<ItemAmountText> total, Engine::Vector3 place, int initialMoney);

    bool HasDestinations(int bundleIndex) const;         // else its goods fly to the counters at the top
    int GetIconCount(GoodType type, int count) const;
    Engine::Handle<Engine::SceneObject> GetTopAnchor(GoodType type) const;
    Engine::Vector3 GetWorldPos(int index, int max, bool bottom) const;
    Way FindWay(int bundleIndex, GoodType type, int slotIndex) const;
    RewardFlyObject& CreateIcon(GoodType type);
    RewardFlyObject& SendIcon(GoodType type, int number, int iconCount, const Way& way, Run& run);
    ItemAmountText& CreateText(const Engine::Handle<ItemAmountText>& original, Engine::Vector3 place);
    void PlayPanel(std::string_view state);

    Engine::Handle<RewardFlyObject> itemCreator;
    Engine::Handle<InterfaceCurrency> goldCurrency;
    Engine::Handle<IHeartsCounter> heartCurrency;
    Engine::Handle<ItemAmountText> itemAmountText, additionalItemAmountText;
    Engine::Handle<Engine::SceneObject> coinPositionOnTop, heartsPositionOnTop;
    Engine::Handle<Engine::Transform> middleScreenPoint, bottomScreenPoint;
    Engine::Handle<Engine::Animator> topPanel;           // the counters, which come and go with what flies to them

    std::shared_ptr<PopupRewardsFlyData> puData;
    std::map<GoodType, CommandLibrary::Token> onHold;
    CommandLibrary::Token haste;                         // unless the icons wait for him
    Icons waitingIcons, additionalGoldIcons;
    Engine::Handle<ItemAmountText> goldText;             // beside the gold that waits
    bool isClaimed = true;
    bool adRewardClaimed = false;
    bool normalRewardHasGold = false;                    // or the video's gold has an icon of its own
};

}  // namespace Corvex::Zuzivaz
