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

// On their way, icons pause at a slot, where the player can see what they have won.
constexpr float slotDistance = 110;
constexpr float slotHeight = 200;                // above the start of the flight, if the template has no place for the slots
constexpr double secondsBetweenIcons = 0.1;
constexpr double pauseAtSlot = 1.5;              // all durations are in seconds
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
    const bool hasClaimButton = static_cast<bool>(puData->claimButton);
    isWaitingForClaim = hasClaimButton;   // the icons then wait until the player presses that button
}

// Prepares the counters at the top, to which the icons will fly. They start with the player's amounts without the reward.
void PopupRewardsFly::OnEnable() {
    PopupBase::OnEnable();
    // The player usually owns the goods already, so the counters must leave them out until the icons arrive. But if the player has
    // to claim the reward with a button, they don't own it yet.
    if (!isWaitingForClaim) HideFromCounters();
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

// Runs the whole animation, and then closes the popup. A single bundle flies directly to the counters. Several bundles form rows,
// and may have to wait there until the player claims them.
void PopupRewardsFly::Present() {
    const bool mustBeClaimed = isWaitingForClaim;
    if (!mustBeClaimed) fastForward = OfferFastForward(*this);   // otherwise, the player needs taps for the buttons
    CommandLibrary::CommandList steps;
    if (puData->bundle) {
        steps.push_back(FlyToCounters(*puData->bundle));
    } else {
        // If the player has to claim the reward afterwards, all bundles fly at the same time. If not, they fly one after another.
        CommandLibrary::CommandList flights;
        for (int i = 0; i < std::ssize(puData->bundles); ++i) {
            flights.push_back(mustBeClaimed ? FlyBundleToSlots(i) : FlyBundle(i));
        }
        steps.push_back(mustBeClaimed ? Commands::Parallel(std::move(flights)) : Commands::Sequence(std::move(flights)));
        steps.push_back(Commands::Do([this] {
            CreateIconsOfVideoGold();
            Call(puData->onAnimationFinish);
            ListenForClaim();   // ends the next step immediately if no icons wait for the player
        }));
    }
    steps.push_back(Commands::WaitWhile([this] { return isWaitingForClaim; }));
    steps.push_back(Commands::Do([this, onClosing = puData->onClosing] {
        // Runs on PopupManager, because commands of this popup stop when it closes.
        Commands::RunOn(Commands::Delayed(closingDelay, [onClosing] { Call(onClosing); }), PopupManager::GetInstance());
        ClosePopup();
    }));
    Commands::RunOn(Commands::Sequence(std::move(steps)), *this);
}

// --- Icons

int PopupRewardsFly::GetIconCount(GoodType type, int count) const {
    return GoodAssets::IsDurationItem(type) ? std::min(count, 1) : std::min(count, puData->maxShowingItem);
}

Handle<Engine::SceneObject> PopupRewardsFly::GetTopAnchor(GoodType type) const {
    return IsHeart(type) ? heartsPositionOnTop : coinPositionOnTop;
}

// Icons pause side by side, in slots. The row of slots is centred on an anchor in the middle or at the bottom of the screen. If the
// template has no anchor, the row is above the place where the icons appear.
Vector3 PopupRewardsFly::GetSlotPosition(int index, int slotCount, bool isAtBottom) const {
    const float middleIndex = static_cast<float>(slotCount - 1) * 0.5f;
    const float offsetX = (static_cast<float>(index) - middleIndex) * slotDistance;
    const auto& anchor = isAtBottom ? bottomScreenPoint : middleScreenPoint;
    if (!anchor) return puData->startPosition + GetTransform().TransformVector({offsetX, slotHeight, 0});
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
    hiddenGoods.erase(type);
    if (IsHeart(type)) {
        goldCurrency->EmitHeartParticles(particlesOfArrival);   // they appear at the counter for lives, which updates itself
        return;
    }
    // Starts to count now. If the gold counter noticed the new amount by itself, it would also play a sound.
    if (isFirstOfGood) goldCurrency->OnCurrencyChanged(/*waitTime=*/0.01, /*playSound=*/false);
    goldCurrency->EmitParticles(particlesOfArrival);
}

// Plays one sound for all icons that fly together. It depends on their number.
void PopupRewardsFly::PlayArrivalSound(int iconCount, FlightGroup& group) {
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
    const Vector3 pausePosition = puData->startPosition + GetTransform().TransformVector({0, slotHeight, 0});
    // All icons pause for the same time. The more kinds of goods the reward contains, the longer it is.
    const double pause = pausePerGood * static_cast<double>(bundle.goods.size());
    for (auto& [type, count] : bundle.goods) {
        const int iconCount = GetIconCount(type, count);
        const Vector3 counterPosition = GetTopAnchor(type)->GetTransform().GetPosition();
        const auto arrive = [this, group, iconCount](RewardFlyObject& icon) {
            --group->iconsBeforeTarget;
            ArriveAtCounter(icon);
            PlayArrivalSound(iconCount, *group);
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

// Finds the slot where the icons of this good pause, and the target to which they fly: their own destination or a counter.
PopupRewardsFly::Route PopupRewardsFly::FindRoute(int bundleIndex, GoodType type, int slotIndex) const {
    const int slotCount = static_cast<int>(std::ssize(puData->bundles[bundleIndex].goods));
    const bool hasDestinations = HasDestinations(bundleIndex);
    Route route = {.slot = GetSlotPosition(slotIndex, slotCount, /*isAtBottom=*/hasDestinations),
                   .target = GetTopAnchor(type),
                   .isToCounter = !hasDestinations};
    if (!hasDestinations) return route;
    const auto& destinations = puData->destinations[bundleIndex];
    if (const auto own = destinations.find(type); own != destinations.end()) route.target = own->second;
    return route;
}

// Creates an icon of a good, at the place where the player has won it. The caller then moves it, first to its slot, and then to its
// target. `group` counts the icons that haven't reached these places yet.
RewardFlyObject& PopupRewardsFly::LaunchIcon(GoodType type, int shownAmount, int iconCount, const Route& route,
                                             FlightGroup& group) {
    RewardFlyObject& icon = CreateIcon(type);
    icon.shownAmount = shownAmount;
    icon.info = {iconCount, route.target, route.isToCounter};
    icon.hasAdditionalGold = type == GoodType::Gold && route.isToCounter && puData->additionalGold > 0;
    if (icon.hasAdditionalGold) isGoldAddedToReward = true;   // gold from a video ad then needs no icon of its own
    ++group.iconsBeforeSlot;
    ++group.iconsBeforeTarget;
    AudioController::GetInstance().PlayAudio(flySound);
    return icon;
}

// Lets the goods of a bundle fly to their destinations, or to the counters at the top. On their way, they pause side by side.
CommandEnumerator PopupRewardsFly::FlyBundle(int bundleIndex) {
    const Bundle bundle = puData->bundles[bundleIndex];
    const auto group = std::make_shared<FlightGroup>();
    int slotIndex = 0;
    for (auto& [type, count] : bundle.goods) {
        const int iconCount = GetIconCount(type, count);
        const Route route = FindRoute(bundleIndex, type, slotIndex);
        ++slotIndex;
        for (int i = 0; i < iconCount; ++i) {
            const int shownAmount = i == 0 ? count : 0;   // only the first icon shows the amount
            FlyBySlot(LaunchIcon(type, shownAmount, iconCount, route, *group), route, bundleIndex, group);
            co_yield Commands::WaitForSeconds(secondsBetweenIcons);
        }
    }
    co_yield Commands::WaitWhile([group] { return group->iconsBeforeSlot > 0; });
    // Without useOwnAnimateOpen, the counters have moved in together with the popup.
    const bool mustShowCounters = !HasDestinations(bundleIndex) && puData->useOwnAnimateOpen;
    if (mustShowCounters) PlayPanel("MoveIn");
    co_yield Commands::WaitWhile([group] { return group->iconsBeforeTarget > 0; });
    co_yield Commands::WaitForSeconds(0.2);
    if (mustShowCounters) PlayPanel("MoveOut");
    co_yield Commands::WaitForSeconds(0.5);
}

// Moves an icon to its slot, where it pauses next to its amount, and then to its target.
void PopupRewardsFly::FlyBySlot(RewardFlyObject& icon, const Route& route, int bundleIndex, FlightGroupRef group) {
    const auto pause = [this, group, slot = route.slot](RewardFlyObject& arrived) {
        --group->iconsBeforeSlot;
        if (arrived.shownAmount > 0) ShowAmountAtSlot(arrived, slot);
    };
    const auto arrive = [this, group, bundleIndex](RewardFlyObject& arrived) {
        --group->iconsBeforeTarget;
        if (arrived.info.isToCounter) ArriveAtCounter(arrived);
        PlayArrivalSound(arrived.info.iconCount, *group);
        if (bundleIndex >= std::ssize(puData->onArriveActions)) return;   // this bundle has no action
        if (const auto& action = puData->onArriveActions[bundleIndex]) action(arrived.GetGoodType());
    };
    icon.FlyToObject(route.target, {.midPos = route.slot,
                                    .speedToMid = puData->flyToMiddleSpeed,
                                    .speedToObject = puData->flyToTopSpeed,
                                    .waitInterval = icon.hasAdditionalGold ? pauseWithAdditionalGold : pauseAtSlot,
                                    .onArriveMid = pause,
                                    .afterAnimation = arrive});
}

// Shows the amount while the icons pause. If there is additional gold, adds it after 1.5 seconds.
void PopupRewardsFly::ShowAmountAtSlot(const RewardFlyObject& icon, Vector3 slot) {
    ItemAmountText& text = CreateText(itemAmountText, slot);
    if (!icon.hasAdditionalGold) return text.Show(icon.shownAmount, GetKind(icon.GetGoodType()), pauseAtSlot);
    const int goldBefore = icon.shownAmount - puData->additionalGold;
    text.Show(goldBefore, Kind::Count, textTimeWithAdditionalGold);
    Commands::RunOn(Commands::Delayed(1.5, [this, text = Handle(text), slot, goldBefore] {
                        CountInAdditionalGold(text, slot, goldBefore);
                    }),
                    *this);
}

// --- Rewards that the player has to claim

// Moves the icons of a bundle to slots in the middle of the screen, where they wait until the player claims the reward. Some goods
// have a destination of their own at the bottom of the screen. They fly directly there.
CommandEnumerator PopupRewardsFly::FlyBundleToSlots(int bundleIndex) {
    const Bundle bundle = puData->bundles[bundleIndex];
    const auto group = std::make_shared<FlightGroup>();
    int slotIndex = 0;
    for (auto& [type, count] : bundle.goods) {
        const int iconCount = GetIconCount(type, count);
        const Route route = FindRoute(bundleIndex, type, slotIndex);
        ++slotIndex;
        Vector3 place = route.slot;
        const bool hasOwnDestination = !route.isToCounter;
        if (hasOwnDestination) {
            place = route.target->GetTransform().GetPosition();
            Call(puData->onFlyToDestination);   // lets the destination prepare for the icons
            co_yield Commands::WaitForSeconds(0.3);
        }
        for (int i = 0; i < iconCount; ++i) {
            const int shownAmount = i == 0 ? count : 0;   // only the first icon shows the amount
            SendToSlot(LaunchIcon(type, shownAmount, iconCount, route, *group), place, group);
            co_yield Commands::WaitForSeconds(secondsBetweenIcons);
        }
    }
    co_yield Commands::WaitWhile([group] { return group->iconsBeforeSlot > 0; });
}

// Lets an icon fly to `place`. This is either a slot, where the icon waits next to its amount until the player claims the reward,
// or the good's own destination, where the icon disappears.
void PopupRewardsFly::SendToSlot(RewardFlyObject& icon, Vector3 place, FlightGroupRef group) {
    waitingIcons.push_back(icon);
    icon.FlyToMidpoint(place, puData->flyToMiddleSpeed, [=, this](RewardFlyObject& arrived) {
        --group->iconsBeforeSlot;
        const bool isAtOwnDestination = !arrived.info.isToCounter;
        if (isAtOwnDestination) {
            arrived.GetItemCreator()->SetAlpha(0);
            arrived.StopParticles();
            for (const auto& action : puData->onArriveActions) {   // let the destination react
                if (action) action(arrived.GetGoodType());
            }
        } else if (arrived.shownAmount > 0) {
            arrived.amountText = CreateText(itemAmountText, place);
            arrived.amountText->Show(arrived.shownAmount, GetKind(arrived.GetGoodType()), pauseAtSlot, /*stayVisible=*/true);
            if (arrived.hasAdditionalGold) goldText = arrived.amountText;
        }
    });
}

// Creates icons for the gold that the player can add with a video ad. They stay hidden until then. If the reward already contains
// gold, no icon is needed, because the amount next to that gold counts up instead.
void PopupRewardsFly::CreateIconsOfVideoGold() {
    const bool canAddGold = puData->claimWithVideoButton && puData->additionalGoldBundle;
    if (!canAddGold || isGoldAddedToReward) return;
    const auto& goods = puData->additionalGoldBundle->goods;   // usually only contains gold
    for (auto& [type, count] : goods) {
        RewardFlyObject& icon = CreateIcon(type);
        icon.GetObject().SetActive(false);
        icon.info = {.iconCount = static_cast<int>(std::ssize(goods)), .finalTarget = coinPositionOnTop, .isToCounter = true};
        icon.hasAdditionalGold = true;
        icon.shownAmount = videoGoldIcons.empty() ? puData->additionalGold : 0;   // only the first icon shows the amount
        videoGoldIcons.push_back(icon);
    }
}

// Waits until the player presses claimButton or claimWithVideoButton. If there are no icons, the reward counts as claimed.
void PopupRewardsFly::ListenForClaim() {
    if (waitingIcons.empty()) {
        isWaitingForClaim = false;
        return;
    }
    if (puData->claimButton) puData->claimButton->clicked.Add(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimWithVideoButton) puData->claimWithVideoButton->clicked.Add(this, &PopupRewardsFly::OnAdClaimed);
}

// The player takes the reward as it is, without a video ad.
void PopupRewardsFly::OnClaimed() {
    puData->claimButton->clicked.Remove(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimWithVideoButton) puData->claimWithVideoButton->clicked.Remove(this, &PopupRewardsFly::OnAdClaimed);
    Commands::RunOn(FlyFromSlots(std::exchange(waitingIcons, {}), /*isLastGroup=*/true), *this);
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
    if (isGoldAddedToReward) {   // the reward already contains gold, so its amount counts up
        CountInAdditionalGold(goldText, goldText->GetTransform().GetPosition(), GetGoodsForCounters()[GoodType::Gold]);
        co_yield Commands::WaitForSeconds(1.3);
    } else {   // the gold appears next to the other goods, and flies to its counter first
        MoveLeftToMakeRoom(icons);
        co_yield Commands::WaitForSeconds(0.5);
        ShowGoldOfVideo(goldIcons);
        co_yield Commands::WaitForSeconds(0.5);
        Commands::RunOn(FlyFromSlots(goldIcons, /*isLastGroup=*/false), *this);
        co_yield Commands::WaitForSeconds(0.5);
    }
    co_yield FlyFromSlots(icons, /*isLastGroup=*/true);
}

void PopupRewardsFly::MoveLeftToMakeRoom(const Icons& icons) {
    for (const auto& icon : icons) {
        const Vector3 place = icon->GetTransform().GetPosition() - Vector3(roomForGold, 0, 0);
        icon->GetTransform().SetPosition(place);
        if (icon->amountText) icon->amountText->GetTransform().SetPosition(place);
    }
}

// Shows the gold from the video ad in the slot of the last good, which has moved to the left.
void PopupRewardsFly::ShowGoldOfVideo(const Icons& goldIcons) {
    const int slotCount = puData->bundles.empty() ? 1 : static_cast<int>(std::ssize(puData->bundles.front().goods));
    const Vector3 lastSlot = GetSlotPosition(slotCount - 1, slotCount, /*isAtBottom=*/false);
    for (const auto& icon : goldIcons) {
        icon->GetObject().SetActive(true);
        icon->PlayBounceAnimation();
        icon->GetTransform().SetPosition(lastSlot);
        icon->amountText = CreateText(itemAmountText, lastSlot);
        icon->amountText->Show(puData->additionalGold, Kind::Count, pauseAtSlot, /*stayVisible=*/true);
        icon->PlayIncreaseParticles();
        if (icon->shownAmount > 0) CountInAdditionalGold(icon->amountText, lastSlot, /*goldBefore=*/0);   // counts up from 0
    }
}

// Shows the additional gold next to the reward, and lets the displayed total count up from goldBefore.
void PopupRewardsFly::CountInAdditionalGold(Handle<ItemAmountText> total, Vector3 place, int goldBefore) {
    const int added = puData->additionalGold;
    ItemAmountText& bonus = CreateText(additionalItemAmountText, place);
    bonus.Show(added, Kind::AdditionalGold, pauseAtSlot);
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

// Lets icons that waited for the player fly to the counters at the top. The popup closes after the last group.
CommandEnumerator PopupRewardsFly::FlyFromSlots(Icons icons, bool isLastGroup) {
    const auto group = std::make_shared<FlightGroup>();
    PlayPanel("MoveIn");
    if (topPanel) co_yield Commands::WaitForSeconds(0.5);
    for (const auto& icon : icons) {
        if (!icon->info.isToCounter) continue;   // this icon has already arrived at its own destination
        if (icon->amountText) icon->amountText->Hide(/*delay=*/0, /*duration=*/0.3);
        icon->FlyToTarget(icon->info.finalTarget, puData->flyToTopSpeed, [this, group](RewardFlyObject& arrived) {
            ArriveAtCounter(arrived);
            PlayArrivalSound(arrived.info.iconCount, *group);
        });
        co_yield Commands::WaitForSeconds(secondsBetweenIcons);
    }
    co_yield Commands::WaitForSeconds(1.2);   // the last icon arrives meanwhile
    co_yield Commands::WaitWhile([this] { return goldCurrency->IsCounting(); }, maxCountFrames);
    if (isLastGroup) isWaitingForClaim = false;   // Present() then closes the popup
}

}  // namespace Corvex::Zuzivaz
