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

constexpr double AnimationItemInteval = 0.1;
constexpr float ItemDistance = 110;
constexpr double MidWaitingTime = 1.5;
constexpr double MidWaitGoldIfAdditional = 4;
constexpr double TextTimeIfAdditional = 4.3;
constexpr double NextItemWaitingTime = 0.6;
constexpr double TimeToSyncClosing = 0.6;
constexpr double MaxTimeIncreaseMoney = 0.8;
constexpr float riseOfMidpoint = 200;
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
    adRewardClaimed = normalRewardHasGold = false;
    isClaimed = !puData->claimNormalReward;
}

void PopupRewardsFly::OnEnable() {
    PopupBase::OnEnable();
    if (isClaimed) Hold();
    const int arrived = GetPlayer().GetConsumables().GetGold() - goldCurrency->GetOnHold();
    // The bar still shows the amount from the last time the popup was open.
    goldCurrency->HardSetCurrency(std::max(arrived, 0), true);
}

// Removes all icons and texts, because the popup will be reused.
void PopupRewardsFly::OnDisable() {
    for (const auto& icon : GetComponentsInChildren<RewardFlyObject>(true)) icon->GetObject().Destroy();
    for (const auto& text : GetComponentsInChildren<ItemAmountText>(true)) text->GetObject().Destroy();
    waitingIcons.clear();
    additionalGoldIcons.clear();
    onHold.clear();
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

void PopupRewardsFly::Present() {
    if (isClaimed) fastForward = OfferFastForward(*this);
    CommandLibrary::CommandList steps;
    if (puData->bundle) {
        steps.push_back(MoveOneItem(*puData->bundle));
    } else {
        // If the player has to press a button afterwards, all bundles fly at the same time. If not, they fly one after another.
        const bool waitsForClaim = static_cast<bool>(puData->claimNormalReward);
        CommandLibrary::CommandList flights;
        for (int i = 0; i < std::ssize(puData->bundles); ++i) {
            flights.push_back(waitsForClaim ? MoveItemsToSlots(i) : MoveItemsToObject(i));
        }
        steps.push_back(waitsForClaim ? Commands::Parallel(std::move(flights)) : Commands::Sequence(std::move(flights)));
        steps.push_back(Commands::Do([this] {
            PrepareAdditionalGold();
            Call(puData->onAnimationFinish);
            ListenForClaim();
        }));
    }
    steps.push_back(Commands::WaitWhile([this] { return !isClaimed; }));
    steps.push_back(Commands::Do([this, onClosing = puData->onClosing] {
        Commands::RunOn(Commands::Delayed(TimeToSyncClosing, [onClosing] { Call(onClosing); }), PopupManager::GetInstance());
        ClosePU();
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

// Returns the position of a slot in a row that is centred on its anchor.
Vector3 PopupRewardsFly::GetWorldPos(int index, int max, bool bottom) const {
    const float offset = (static_cast<float>(index) - static_cast<float>(max - 1) * 0.5f) * ItemDistance;
    const auto& anchor = bottom ? bottomScreenPoint : middleScreenPoint;
    if (!anchor) return puData->startPosition + GetTransform().TransformVector({offset, riseOfMidpoint, 0});
    return anchor->GetPosition() + GetTransform().TransformVector({offset, 0, 0});
}

RewardFlyObject& PopupRewardsFly::CreateIcon(GoodType type) {
    RewardFlyObject& icon = Engine::SceneObject::Instantiate(itemCreator, &GetTransform());
    icon.GetItemCreator()->CreateReward(type, 0, {.showGlow = true});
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

Bundle PopupRewardsFly::GetGoodsForCounters() const {
    Bundle flying = puData->bundle.value_or(Bundle());
    for (int i = 0; i < std::ssize(puData->bundles); ++i) {
        if (!HasDestinations(i)) flying.AddGoods(puData->bundles[i]);
    }
    if (puData->currentGold > puData->lastGold) flying.Set(GoodType::Gold, puData->currentGold - puData->lastGold);
    return flying;
}

void PopupRewardsFly::Hold() {
    const Bundle flying = GetGoodsForCounters();
    for (const GoodType type : {GoodType::Heart, GoodType::UnlimitedHeart}) {
        if (flying[type] > 0) onHold[type] = heartCurrency->Hold(type, flying[type]);
    }
    const int gold = flying[GoodType::Gold] + (adRewardClaimed ? puData->additionalGold : 0);
    if (gold > 0) onHold[GoodType::Gold] = goldCurrency->Hold(gold);
    if (puData->bundle) puData->bundle->MarkAsSeen();
}

void PopupRewardsFly::ArriveAtCounter(const RewardFlyObject& icon) {
    const GoodType type = icon.GetGoodType();
    const bool isFirst = onHold.erase(type) > 0;
    if (IsHeart(type)) return goldCurrency->EmitHeartParticles(particlesOfArrival);
    if (isFirst) goldCurrency->OnCurrencyChanged(0.01, false);
    goldCurrency->EmitParticles(particlesOfArrival);
}

void PopupRewardsFly::PlayArrivalSound(int iconCount, Run& run) {
    if (std::exchange(run.playedSound, true)) return;
    AudioController::GetInstance().PlayAudio(iconCount == 1   ? landSound
                                             : iconCount < 10 ? SoundEffectType::AddCoin
                                                              : countSound);
}

// --- One bundle

CommandEnumerator PopupRewardsFly::MoveOneItem(Bundle bundle) {
    const auto run = std::make_shared<Run>();
    const Vector3 mid = puData->startPosition + GetTransform().TransformVector({0, riseOfMidpoint, 0});
    for (auto& [type, count] : bundle.goods) {
        const int iconCount = GetIconCount(type, count);
        const Vector3 top = GetTopAnchor(type)->GetTransform().GetPosition();
        for (int i = 0; i < iconCount; ++i) {
            ++run->inFlight;
            AudioController::GetInstance().PlayAudio(flySound);
            CreateIcon(type).FlyTo({{mid, puData->flyToMiddleSpeed}, {top, puData->flyToTopSpeed}},
                                   NextItemWaitingTime * static_cast<double>(bundle.goods.size()),
                                   [this, run, iconCount](RewardFlyObject& icon) {
                                       --run->inFlight;
                                       ArriveAtCounter(icon);
                                       PlayArrivalSound(iconCount, *run);
                                   });
            co_yield Commands::WaitForSeconds(AnimationItemInteval);
        }
        co_yield Commands::WaitForSeconds(1);
    }
    co_yield Commands::WaitWhile([run] { return run->inFlight > 0; });
    co_yield Commands::WaitWhile([this] { return goldCurrency->IsCounting(); }, maxCountFrames);
    co_yield Commands::WaitForSeconds(0.5);
}

// --- Several bundles

bool PopupRewardsFly::HasDestinations(int bundleIndex) const {
    return bundleIndex < std::ssize(puData->destinations) && !puData->destinations[bundleIndex].empty();
}

// Finds the slot where the icons of this good pause, and the target to which they fly.
PopupRewardsFly::Way PopupRewardsFly::FindWay(int bundleIndex, GoodType type, int slotIndex) const {
    const int slotCount = static_cast<int>(std::ssize(puData->bundles[bundleIndex].goods));
    const bool hasDestinations = HasDestinations(bundleIndex);
    Way way = {GetWorldPos(slotIndex, slotCount, hasDestinations), GetTopAnchor(type), !hasDestinations};
    if (!hasDestinations) return way;
    const auto& destinations = puData->destinations[bundleIndex];
    if (const auto own = destinations.find(type); own != destinations.end()) way.target = own->second;
    return way;
}

RewardFlyObject& PopupRewardsFly::SendIcon(GoodType type, int number, int iconCount, const Way& way, Run& run) {
    RewardFlyObject& icon = CreateIcon(type);
    icon.firstItem = number == 0;
    icon.hasAdditionalGold = type == GoodType::Gold && way.isToTopPanel && puData->additionalGold > 0;
    icon.info = {iconCount, way.target, way.isToTopPanel};
    if (icon.hasAdditionalGold) normalRewardHasGold = true;
    ++run.inFlight;
    ++run.beforeMid;
    AudioController::GetInstance().PlayAudio(flySound);
    return icon;
}

CommandEnumerator PopupRewardsFly::MoveItemsToObject(int bundleIndex) {
    const Bundle bundle = puData->bundles[bundleIndex];
    const auto run = std::make_shared<Run>();
    int slotIndex = 0;
    for (auto& [type, count] : bundle.goods) {
        const int iconCount = GetIconCount(type, count);
        const Way way = FindWay(bundleIndex, type, slotIndex++);
        for (int i = 0; i < iconCount; ++i) {
            FlyBySlot(SendIcon(type, i, iconCount, way, *run), way, bundleIndex, count, run);
            co_yield Commands::WaitForSeconds(AnimationItemInteval);
        }
    }
    co_yield Commands::WaitWhile([run] { return run->beforeMid > 0; });
    const bool showsPanel = !HasDestinations(bundleIndex) && puData->useOwnAnimateOpen;
    if (showsPanel) PlayPanel("MoveIn");
    co_yield Commands::WaitWhile([run] { return run->inFlight > 0; });
    co_yield Commands::WaitForSeconds(0.2);
    if (showsPanel) PlayPanel("MoveOut");
    co_yield Commands::WaitForSeconds(0.5);
}

void PopupRewardsFly::FlyBySlot(RewardFlyObject& icon, const Way& way, int bundleIndex, int count, RunRef run) {
    const auto showCount = [this, run, slot = way.slot, count](RewardFlyObject& arrived) {
        --run->beforeMid;
        if (arrived.firstItem) ShowCountAtMid(arrived, slot, count);
    };
    const auto arrive = [this, run, bundleIndex](RewardFlyObject& arrived) {
        --run->inFlight;
        if (arrived.info.isFlyingToTopPanel) ArriveAtCounter(arrived);
        PlayArrivalSound(arrived.info.amount, *run);
        const bool hasAction = bundleIndex < std::ssize(puData->onArriveActions);
        if (!hasAction) return;
        if (const auto& action = puData->onArriveActions[bundleIndex]) action(arrived.GetGoodType());
    };
    icon.FlyToObject(way.target, {.midPos = way.slot,
                                  .speedToMid = puData->flyToMiddleSpeed,
                                  .speedToObject = puData->flyToTopSpeed,
                                  .waitInterval = icon.hasAdditionalGold ? MidWaitGoldIfAdditional : MidWaitingTime,
                                  .onArriveMid = showCount,
                                  .afterAnimation = arrive});
}

// Shows the amount while the icons pause. If there is additional gold, adds it after 1.5 seconds.
void PopupRewardsFly::ShowCountAtMid(const RewardFlyObject& icon, Vector3 slot, int count) {
    ItemAmountText& text = CreateText(itemAmountText, slot);
    if (!icon.hasAdditionalGold) return text.Show(count, GetKind(icon.GetGoodType()), MidWaitingTime);
    const int own = count - puData->additionalGold;
    text.Show(own, Kind::Count, TextTimeIfAdditional);
    Commands::RunOn(Commands::Delayed(1.5, [this, text = Handle(text), slot, own] {
                        CountInAdditionalGold(text, slot, own);
                    }),
                    *this);
}

// --- Rewards that the player has to claim

// Moves the icons to their slots, where they stay until the player claims them. Icons that have a destination of their own fly
// directly to it.
CommandEnumerator PopupRewardsFly::MoveItemsToSlots(int bundleIndex) {
    const Bundle bundle = puData->bundles[bundleIndex];
    const auto run = std::make_shared<Run>();
    int slotIndex = 0;
    for (auto& [type, count] : bundle.goods) {
        const int iconCount = GetIconCount(type, count);
        Way way = FindWay(bundleIndex, type, slotIndex++);
        if (!way.isToTopPanel) {
            way.slot = way.target->GetTransform().GetPosition();
            Call(puData->onStartFlyToBottom);
            co_yield Commands::WaitForSeconds(0.3);
        }
        for (int i = 0; i < iconCount; ++i) {
            WaitAtSlot(SendIcon(type, i, iconCount, way, *run), way.slot, count, run);
            co_yield Commands::WaitForSeconds(AnimationItemInteval);
        }
    }
    co_yield Commands::WaitWhile([run] { return run->inFlight > 0; });
}

void PopupRewardsFly::WaitAtSlot(RewardFlyObject& icon, Vector3 slot, int count, RunRef run) {
    waitingIcons.push_back(icon);
    icon.FlyToMidpoint(slot, puData->flyToMiddleSpeed, [=, this](RewardFlyObject& arrived) {
        --run->beforeMid;
        --run->inFlight;
        if (!arrived.info.isFlyingToTopPanel) {
            arrived.GetItemCreator()->SetAlpha(0);
            arrived.StopParticles();
            for (const auto& action : puData->onArriveActions) {
                if (action) action(arrived.GetGoodType());
            }
        } else if (arrived.firstItem) {
            arrived.amountText = CreateText(itemAmountText, slot);
            arrived.amountText->Show(count, GetKind(arrived.GetGoodType()), MidWaitingTime, true);
            if (arrived.hasAdditionalGold) goldText = arrived.amountText;
        }
    });
}

// Creates icons for the gold from a video ad. If the reward already contains gold, no icon is needed, because the
// amount next to that gold counts up instead.
void PopupRewardsFly::PrepareAdditionalGold() {
    if (!puData->claimAdReward || !puData->additionalGoldBundle || normalRewardHasGold) return;
    const auto& goods = puData->additionalGoldBundle->goods;
    for (auto& [type, count] : goods) {
        RewardFlyObject& icon = CreateIcon(type);
        icon.GetObject().SetActive(false);
        icon.info = {static_cast<int>(std::ssize(goods)), coinPositionOnTop, true};
        icon.hasAdditionalGold = true;
        icon.firstItem = additionalGoldIcons.empty();
        additionalGoldIcons.push_back(icon);
    }
}

// Waits until the player presses claimNormalReward or claimAdReward. If there are no icons, the reward counts as claimed.
void PopupRewardsFly::ListenForClaim() {
    if (waitingIcons.empty()) {
        isClaimed = true;
        return;
    }
    if (puData->claimNormalReward) puData->claimNormalReward->clicked.Add(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimAdReward) puData->claimAdReward->clicked.Add(this, &PopupRewardsFly::OnAdClaimed);
}

void PopupRewardsFly::OnClaimed() {
    puData->claimNormalReward->clicked.Remove(this, &PopupRewardsFly::OnClaimed);
    if (puData->claimAdReward) puData->claimAdReward->clicked.Remove(this, &PopupRewardsFly::OnAdClaimed);
    Commands::RunOn(AnimateRewardsToFinalLocations(std::exchange(waitingIcons, {}), true), *this);
    Hold();
    Call(puData->onPressClaimButton);
}

void PopupRewardsFly::OnAdClaimed() {
    puData->claimAdReward->clicked.Remove(this, &PopupRewardsFly::OnAdClaimed);
    if (!puData->onPressAdButton) return;
    puData->onPressAdButton([self = Handle(this), data = puData] {
        if (!self || self->puData != data || self->waitingIcons.empty()) return;
        self->adRewardClaimed = true;
        data->claimNormalReward->clicked.Remove(self.Get(), &PopupRewardsFly::OnClaimed);
        self->Hold();
        Commands::RunOn(self->UpdateRewardsOnAdWatch(), *self);
    });
}

CommandEnumerator PopupRewardsFly::UpdateRewardsOnAdWatch() {
    const Icons icons = std::exchange(waitingIcons, {}), goldIcons = std::exchange(additionalGoldIcons, {});
    if (normalRewardHasGold) {
        CountInAdditionalGold(goldText, goldText->GetTransform().GetPosition(), GetGoodsForCounters()[GoodType::Gold]);
        co_yield Commands::WaitForSeconds(1.3);
        co_yield AnimateRewardsToFinalLocations(icons, true);
        co_return;
    }
    for (const auto& icon : icons) {   // make room for the gold
        const Vector3 place = icon->GetTransform().GetPosition() - Vector3(0.5f, 0, 0);
        icon->GetTransform().SetPosition(place);
        if (icon->amountText) icon->amountText->GetTransform().SetPosition(place);
    }
    const int slots = puData->bundles.empty() ? 1 : static_cast<int>(std::ssize(puData->bundles.front().goods));
    const Vector3 slot = GetWorldPos(slots - 1, slots, false);
    co_yield Commands::WaitForSeconds(0.5);
    for (const auto& icon : goldIcons) {
        icon->GetObject().SetActive(true);
        icon->PlayBounceAnimation();
        icon->GetTransform().SetPosition(slot);
        icon->amountText = CreateText(itemAmountText, slot);
        icon->amountText->Show(puData->additionalGold, Kind::Count, MidWaitingTime, true);
        icon->PlayIncreaseParticles();
        if (icon->firstItem) CountInAdditionalGold(icon->amountText, slot, 0);
    }
    co_yield Commands::WaitForSeconds(0.5);
    Commands::RunOn(AnimateRewardsToFinalLocations(goldIcons, false), *this);
    co_yield Commands::WaitForSeconds(0.5);
    co_yield AnimateRewardsToFinalLocations(icons, true);
}

// Shows the additional gold next to the reward, and adds it to the displayed total.
void PopupRewardsFly::CountInAdditionalGold(Handle<ItemAmountText> total, Vector3 place, int initialMoney) {
    const int added = puData->additionalGold;
    ItemAmountText& bonus = CreateText(additionalItemAmountText, place);
    bonus.Show(added, Kind::AdditionalGold, MidWaitingTime);
    const Ref<int> count([initialMoney] { return initialMoney; }, [total](int value) {
        if (total) total->GetAmountText()->SetText(ItemAmountText::Format(value, Kind::Count));
    });
    Commands::RunOn(Commands::Parallel(Commands::ChangeTo(count, initialMoney + added, 0.6),
                                       Commands::MoveBy(bonus, {0, 150, 0}, MaxTimeIncreaseMoney, Ease::InOutSin(), true)),
                    *this);
}

CommandEnumerator PopupRewardsFly::AnimateRewardsToFinalLocations(Icons icons, bool lastRewardsAnimated) {
    const auto run = std::make_shared<Run>();
    PlayPanel("MoveIn");
    if (topPanel) co_yield Commands::WaitForSeconds(0.5);
    for (const auto& icon : icons) {
        if (!icon->info.isFlyingToTopPanel) continue;   // this icon has already arrived at its own destination
        if (icon->amountText) icon->amountText->Hide(0, 0.3);
        icon->FlyToTarget(icon->info.finalTarget, puData->flyToTopSpeed, [this, run](RewardFlyObject& arrived) {
            if (arrived.info.isFlyingToTopPanel) ArriveAtCounter(arrived);
            PlayArrivalSound(arrived.info.amount, *run);
        });
        co_yield Commands::WaitForSeconds(AnimationItemInteval);
    }
    co_yield Commands::WaitForSeconds(1.2);
    co_yield Commands::WaitWhile([this] { return goldCurrency->IsCounting(); }, maxCountFrames);
    if (lastRewardsAnimated) isClaimed = true;
}

}  // namespace Corvex::Zuzivaz
