#include "game/popups/rewards/PopupRewardsFly.h"

#include "engine/animation/Animator.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupFastForward.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Engine::Handle;
using Engine::Vector3;
using Popup::PopupManager;
using Kind = ItemAmountText::Kind;

REGISTER_COMPONENT(PopupRewardsFly)

namespace {

// On their way, icons pause side by side, so that the player can see what they have won.
constexpr float distanceInRow = 110;
constexpr float rowHeight = 200;                 // above the start of the flight, if the template has no place for the row
constexpr double secondsBetweenIcons = 0.1;
constexpr double pauseDuration = 1.5;            // all durations are in seconds
constexpr double pauseWithAdditionalGold = 4;    // long enough for the gold to count up
constexpr double textTimeWithAdditionalGold = 4.3;
constexpr double pausePerGood = 0.6;
constexpr double closingDelay = 0.6;
constexpr double bonusRiseDuration = 0.8;
constexpr float roomForGold = 0.5f;              // in world units
constexpr int particlesOfArrival = 35;
constexpr int maxCountFrames = 4 * 60;

bool IsHeart(GoodType type) { return type == GoodType::Heart || type == GoodType::UnlimitedHeart; }
Kind GetKind(GoodType type) { return GoodAssets::IsDurationItem(type) ? Kind::Minutes : Kind::Count; }

void Call(const std::function<void()>& action) {
    if (action) action();
}

}  // namespace

void PopupRewardsFly::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, itemCreator, goldCurrency, heartCurrency, itemAmountText, additionalItemAmountText, coinPositionOnTop,
                heartsPositionOnTop, middleScreenPoint, bottomScreenPoint, topPanel, flySound, landSound, countSound);
}

void PopupRewardsFly::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(goldCurrency, heartCurrency, itemCreator, coinPositionOnTop, heartsPositionOnTop);
}

void PopupRewardsFly::UpdatePopup(const PopupData& newData) {
    puData = Expect<PopupRewardsFlyData>(newData);
    if (!puData) throw std::invalid_argument("PopupRewardsFly was opened without PopupRewardsFlyData");
    adRewardClaimed = rewardContainsGold = false;
    mustBeClaimed = static_cast<bool>(puData->claimButton);   // the icons wait until the player presses that button
    hasClaimedRewardArrived = false;
}

// Called when the popup appears. The icons of a reward will soon fly to the counters at the top of the screen. Until then, the
// counters show what the player had without the reward.
void PopupRewardsFly::OnEnable() {
    PopupBase::OnEnable();
    // Usually, the player owns the reward already. Only if they have to claim it with a button, they don't own it yet.
    if (!mustBeClaimed) HideFromCounters();
    const int goldWithoutReward = GetPlayer().GetConsumables().GetGold() - goldCurrency->GetOnHold();
    // This replaces the number from the last time the popup was open.
    goldCurrency->HardSetCurrency(std::max(goldWithoutReward, 0), /*stopCounting=*/true);
}

// Removes all icons and texts, because the popup will be reused.
void PopupRewardsFly::OnDisable() {
    constexpr bool withInactive = true;
    for (const auto& icon : GetComponentsInChildren<RewardFlyObject>(withInactive)) icon->GetObject().Destroy();
    for (const auto& text : GetComponentsInChildren<ItemAmountText>(withInactive)) text->GetObject().Destroy();
    waitingIcons.clear();
    videoGoldIcons.clear();
    uncountedGoods.clear();
    fastForward = nullptr;
    PopupBase::OnDisable();
}

// Starts the flights immediately, while the counters are still moving in.
void PopupRewardsFly::OnUseOwnAnimateOpen() {
    GetComponent<Engine::Animator>()->Play("MoveIn");
    Present();
}

void PopupRewardsFly::OnLeaving() {
    PopupBase::OnLeaving();
    if (GetUseOwnAnimateOpen()) GetComponent<Engine::Animator>()->Play("MoveOut");
}

void PopupRewardsFly::OnFadedIn() {
    if (puData && !puData->useOwnAnimateOpen) Present();
}

// Shows how the goods of a reward fly to their counters, and then closes the popup.
void PopupRewardsFly::Present() {
    // A tap speeds up the animation. But if the player has to claim the reward, taps are for the buttons.
    if (!mustBeClaimed) fastForward = OfferFastForward(*this);
    CommandEnumerator animation;
    if (puData->bundle) {   // the code that has opened the popup sets either `bundle` or `bundles`
        animation = FlyToCounters(*puData->bundle);
    } else {
        animation = mustBeClaimed ? FlyWhenClaimed() : FlyOneAfterAnother();
    }
    const auto close = [this, onClosing = puData->onClosing] {
        fastForward = nullptr;   // the popup fades out at normal speed
        // Runs on PopupManager, because commands of this popup stop when it closes.
        Commands::RunOn(Commands::Delayed(closingDelay, [onClosing] { Call(onClosing); }), PopupManager::GetInstance());
        ClosePopup();
    };
    Commands::RunOn(Commands::Sequence(std::move(animation), Commands::Do(close)), *this);
}

CommandEnumerator PopupRewardsFly::FlyOneAfterAnother() {
    for (int i = 0; i < std::ssize(puData->bundles); ++i) co_yield FlyBundle(i);
    Call(puData->onAnimationFinish);
}

// Shows a reward that the player has to claim. Its icons fly to the middle of the screen, and wait there. When the player taps a
// button, they fly on to the counters at the top.
CommandEnumerator PopupRewardsFly::FlyWhenClaimed() {
    CommandLibrary::CommandList flights;
    for (int i = 0; i < std::ssize(puData->bundles); ++i) flights.push_back(ShowBundleToClaim(i));
    co_yield Commands::Parallel(std::move(flights));
    CreateIconsOfVideoGold();          // for players who choose the second button: it shows a video ad, and adds gold to the reward
    Call(puData->onAnimationFinish);   // shows the buttons
    if (waitingIcons.empty()) co_return;   // the reward is empty
    ListenForClaim();
    co_yield Commands::WaitWhile([this] { return !hasClaimedRewardArrived; });
}

// --- Icons

int PopupRewardsFly::GetIconCount(GoodType type, int count) const {
    return GoodAssets::IsDurationItem(type) ? std::min(count, 1) : std::min(count, puData->maxShowingItem);
}

Handle<Engine::SceneObject> PopupRewardsFly::GetTopAnchor(GoodType type) const {
    return IsHeart(type) ? heartsPositionOnTop : coinPositionOnTop;
}

// Before the goods of a reward fly to their counters, they pause in a row, so that the player sees what they have won. Returns the
// place of the good with this index. The row is in the middle or at the bottom of the screen.
Vector3 PopupRewardsFly::GetPausePosition(int index, int goodCount, bool isAtBottom) const {
    const float middleIndex = static_cast<float>(goodCount - 1) * 0.5f;
    const float offsetX = (static_cast<float>(index) - middleIndex) * distanceInRow;
    const auto& anchor = isAtBottom ? bottomScreenPoint : middleScreenPoint;
    // A template without such a point gets the row above the place where the icons appear.
    if (!anchor) return puData->startPosition + GetTransform().TransformVector({offsetX, rowHeight, 0});
    return anchor->GetPosition() + GetTransform().TransformVector({offsetX, 0, 0});
}

// Creates the icon of a good at the place where the player has won it.
RewardFlyObject& PopupRewardsFly::CreateIcon(GoodType type) {
    RewardFlyObject& icon = Engine::SceneObject::Instantiate(itemCreator, &GetTransform());
    icon.GetItemCreator()->CreateReward(type, /*amount=*/0, {.showGlow = true});   // 0 hides the number
    icon.GetTransform().SetPosition(puData->startPosition);
    return icon;
}

ItemAmountText& PopupRewardsFly::CreateText(const Handle<ItemAmountText>& original, Vector3 place) {
    ItemAmountText& text = Engine::SceneObject::Instantiate(original, &GetTransform());
    text.GetTransform().SetPosition(place);
    return text;
}

// Moves the counters onto the screen ("MoveIn") or off it ("MoveOut"). Does nothing in templates that always show them.
void PopupRewardsFly::PlayCounterPanel(std::string_view state) {
    if (topPanel) topPanel->Play(state);
}

// --- Counters

// Returns the goods that fly to the counters at the top. Goods with a destination of their own aren't part of it.
Bundle PopupRewardsFly::GetGoodsForCounters() const {
    Bundle flying = puData->bundle.value_or(Bundle());   // empty if the reward consists of several bundles
    for (int i = 0; i < std::ssize(puData->bundles); ++i) {
        if (!HasDestinations(i)) flying.AddGoods(puData->bundles[i]);
    }
    // Instead of putting gold into a bundle, callers can pass how much gold the player had before the reward, and has now.
    const int wonGold = puData->currentGold - puData->lastGold;
    if (wonGold > 0) flying.Set(GoodType::Gold, wonGold);
    return flying;
}

// The player already owns the goods of the reward. But the counters at the top of the screen must leave them out until the icons
// arrive there. Hold() returns a token that does this as long as it exists. ArriveAtCounter() releases the tokens.
void PopupRewardsFly::HideFromCounters() {
    const Bundle flying = GetGoodsForCounters();
    for (const GoodType type : {GoodType::Heart, GoodType::UnlimitedHeart}) {   // hearts are lives
        if (flying[type] > 0) uncountedGoods[type] = heartCurrency->Hold(type, flying[type]);
    }
    const int goldOfVideo = adRewardClaimed ? puData->additionalGold : 0;   // the player has watched an ad to get more gold
    const int gold = flying[GoodType::Gold] + goldOfVideo;
    if (gold > 0) uncountedGoods[GoodType::Gold] = goldCurrency->Hold(gold);
    if (puData->bundle) puData->bundle->MarkAsSeen();   // releases other tokens, which have done the same until now
}

// Called when an icon has reached the top of the screen. There is a counter for lives, and one for gold. All other goods, such as
// power-ups, fly to the gold counter, too, but don't change its number.
void PopupRewardsFly::ArriveAtCounter(const RewardFlyObject& icon) {
    const GoodType type = icon.GetGoodType();
    // The counter has left out this good until now. Several icons can stand for the same good, for example for 50 gold. When the
    // first of them arrives, the counter includes the whole amount.
    const bool isFirstOfGood = uncountedGoods.contains(type);
    uncountedGoods.erase(type);
    if (IsHeart(type)) {
        goldCurrency->EmitHeartParticles(particlesOfArrival);   // they appear at the counter for lives, which updates itself
        return;
    }
    // Starts to count now. If the gold counter noticed the new amount by itself, it would also play a sound.
    if (isFirstOfGood) goldCurrency->OnCurrencyChanged(/*waitTime=*/0.01, /*playSound=*/false);
    goldCurrency->EmitParticles(particlesOfArrival);
}

// Only plays one sound for all icons that fly together. It depends on their number.
void PopupRewardsFly::PlayArrivalSoundOnce(int iconCount, FlightGroup& group) {
    if (group.hasPlayedSound) return;
    group.hasPlayedSound = true;
    SoundEffectType sound = countSound;
    if (iconCount < 10) sound = SoundEffectType::AddCoin;
    if (iconCount == 1) sound = landSound;
    AudioController::GetInstance().PlayAudio(sound);
}

// --- One bundle

// Shows a reward that is a single bundle: for each good, several icons fly to its counter at the top of the screen. On their way,
// they pause above the place where they started, so that the player sees them. (If a reward has several bundles, FlyBundle() shows
// each of them, together with the amounts.)
CommandEnumerator PopupRewardsFly::FlyToCounters(Bundle bundle) {
    const auto group = std::make_shared<FlightGroup>();   // counts the icons that are still on their way
    const Vector3 pausePosition = puData->startPosition + GetTransform().TransformVector({0, rowHeight, 0});
    // The more kinds of goods the reward contains, the longer the player can look at each of them.
    const double pause = pausePerGood * static_cast<double>(bundle.goods.size());
    for (auto& [type, count] : bundle.goods) {
        const Vector3 counterPosition = GetTopAnchor(type)->GetTransform().GetPosition();
        const Legs legs = {{pausePosition, puData->flyToMiddleSpeed}, {counterPosition, puData->flyToTopSpeed}};
        const int iconCount = GetIconCount(type, count);
        for (int i = 0; i < iconCount; ++i) {
            FlyToCounter(type, legs, pause, iconCount, group);
            co_yield Commands::WaitForSeconds(secondsBetweenIcons);
        }
        co_yield Commands::WaitForSeconds(1);   // before the next good follows
    }
    co_yield Commands::WaitWhile([group] { return group->iconsBeforeTarget > 0; });
    co_yield Commands::WaitWhile([this] { return goldCurrency->IsCounting(); }, maxCountFrames);
    co_yield Commands::WaitForSeconds(0.5);
}

// Creates one of the icons of a good, and lets it fly to the good's counter. It pauses between the legs of its flight.
void PopupRewardsFly::FlyToCounter(GoodType type, const Legs& legs, double pause, int iconCount, FlightGroupRef group) {
    ++group->iconsBeforeTarget;
    AudioController::GetInstance().PlayAudio(flySound);
    CreateIcon(type).FlyTo(legs, pause, [this, group, iconCount](RewardFlyObject& arrived) {
        --group->iconsBeforeTarget;
        ArriveAtCounter(arrived);
        PlayArrivalSoundOnce(iconCount, *group);
    });
}

// --- Several bundles

bool PopupRewardsFly::HasDestinations(int bundleIndex) const {
    return bundleIndex < std::ssize(puData->destinations) && !puData->destinations[bundleIndex].empty();
}

// Usually, the goods of a reward fly to the counters at the top of the screen. But a bundle can have other destinations, for
// example if its goods are added to a later gift. Returns the target for the icons of this good, and the place where they pause on
// their way. All goods of the bundle pause in a row, in which `goodIndex` is the place of this good.
PopupRewardsFly::Route PopupRewardsFly::FindRoute(int bundleIndex, GoodType type, int goodIndex) const {
    const int goodCount = static_cast<int>(std::ssize(puData->bundles[bundleIndex].goods));
    const bool hasDestinations = HasDestinations(bundleIndex);
    const Vector3 pausePosition = GetPausePosition(goodIndex, goodCount, /*isAtBottom=*/hasDestinations);
    const Handle<Engine::SceneObject> counter = GetTopAnchor(type);
    if (!hasDestinations) return {pausePosition, counter, /*isToCounter=*/true};

    const auto& destinations = puData->destinations[bundleIndex];
    const auto own = destinations.find(type);
    // Each good should have a destination. If it is missing, the good flies to its counter, but isn't counted there.
    return {pausePosition, own != destinations.end() ? own->second : counter, /*isToCounter=*/false};
}

// Creates one of the `iconCount` icons of a good, at the place where the player has won it. The caller then lets it fly: first to a
// place where it pauses, and then to its target. `group` counts the icons that haven't reached these places yet.
RewardFlyObject& PopupRewardsFly::AddIcon(GoodType type, int shownAmount, int iconCount, const Route& route,
                                          FlightGroup& group) {
    RewardFlyObject& icon = CreateIcon(type);
    icon.shownAmount = shownAmount;
    icon.info = {iconCount, route.target, route.isToCounter};
    // The player may get additional gold, for example for watching a video ad. If the reward already contains gold, the number next
    // to this gold then counts up. Otherwise, the additional gold gets an icon of its own: see CreateIconsOfVideoGold().
    icon.hasAdditionalGold = type == GoodType::Gold && route.isToCounter && puData->additionalGold > 0;
    if (icon.hasAdditionalGold) rewardContainsGold = true;
    ++group.iconsBeforePause;
    ++group.iconsBeforeTarget;
    AudioController::GetInstance().PlayAudio(flySound);
    return icon;
}

// Shows one of several bundles of a reward. For each good, several icons fly to its counter at the top of the screen, or to another
// destination. On their way, they pause in a row, so that the player sees what they have won.
CommandEnumerator PopupRewardsFly::FlyBundle(int bundleIndex) {
    const Bundle bundle = puData->bundles[bundleIndex];
    const auto group = std::make_shared<FlightGroup>();   // counts the icons that are still on their way
    int goodIndex = 0;
    for (auto& [type, count] : bundle.goods) {
        const Route route = FindRoute(bundleIndex, type, goodIndex);
        ++goodIndex;
        const int iconCount = GetIconCount(type, count);
        for (int i = 0; i < iconCount; ++i) {
            const int shownAmount = i == 0 ? count : 0;   // only the first icon shows the amount
            RewardFlyObject& icon = AddIcon(type, shownAmount, iconCount, route, *group);
            FlyWithPause(icon, route, bundleIndex, group);
            co_yield Commands::WaitForSeconds(secondsBetweenIcons);
        }
    }
    co_yield Commands::WaitWhile([group] { return group->iconsBeforePause > 0; });
    // All icons now fly on to their targets. If these are the counters, they must be on the screen. Usually, they have moved in
    // together with the popup. But with `useOwnAnimateOpen`, they only appear now.
    const bool mustShowCounters = !HasDestinations(bundleIndex) && puData->useOwnAnimateOpen;
    if (mustShowCounters) PlayCounterPanel("MoveIn");
    co_yield Commands::WaitWhile([group] { return group->iconsBeforeTarget > 0; });
    co_yield Commands::WaitForSeconds(0.2);
    if (mustShowCounters) PlayCounterPanel("MoveOut");
    co_yield Commands::WaitForSeconds(0.5);
}

// Moves an icon to the place where it pauses next to its amount, and then to its target.
void PopupRewardsFly::FlyWithPause(RewardFlyObject& icon, const Route& route, int bundleIndex, FlightGroupRef group) {
    const auto pause = [this, group, place = route.pausePosition](RewardFlyObject& arrived) {
        --group->iconsBeforePause;
        if (arrived.shownAmount > 0) ShowAmountDuringPause(arrived, place);
    };
    const auto arrive = [this, group, bundleIndex](RewardFlyObject& arrived) {
        --group->iconsBeforeTarget;
        if (arrived.info.isToCounter) ArriveAtCounter(arrived);
        PlayArrivalSoundOnce(arrived.info.iconCount, *group);
        if (bundleIndex >= std::ssize(puData->onArriveActions)) return;   // this bundle has no action
        if (const auto& action = puData->onArriveActions[bundleIndex]) action(arrived.GetGoodType());
    };
    icon.FlyToObject(route.target, {.midPos = route.pausePosition,
                                    .speedToMid = puData->flyToMiddleSpeed,
                                    .speedToObject = puData->flyToTopSpeed,
                                    .waitInterval = icon.hasAdditionalGold ? pauseWithAdditionalGold : pauseDuration,
                                    .onArriveMid = pause,
                                    .afterAnimation = arrive});
}

// Shows the amount while the icons pause. The amount of gold can include additional gold. Then the number starts without it, and
// counts up to the whole amount after 1.5 seconds.
void PopupRewardsFly::ShowAmountDuringPause(const RewardFlyObject& icon, Vector3 place) {
    ItemAmountText& text = CreateText(itemAmountText, place);
    if (!icon.hasAdditionalGold) return text.Show(icon.shownAmount, GetKind(icon.GetGoodType()), pauseDuration);
    const int goldBefore = icon.shownAmount - puData->additionalGold;
    text.Show(goldBefore, Kind::Count, textTimeWithAdditionalGold);
    Commands::RunOn(Commands::Delayed(1.5, [this, text = Handle(text), place, goldBefore] {
                        CountInAdditionalGold(text, place, goldBefore);
                    }),
                    *this);
}

// --- Rewards that the player has to claim

// Shows a part of a reward that the player has to claim with a button. Usually, its icons fly to the middle of the screen, and wait
// there in a row. But some goods are only added to a later gift. Their icons fly directly to this gift, which is their destination.
CommandEnumerator PopupRewardsFly::ShowBundleToClaim(int bundleIndex) {
    const Bundle bundle = puData->bundles[bundleIndex];
    const auto group = std::make_shared<FlightGroup>();   // counts the icons that haven't arrived yet
    const bool hasDestinations = HasDestinations(bundleIndex);
    int goodIndex = 0;
    for (auto& [type, count] : bundle.goods) {
        const Route route = FindRoute(bundleIndex, type, goodIndex);
        ++goodIndex;
        const Vector3 place = hasDestinations ? route.target->GetTransform().GetPosition() : route.pausePosition;
        if (hasDestinations) {
            Call(puData->onFlyToDestination);   // lets the destination prepare for the icons
            co_yield Commands::WaitForSeconds(0.3);
        }
        const int iconCount = GetIconCount(type, count);
        for (int i = 0; i < iconCount; ++i) {
            const int shownAmount = i == 0 ? count : 0;   // only the first icon shows the amount
            RewardFlyObject& icon = AddIcon(type, shownAmount, iconCount, route, *group);
            SendTo(place, icon, group);
            co_yield Commands::WaitForSeconds(secondsBetweenIcons);
        }
    }
    co_yield Commands::WaitWhile([group] { return group->iconsBeforePause > 0; });
}

// Lets an icon fly to `place`. Most icons then wait there until the player claims the reward, and fly on to a counter. But if the
// good isn't for a counter, `place` is already its destination, and the icon disappears there.
void PopupRewardsFly::SendTo(Vector3 place, RewardFlyObject& icon, FlightGroupRef group) {
    waitingIcons.push_back(icon);
    icon.FlyToMidpoint(place, puData->flyToMiddleSpeed, [=, this](RewardFlyObject& arrived) {
        --group->iconsBeforePause;
        if (arrived.info.isToCounter) {
            ShowWaitingAmount(arrived, place);
        } else {
            DisappearAtDestination(arrived);
        }
    });
}

// Shows, for example, "x3" next to an icon that waits until the player claims the reward.
void PopupRewardsFly::ShowWaitingAmount(RewardFlyObject& icon, Vector3 place) {
    if (icon.shownAmount <= 0) return;   // another icon of the same good shows the amount
    icon.amountText = CreateText(itemAmountText, place);
    icon.amountText->Show(icon.shownAmount, GetKind(icon.GetGoodType()), pauseDuration, /*stayVisible=*/true);
    if (icon.hasAdditionalGold) goldText = icon.amountText;   // counts up if the player watches a video ad to get more gold
}

// Hides an icon that has reached a destination other than a counter, for example a later gift, and lets the destination react.
void PopupRewardsFly::DisappearAtDestination(RewardFlyObject& icon) {
    icon.GetItemCreator()->SetAlpha(0);
    icon.StopParticles();
    for (const auto& action : puData->onArriveActions) {   // all of them, whichever bundle the icon belongs to
        if (action) action(icon.GetGoodType());
    }
}

// The player can add gold to the reward by watching a video ad. Creates an icon for this gold, which is hidden until then. The
// configuration can also add other goods to the gold. These get an icon, too.
void PopupRewardsFly::CreateIconsOfVideoGold() {
    const bool canAddGold = puData->claimWithVideoButton && puData->additionalGoldBundle;
    if (!canAddGold || rewardContainsGold) return;   // gold needs no second icon: its number will count up instead
    const auto& goods = puData->additionalGoldBundle->goods;
    for (auto& [type, count] : goods) {
        RewardFlyObject& icon = CreateIcon(type);
        icon.GetObject().SetActive(false);
        icon.info = {.iconCount = static_cast<int>(std::ssize(goods)), .finalTarget = coinPositionOnTop, .isToCounter = true};
        icon.hasAdditionalGold = true;
        const bool isFirst = videoGoldIcons.empty();
        icon.shownAmount = isFirst ? puData->additionalGold : 0;   // only the number next to the first icon will count up
        videoGoldIcons.push_back(icon);
    }
}

// The player can take the reward as it is, or watch a video ad to get more gold.
void PopupRewardsFly::ListenForClaim() {
    if (puData->claimButton) puData->claimButton->clicked.Add(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimWithVideoButton) puData->claimWithVideoButton->clicked.Add(this, &PopupRewardsFly::OnAdClaimed);
}

// Called when the player taps the button that claims the reward. (A second button would first show a video ad, and add gold.) The
// icons of the reward have waited for this. Now they fly to the counters at the top of the screen.
void PopupRewardsFly::OnClaimed() {
    puData->claimButton->clicked.Remove(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimWithVideoButton) puData->claimWithVideoButton->clicked.Remove(this, &PopupRewardsFly::OnAdClaimed);
    OfferFastForwardSoon();
    const auto finish = [this] { hasClaimedRewardArrived = true; };   // the popup then closes
    Commands::RunOn(Commands::Sequence(SendToCounters(std::exchange(waitingIcons, {})), Commands::Do(finish)), *this);
    HideFromCounters();   // the counters only include the reward when the icons arrive there
    Call(puData->onPressClaimButton);
}

// The player wants to add gold to the reward by watching a video ad. If they don't, they can still take the reward as it is.
void PopupRewardsFly::OnAdClaimed() {
    puData->claimWithVideoButton->clicked.Remove(this, &PopupRewardsFly::OnAdClaimed);
    if (!puData->onPressAdButton) return;
    const auto onVideoWatched = [self = Handle(this), data = puData] {
        const bool isStillWaiting = self && self->puData == data && !self->waitingIcons.empty();
        if (!isStillWaiting) return;
        self->adRewardClaimed = true;
        data->claimButton->clicked.Remove(self.Get(), &PopupRewardsFly::OnClaimed);
        self->OfferFastForwardSoon();
        self->HideFromCounters();   // the player gets the reward now, but the counters only include it when the icons arrive
        Commands::RunOn(self->AddGoldOfVideo(), *self);
    };
    puData->onPressAdButton(onVideoWatched);
}

// Called when the player has claimed the reward. The buttons don't need taps any more, so these speed up the flight. But the second
// tap of a double tap on a button doesn't.
void PopupRewardsFly::OfferFastForwardSoon() {
    Commands::RunOn(Commands::Delayed(0.5, [this] { fastForward = OfferFastForward(*this); }), *this);
}

// Called when the player has watched a video ad to get more gold. First shows how this gold is added to the reward, which waits in
// the middle of the screen. Then lets everything fly to the counters at the top.
CommandEnumerator PopupRewardsFly::AddGoldOfVideo() {
    const Icons rewardIcons = std::exchange(waitingIcons, {});
    if (rewardContainsGold) {   // the number next to that gold counts up
        const int goldBefore = GetGoodsForCounters()[GoodType::Gold];
        CountInAdditionalGold(goldText, goldText->GetTransform().GetPosition(), goldBefore);
        co_yield Commands::WaitForSeconds(1.3);
    } else {   // the gold appears next to the other goods, and flies to its counter first
        const Icons goldIcons = std::exchange(videoGoldIcons, {});
        MoveLeftToMakeRoom(rewardIcons);
        co_yield Commands::WaitForSeconds(0.5);
        ShowGoldOfVideo(goldIcons);
        co_yield Commands::WaitForSeconds(0.5);
        Commands::RunOn(SendToCounters(goldIcons), *this);
        co_yield Commands::WaitForSeconds(0.5);
    }
    co_yield SendToCounters(rewardIcons);
    hasClaimedRewardArrived = true;   // the popup then closes
}

void PopupRewardsFly::MoveLeftToMakeRoom(const Icons& icons) {
    for (const auto& icon : icons) {
        const Vector3 place = icon->GetTransform().GetPosition() - Vector3(roomForGold, 0, 0);
        icon->GetTransform().SetPosition(place);
        if (icon->amountText) icon->amountText->GetTransform().SetPosition(place);
    }
}

// Called when the player has watched a video ad to get more gold. Shows this gold next to the other goods of the reward, usually
// with one icon. (If the configuration adds other goods to the gold, their icons appear at the same place, with the same number.)
void PopupRewardsFly::ShowGoldOfVideo(const Icons& goldIcons) {
    // The last good of the row has moved to the left, so the gold gets its place.
    const int goodCount = puData->bundles.empty() ? 1 : static_cast<int>(std::ssize(puData->bundles.front().goods));
    const Vector3 place = GetPausePosition(goodCount - 1, goodCount, /*isAtBottom=*/false);
    for (const auto& icon : goldIcons) {
        icon->GetObject().SetActive(true);
        icon->PlayBounceAnimation();
        icon->GetTransform().SetPosition(place);
        icon->amountText = CreateText(itemAmountText, place);
        icon->amountText->Show(puData->additionalGold, Kind::Count, pauseDuration, /*stayVisible=*/true);
        icon->PlayIncreaseParticles();
        // The number next to the first icon doesn't appear at once, but counts up from 0.
        const bool mustCountUp = icon->shownAmount > 0;
        if (mustCountUp) CountInAdditionalGold(icon->amountText, place, /*goldBefore=*/0);
    }
}

// Shows the additional gold next to the reward, and lets the displayed total count up from goldBefore.
void PopupRewardsFly::CountInAdditionalGold(Handle<ItemAmountText> total, Vector3 place, int goldBefore) {
    const int added = puData->additionalGold;
    ItemAmountText& bonus = CreateText(additionalItemAmountText, place);
    bonus.Show(added, Kind::AdditionalGold, pauseDuration);
    // ChangeTo() reads the first value once, and then only writes.
    const auto getFirstValue = [goldBefore] { return goldBefore; };
    const auto showValue = [total](int value) {
        if (total) total->GetAmountText()->SetText(ItemAmountText::Format(value, Kind::Count));
    };
    Commands::RunOn(Commands::Parallel(Commands::ChangeTo(Ref<int>(getFirstValue, showValue), goldBefore + added, 0.6),
                                       Commands::MoveBy(bonus, {0, 150, 0}, bonusRiseDuration, Ease::InOutSin(),
                                                        /*isLocalSpace=*/true)),
                    *this);
}

// Called when the player has claimed a reward. Its icons have waited for this. Now they fly to the counters at the top.
CommandEnumerator PopupRewardsFly::SendToCounters(Icons icons) {
    const auto group = std::make_shared<FlightGroup>();   // remembers that the first icon has already played the sound
    PlayCounterPanel("MoveIn");
    if (topPanel) co_yield Commands::WaitForSeconds(0.5);
    for (const auto& icon : icons) {
        if (!icon->info.isToCounter) continue;   // this icon has already arrived at its own destination
        if (icon->amountText) icon->amountText->Hide(/*delay=*/0, /*duration=*/0.3);
        icon->FlyToTarget(icon->info.finalTarget, puData->flyToTopSpeed, [this, group](RewardFlyObject& arrived) {
            ArriveAtCounter(arrived);
            PlayArrivalSoundOnce(arrived.info.iconCount, *group);
        });
        co_yield Commands::WaitForSeconds(secondsBetweenIcons);
    }
    co_yield Commands::WaitForSeconds(1.2);   // the last icon arrives meanwhile
    co_yield Commands::WaitWhile([this] { return goldCurrency->IsCounting(); }, maxCountFrames);
}

}  // namespace Corvex::Zuzivaz
