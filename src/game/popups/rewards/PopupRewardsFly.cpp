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
    AUTHORED(fields, itemCreator, goldCurrency, heartCurrency, itemAmountText, additionalItemAmountText,
             coinPositionOnTop, heartsPositionOnTop, middleScreenPoint, bottomScreenPoint, topPanel, flySound,
             landSound, countSound);
}

void PopupRewardsFly::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(goldCurrency, heartCurrency, itemCreator, coinPositionOnTop, heartsPositionOnTop);
}

void PopupRewardsFly::UpdatePopup(const PopupData& newData) {
    puData = Expect<PopupRewardsFlyData>(newData);
    if (!puData) throw std::invalid_argument("PopupRewardsFly was opened without PopupRewardsFlyData");
    adRewardClaimed = isGoldAddedToReward = false;
    mustBeClaimed = static_cast<bool>(puData->claimButton);   // the icons wait until the player presses that button
    hasClaimedRewardArrived = false;
}

// Prepares the counters at the top, to which the icons will fly. They start with the player's amounts without the reward.
void PopupRewardsFly::OnEnable() {
    PopupBase::OnEnable();
    // The player usually owns the goods already, so the counters must leave them out until the icons arrive. But if the player has
    // to claim the reward with a button, they don't own it yet.
    if (!mustBeClaimed) HideFromCounters();
    const int goldWithoutReward = GetPlayer().GetConsumables().GetGold() - goldCurrency->GetOnHold();
    // The counter still shows the amount from the last time the popup was open.
    goldCurrency->HardSetCurrency(std::max(goldWithoutReward, 0), /*stopCounting=*/true);
}

// Removes all icons and texts, because the popup will be reused.
void PopupRewardsFly::OnDisable() {
    constexpr bool withInactive = true;
    for (const auto& icon : GetComponentsInChildren<RewardFlyObject>(withInactive)) icon->GetObject().Destroy();
    for (const auto& text : GetComponentsInChildren<ItemAmountText>(withInactive)) text->GetObject().Destroy();
    waitingIcons.clear();
    videoGoldIcons.clear();
    hiddenGoods.clear();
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

// Runs the whole animation, and then closes the popup.
void PopupRewardsFly::Present() {
    if (!mustBeClaimed) fastForward = OfferFastForward(*this);   // otherwise, the player needs taps for the buttons
    CommandEnumerator animation;
    if (puData->bundle) {
        animation = FlyToCounters(*puData->bundle);
    } else {
        animation = mustBeClaimed ? FlyWhenClaimed() : FlyOneAfterAnother();
    }
    const auto close = [this, onClosing = puData->onClosing] {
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

// Lets all bundles fly to places where they wait for the player. When the player has claimed them, they fly on to the counters.
CommandEnumerator PopupRewardsFly::FlyWhenClaimed() {
    CommandLibrary::CommandList flights;
    for (int i = 0; i < std::ssize(puData->bundles); ++i) flights.push_back(FlyBundleToWaitingPlace(i));
    co_yield Commands::Parallel(std::move(flights));
    CreateIconsOfVideoGold();   // the player may be able to add gold by watching a video ad
    Call(puData->onAnimationFinish);
    if (waitingIcons.empty()) co_return;   // there is nothing to claim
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

// Icons pause side by side. Their row is centred on an anchor in the middle or at the bottom of the screen. If the
// template has no anchor, the row is above the place where the icons appear.
Vector3 PopupRewardsFly::GetPausePosition(int index, int goodCount, bool isAtBottom) const {
    const float middleIndex = static_cast<float>(goodCount - 1) * 0.5f;
    const float offsetX = (static_cast<float>(index) - middleIndex) * distanceInRow;
    const auto& anchor = isAtBottom ? bottomScreenPoint : middleScreenPoint;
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

void PopupRewardsFly::PlayPanel(std::string_view state) {
    if (topPanel) topPanel->Play(state);
}

// --- Counters

// Returns the goods that fly to the counters at the top. Goods with a destination of their own aren't part of it.
Bundle PopupRewardsFly::GetGoodsForCounters() const {
    Bundle flying = puData->bundle.value_or(Bundle());
    for (int i = 0; i < std::ssize(puData->bundles); ++i) {
        if (!HasDestinations(i)) flying.AddGoods(puData->bundles[i]);
    }
    const int wonGold = puData->currentGold - puData->lastGold;   // 0 if the bundles contain the gold
    if (wonGold > 0) flying.Set(GoodType::Gold, wonGold);
    return flying;
}

// The player already owns the goods, but the counters at the top must not show them before their icons arrive there. As long as the
// tokens in `hiddenGoods` exist, the counters leave the goods out. ArriveAtCounter() releases the tokens.
void PopupRewardsFly::HideFromCounters() {
    const Bundle flying = GetGoodsForCounters();
    for (const GoodType type : {GoodType::Heart, GoodType::UnlimitedHeart}) {
        if (flying[type] > 0) hiddenGoods[type] = heartCurrency->Hold(type, flying[type]);
    }
    const int goldOfVideo = adRewardClaimed ? puData->additionalGold : 0;
    const int gold = flying[GoodType::Gold] + goldOfVideo;
    if (gold > 0) hiddenGoods[GoodType::Gold] = goldCurrency->Hold(gold);
    if (puData->bundle) puData->bundle->MarkAsSeen();   // releases the bundle's own tokens, which did the same until now
}

// Called when an icon has reached the counters at the top, one for lives and one for gold. All other goods, such as power-ups, fly
// to the gold counter, too, but don't change its number.
void PopupRewardsFly::ArriveAtCounter(const RewardFlyObject& icon) {
    const GoodType type = icon.GetGoodType();
    // Several icons can show the same good. When the first of them arrives, the counter includes the whole amount.
    const bool isFirstOfGood = hiddenGoods.contains(type);
    hiddenGoods.erase(type);   // from now on, the counter includes this good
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

// Lets all goods of a bundle fly to the counters at the top. On their way, they pause above the place where they started.
CommandEnumerator PopupRewardsFly::FlyToCounters(Bundle bundle) {
    const auto group = std::make_shared<FlightGroup>();
    const Vector3 pausePosition = puData->startPosition + GetTransform().TransformVector({0, rowHeight, 0});
    // All icons pause for the same time. The more kinds of goods the reward contains, the longer it is.
    const double pause = pausePerGood * static_cast<double>(bundle.goods.size());
    for (auto& [type, count] : bundle.goods) {
        const int iconCount = GetIconCount(type, count);
        const Vector3 counterPosition = GetTopAnchor(type)->GetTransform().GetPosition();
        const auto arrive = [this, group, iconCount](RewardFlyObject& icon) {
            --group->iconsBeforeTarget;
            ArriveAtCounter(icon);
            PlayArrivalSoundOnce(iconCount, *group);
        };
        for (int i = 0; i < iconCount; ++i) {
            ++group->iconsBeforeTarget;
            AudioController::GetInstance().PlayAudio(flySound);
            CreateIcon(type).FlyTo({{pausePosition, puData->flyToMiddleSpeed}, {counterPosition, puData->flyToTopSpeed}},
                                   pause, arrive);
            co_yield Commands::WaitForSeconds(secondsBetweenIcons);
        }
        co_yield Commands::WaitForSeconds(1);
    }
    co_yield Commands::WaitWhile([group] { return group->iconsBeforeTarget > 0; });
    co_yield Commands::WaitWhile([this] { return goldCurrency->IsCounting(); }, maxCountFrames);
    co_yield Commands::WaitForSeconds(0.5);
}

// --- Several bundles

bool PopupRewardsFly::HasDestinations(int bundleIndex) const {
    return bundleIndex < std::ssize(puData->destinations) && !puData->destinations[bundleIndex].empty();
}

// Finds the place where the icons of this good pause, and the target to which they fly: their own destination or a counter.
// `goodIndex` is the good's place in the bundle, because the goods pause side by side.
PopupRewardsFly::Route PopupRewardsFly::FindRoute(int bundleIndex, GoodType type, int goodIndex) const {
    const int goodCount = static_cast<int>(std::ssize(puData->bundles[bundleIndex].goods));
    const bool hasDestinations = HasDestinations(bundleIndex);
    Route route = {.pausePosition = GetPausePosition(goodIndex, goodCount, /*isAtBottom=*/hasDestinations),
                   .target = GetTopAnchor(type),
                   .isToCounter = !hasDestinations};
    if (!hasDestinations) return route;
    // A good that isn't in this list flies to the place of its counter.
    const auto& destinations = puData->destinations[bundleIndex];
    if (const auto own = destinations.find(type); own != destinations.end()) route.target = own->second;
    return route;
}

// Creates an icon of a good, at the place where the player has won it. The caller then moves it, first to the place where it
// pauses, and then to its target. `group` counts the icons that haven't reached these places yet.
RewardFlyObject& PopupRewardsFly::AddIcon(GoodType type, int shownAmount, int iconCount, const Route& route,
                                             FlightGroup& group) {
    RewardFlyObject& icon = CreateIcon(type);
    icon.shownAmount = shownAmount;
    icon.info = {iconCount, route.target, route.isToCounter};
    icon.hasAdditionalGold = type == GoodType::Gold && route.isToCounter && puData->additionalGold > 0;
    if (icon.hasAdditionalGold) isGoldAddedToReward = true;   // gold from a video ad then needs no icon of its own
    ++group.iconsBeforePause;
    ++group.iconsBeforeTarget;
    AudioController::GetInstance().PlayAudio(flySound);
    return icon;
}

// Lets the goods of a bundle fly to their destinations, or to the counters at the top. On their way, they pause side by side, so
// that the player can see what they have won.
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
    // Without useOwnAnimateOpen, the counters have moved in together with the popup.
    const bool mustShowCounters = !HasDestinations(bundleIndex) && puData->useOwnAnimateOpen;
    if (mustShowCounters) PlayPanel("MoveIn");
    co_yield Commands::WaitWhile([group] { return group->iconsBeforeTarget > 0; });
    co_yield Commands::WaitForSeconds(0.2);
    if (mustShowCounters) PlayPanel("MoveOut");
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

// Shows the amount while the icons pause. If there is additional gold, adds it after 1.5 seconds.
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

// Moves the icons of a bundle to the middle of the screen, where they wait side by side until the player claims them. If the bundle
// has its own destinations at the bottom of the screen, the icons fly directly there instead.
CommandEnumerator PopupRewardsFly::FlyBundleToWaitingPlace(int bundleIndex) {
    const Bundle bundle = puData->bundles[bundleIndex];
    const auto group = std::make_shared<FlightGroup>();   // counts the icons that are still on their way
    const bool hasOwnDestinations = HasDestinations(bundleIndex);
    int goodIndex = 0;
    for (auto& [type, count] : bundle.goods) {
        const Route route = FindRoute(bundleIndex, type, goodIndex);
        ++goodIndex;
        const Vector3 place = hasOwnDestinations ? route.target->GetTransform().GetPosition() : route.pausePosition;
        if (hasOwnDestinations) {
            Call(puData->onFlyToDestination);   // lets the destination prepare for the icons
            co_yield Commands::WaitForSeconds(0.3);
        }
        const int iconCount = GetIconCount(type, count);
        for (int i = 0; i < iconCount; ++i) {
            const int shownAmount = i == 0 ? count : 0;   // only the first icon shows the amount
            RewardFlyObject& icon = AddIcon(type, shownAmount, iconCount, route, *group);
            SendToWaitingPlace(icon, place, group);   // or to its own destination, where it disappears
            co_yield Commands::WaitForSeconds(secondsBetweenIcons);
        }
    }
    co_yield Commands::WaitWhile([group] { return group->iconsBeforePause > 0; });
}

// Lets an icon fly to `place`, where it waits next to its amount until the player claims the reward. If `place` is the good's own
// destination, the icon disappears there instead.
void PopupRewardsFly::SendToWaitingPlace(RewardFlyObject& icon, Vector3 place, FlightGroupRef group) {
    waitingIcons.push_back(icon);
    icon.FlyToMidpoint(place, puData->flyToMiddleSpeed, [=, this](RewardFlyObject& arrived) {
        --group->iconsBeforePause;
        const bool isAtOwnDestination = !arrived.info.isToCounter;
        if (isAtOwnDestination) {
            arrived.GetItemCreator()->SetAlpha(0);
            arrived.StopParticles();
            for (const auto& action : puData->onArriveActions) {   // let the destination react
                if (action) action(arrived.GetGoodType());
            }
        } else if (arrived.shownAmount > 0) {
            arrived.amountText = CreateText(itemAmountText, place);
            arrived.amountText->Show(arrived.shownAmount, GetKind(arrived.GetGoodType()), pauseDuration, /*stayVisible=*/true);
            if (arrived.hasAdditionalGold) goldText = arrived.amountText;
        }
    });
}

// Creates icons for the gold that the player can add with a video ad. They stay hidden until then. If the reward already contains
// gold, no icon is needed, because the amount next to that gold counts up instead.
void PopupRewardsFly::CreateIconsOfVideoGold() {
    const bool canAddGold = puData->claimWithVideoButton && puData->additionalGoldBundle;
    if (!canAddGold || isGoldAddedToReward) return;
    const auto& goods = puData->additionalGoldBundle->goods;   // usually only gold, but the configuration can add other goods
    for (auto& [type, count] : goods) {
        RewardFlyObject& icon = CreateIcon(type);
        icon.GetObject().SetActive(false);
        icon.info = {.iconCount = static_cast<int>(std::ssize(goods)), .finalTarget = coinPositionOnTop, .isToCounter = true};
        icon.hasAdditionalGold = true;
        icon.shownAmount = videoGoldIcons.empty() ? puData->additionalGold : 0;   // marks the first icon, whose number counts up
        videoGoldIcons.push_back(icon);
    }
}

// The player can take the reward as it is, or watch a video ad to get more gold.
void PopupRewardsFly::ListenForClaim() {
    if (puData->claimButton) puData->claimButton->clicked.Add(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimWithVideoButton) puData->claimWithVideoButton->clicked.Add(this, &PopupRewardsFly::OnAdClaimed);
}

// The player takes the reward as it is, without a video ad.
void PopupRewardsFly::OnClaimed() {
    puData->claimButton->clicked.Remove(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimWithVideoButton) puData->claimWithVideoButton->clicked.Remove(this, &PopupRewardsFly::OnAdClaimed);
    const auto finish = [this] { hasClaimedRewardArrived = true; };   // the popup then closes
    Commands::RunOn(Commands::Sequence(SendToCounters(std::exchange(waitingIcons, {})), Commands::Do(finish)), *this);
    HideFromCounters();   // until the icons arrive there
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
        self->HideFromCounters();   // the player gets the reward now, but the counters only include it when the icons arrive
        Commands::RunOn(self->AddGoldOfVideo(), *self);
    };
    puData->onPressAdButton(onVideoWatched);
}

// Called when the player has watched a video ad to get more gold. Adds this gold to the waiting reward, and then lets all icons fly
// to the counters.
CommandEnumerator PopupRewardsFly::AddGoldOfVideo() {
    const Icons icons = std::exchange(waitingIcons, {}), goldIcons = std::exchange(videoGoldIcons, {});
    if (isGoldAddedToReward) {   // the amount of the reward's own gold counts up, and there are no `goldIcons`
        CountInAdditionalGold(goldText, goldText->GetTransform().GetPosition(), GetGoodsForCounters()[GoodType::Gold]);
        co_yield Commands::WaitForSeconds(1.3);
    } else {   // the gold appears next to the other goods, and flies to its counter first
        MoveLeftToMakeRoom(icons);
        co_yield Commands::WaitForSeconds(0.5);
        ShowGoldOfVideo(goldIcons);
        co_yield Commands::WaitForSeconds(0.5);
        Commands::RunOn(SendToCounters(goldIcons), *this);
        co_yield Commands::WaitForSeconds(0.5);
    }
    co_yield SendToCounters(icons);
    hasClaimedRewardArrived = true;   // the popup then closes
}

void PopupRewardsFly::MoveLeftToMakeRoom(const Icons& icons) {
    for (const auto& icon : icons) {
        const Vector3 place = icon->GetTransform().GetPosition() - Vector3(roomForGold, 0, 0);
        icon->GetTransform().SetPosition(place);
        if (icon->amountText) icon->amountText->GetTransform().SetPosition(place);
    }
}

// Shows the gold from the video ad at the place of the last good, which has moved to the left. There is usually one icon. If
// the configuration adds other goods to the gold, their icons appear at the same place, with the same number.
void PopupRewardsFly::ShowGoldOfVideo(const Icons& goldIcons) {
    const int goodCount = puData->bundles.empty() ? 1 : static_cast<int>(std::ssize(puData->bundles.front().goods));
    const Vector3 place = GetPausePosition(goodCount - 1, goodCount, /*isAtBottom=*/false);
    for (const auto& icon : goldIcons) {
        icon->GetObject().SetActive(true);
        icon->PlayBounceAnimation();
        icon->GetTransform().SetPosition(place);
        icon->amountText = CreateText(itemAmountText, place);
        icon->amountText->Show(puData->additionalGold, Kind::Count, pauseDuration, /*stayVisible=*/true);
        icon->PlayIncreaseParticles();
        const bool isFirst = icon->shownAmount > 0;   // CreateIconsOfVideoGold() has only set it for the first icon
        if (isFirst) CountInAdditionalGold(icon->amountText, place, /*goldBefore=*/0);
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

// Lets icons that waited for the player fly to the counters at the top.
CommandEnumerator PopupRewardsFly::SendToCounters(Icons icons) {
    const auto group = std::make_shared<FlightGroup>();   // remembers that the first icon has already played the sound
    PlayPanel("MoveIn");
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
