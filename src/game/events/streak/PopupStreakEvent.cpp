#include "game/events/streak/PopupStreakEvent.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "game/audio/AudioController.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/streak/PopupStreakEventInfo.h"
#include "game/events/streak/StreakEventLook.h"
#include "game/events/streak/StreakEventStrikeView.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupFastForward.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/widgets/scroll/AutoScroller.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEase;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Engine::Handle;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupStreakEvent)

namespace {

// Positions of the basket and of the scrolled view when the player is at a floor of the lighthouse.
//   strike: how far the basket hangs below the middle of the floor
//   scroll: how much of the floor is hidden below the view; if negative, how much room is visible below the floor
//   climb:  replaces `scroll` when the player has just climbed to the floor
struct Layout {
    float strike, scroll, climb;
};
constexpr float seaBelow = 210, skyAbove = 260;
constexpr Layout ground{33, -seaBelow, -seaBelow}, top{-182, -250, -250}, floorLayout{-32, -215, -480};

constexpr double secondsPerFloorOnFirstVisit = 0.5, maxSecondsOnFirstVisit = 7;   // scrolling from the top down to the player
constexpr double secondsPerFloorUp = 2.5, maxSecondsUp = 7;
constexpr double secondsPerFloorDown = 0.3, maxSecondsDown = 3;
constexpr double scrollDelay = 0.2;   // The view follows the basket a bit later. This is shorter than the shortest climb or fall.
constexpr double pauseAfterFall = 3.1;
constexpr float betweenClouds = 430;

// Returns one of the pictures, but not `previous` if there is a choice. Returns null if there are no pictures.
Engine::SpriteRef PickOther(std::vector<Engine::SpriteRef> pictures, const Engine::SpriteRef& previous) {
    std::erase(pictures, previous);
    return pictures.empty() ? previous : Extension::GenericEnumerableExtensions::Random(pictures);
}

}  // namespace

void PopupStreakEvent::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, nodeTemplate, basket, completedView, completedBalloons, anchor, cloudAnchor, cloudTemplate, scrollRect,
             scroller, infoButton, litFloors);
}

void PopupStreakEvent::OnCreate() {
    PopupBase::OnCreate();
    infoButton->clicked.Add(this, &PopupStreakEvent::OnInfoClicked);
}

StreakEventSetting& PopupStreakEvent::GetSetting() {
    return GetPlayer().GetProgress().GetEvent<StreakEventSetting>();
}

// Builds the lighthouse as the player saw it last time. Open() then animates what has changed since.
void PopupStreakEvent::UpdatePopup(const PopupData& newData) {
    StreakEventSetting& setting = GetSetting();
    setting.isPopupOpen = true;   // the event doesn't end while the player is looking at the lighthouse
    opening.Stop();
    if (!setting.IsActive()) return;
    completedView->SetActive(setting.GetHasSeenEventCompleted());
    completedBalloons->SetActive(false);
    scrollRect->SetEnabled(true);
    setting.SetHasNewsForMap(false);   // the button on the map needn't announce the progress any more
    ReadNodes();
    ReadProgress();
    BuildLighthouse();
    basket->Init(setting.GetMaxBalloons());
    opening = Commands::RunOn(Open(), PopupManager::GetInstance());
}

// Reads what the popup has last shown, and what has happened since then. The animation goes from one to the other.
void PopupStreakEvent::ReadProgress() {
    const StreakEventSetting& setting = GetSetting();
    // Limit the player's position to the top floor, because a new configuration can have fewer floors than the player has climbed.
    const int topFloor = static_cast<int>(nodes.size()) - 1;
    progress = {.hasVisitedBefore = setting.GetHasOpenedPopup(),
                .hasNewBalloons = setting.GetShowRefill(),
                .hasFallen = setting.GetShouldFall(),
                .shownFloor = std::min(setting.GetLastSeenFloor(), topFloor),
                .shownBalloons = setting.GetLastSeenBalloons(),
                .currentFloor = std::min(setting.GetCurrentFloor(), topFloor),
                .currentBalloons = setting.GetBalloonsLeft(),
                .highestFloor = std::min(setting.GetLastSeenHighestFloor(), topFloor)};
    // Players lose a balloon with each lost level. A climb doesn't show how balloons burst, only how new ones appear.
    const bool hidesLostBalloons = progress.IsClimbing() && !progress.hasNewBalloons;
    if (hidesLostBalloons) progress.shownBalloons = progress.currentBalloons;
}

// --- The lighthouse

// Reads the floors of the lighthouse from the configuration. Some floors are checkpoints, and some checkpoints have a reward.
void PopupStreakEvent::ReadNodes() {
    const StreakEventSetting& setting = GetSetting();
    nodes.clear();
    const auto checkPoints = setting.GetCheckPoints();
    for (int id = 0; id <= setting.GetTopFloor(); ++id) {
        Node& node = nodes.emplace_back(Node{.id = id});
        const auto checkPoint = std::ranges::find(checkPoints, id, &StreakEvent::CheckPoint::nodeId);
        node.isCheckpoint = checkPoint != checkPoints.end();
        if (!node.isCheckpoint || checkPoint->bundleId.empty()) continue;
        auto reward = GetConfiguration().GetBundleById(checkPoint->bundleId);
        if (reward) node.reward = std::make_shared<const Bundle>(std::move(*reward));
    }
}

// Stacks the floors on top of each other, from the ground to the top. The lit windows look different on neighbouring floors.
void PopupStreakEvent::BuildLighthouse() {
    for (const auto& view : nodeViews) view->GetObject().Destroy();
    nodeViews.clear();
    float height = seaBelow;
    std::vector<float> centers;   // height of the middle of each floor
    Engine::SpriteRef litWindows;
    for (const Node& node : nodes) {
        auto& view = Engine::SceneObject::Instantiate(nodeTemplate, anchor.Get());
        view.GetObject().SetName("Node" + std::to_string(node.id));
        view.GetObject().SetActive(true);
        view.GetTransform().SetAsFirstSibling();   // each floor is drawn behind the one below, whose roof overlaps it
        nodeViews.emplace_back(&view);
        NodeViewData data = GetNodeViewData(node, progress.shownFloor);
        litWindows = PickOther(litFloors, /*previous=*/litWindows);
        data.activeFloorAsset = litWindows;
        view.Init(data);
        const float floorHeight = view.GetPictureHeight();
        view.GetTransform().SetHeight(floorHeight);
        centers.push_back(height + floorHeight / 2);
        height += floorHeight;
    }
    scroller->GetScrollViewContentRect()->SetHeight(height + skyAbove);
    // Positions are relative to the upper edge of `anchor`, which is always as high as the scroll view's content.
    for (std::size_t i = 0; i < nodeViews.size(); ++i) {
        nodeViews[i]->GetTransform().SetAnchoredPosition({0, centers[i] - anchor->GetSize().y});
    }
    BuildClouds(height);
    StreakEventLook::ApplySkin(GetObject());
}

// Places clouds alternately on the left and on the right.
void PopupStreakEvent::BuildClouds(float height) {
    for (const auto& cloud : clouds) cloud->Destroy();
    clouds.clear();
    for (float y = seaBelow + 2 * betweenClouds; y < height; y += betweenClouds) {
        auto& cloud = Engine::SceneObject::Instantiate(*cloudTemplate, cloudAnchor.Get());
        const float side = clouds.size() % 2 ? 1.f : -1.f;
        cloud.GetTransform().SetAnchoredPosition({side * Engine::Random::Range(190.f, 270.f), y});
        cloud.GetTransform().SetLocalScale(Engine::Vector3(Engine::Random::Range(0.7f, 1.3f)));
        cloud.SetActive(true);
        clouds.emplace_back(&cloud);
    }
}

// Returns how a floor looks while the basket is at `basketFloor`. All floors up to there are lit. If players fall down to the
// ground in this event, all floors that they have ever reached stay lit.
NodeViewData PopupStreakEvent::GetNodeViewData(const Node& node, int basketFloor) const {
    StreakEventSetting& setting = GetSetting();
    const int highestLitFloor = setting.FallsToGround() ? std::max(basketFloor, progress.highestFloor) : basketFloor;
    const int lastFloor = static_cast<int>(nodes.size()) - 1;
    // If a new configuration changes the lighthouse while the popup is open, the last floor here isn't the top any more.
    const bool isTop = node.id == lastFloor && node.id == setting.GetTopFloor();
    return {.nodeId = node.id,
            .isCheckPoint = node.isCheckpoint,
            .containRewards = node.reward != nullptr,
            .claimed = setting.IsRewardClaimed(node.id),
            .isNodeActive = highestLitFloor >= node.id,
            .nodeViewType = node.id == 0 ? NodeViewType::Base : isTop ? NodeViewType::Terrace : NodeViewType::Floor};
}

void PopupStreakEvent::RefreshNode(int floor, int basketFloor, bool movingUp) {
    nodeViews.at(floor)->UpdateUI(GetNodeViewData(nodes.at(floor), basketFloor), movingUp);
}

void PopupStreakEvent::RefreshNodes(int basketFloor) {
    for (const Node& node : nodes) RefreshNode(node.id, basketFloor);
}

bool PopupStreakEvent::CanClaim(const Node& node, int basketFloor) const {
    return node.reward && basketFloor >= node.id && !GetSetting().IsRewardClaimed(node.id);
}

// Some floors are checkpoints. On its way up, the basket stops at a checkpoint if the player can claim a reward there. It also
// stops at the first checkpoint if the player gets new balloons (areBalloonsDue), because they appear there.
bool PopupStreakEvent::StopsAt(const Node& node, bool areBalloonsDue) const {
    return node.isCheckpoint && (areBalloonsDue || CanClaim(node, /*basketFloor=*/node.id));
}

// --- The basket

namespace {

const Layout& GetLayout(int floor, int topFloor) { return floor == 0 ? ground : floor == topFloor ? top : floorLayout; }

}  // namespace

float PopupStreakEvent::GetBasketHeight(int floor) const {
    const float height = anchor->GetSize().y + nodeViews.at(floor)->GetTransform().GetAnchoredPosition().y;
    return height - GetLayout(floor, static_cast<int>(nodes.size()) - 1).strike;
}

void PopupStreakEvent::PlaceBasket(int floor) {
    Engine::Transform& place = basket->GetTransform();
    place.SetAnchoredPosition({place.GetAnchoredPosition().x, GetBasketHeight(floor)});
}

// Moves the player's basket up or down to a floor of the lighthouse.
CommandDelegate PopupStreakEvent::MoveBasket(int floor, double seconds, CommandEase ease) const {
    const Handle<Engine::Transform> place(&basket->GetTransform());
    const Ref<float> height([place] { return place->GetAnchoredPosition().y; },
                            [place](float y) { place->SetAnchoredPosition({place->GetAnchoredPosition().x, y}); });
    return Commands::ChangeTo(height, GetBasketHeight(floor), seconds, std::move(ease));
}

// Calls `onFloor` for one floor after another while the basket moves past them. MoveBasket() needs the same `seconds` and `ease`.
CommandDelegate PopupStreakEvent::PassFloors(Floors floors, double seconds, CommandEase ease,
                                             std::function<void(int floor)> onFloor) {
    const auto passedCount = std::make_shared<int>(0);
    return Commands::Duration([=, floors = std::move(floors)](double share) {
        constexpr double tolerance = 0.001;   // for rounding errors
        const int floorCount = static_cast<int>(floors.size());
        while (*passedCount < floorCount && share * floorCount >= *passedCount + 1 - tolerance) {
            const int floor = floors[*passedCount];
            ++*passedCount;
            onFloor(floor);
        }
    }, seconds, std::move(ease));
}

// --- Showing what has changed

// Shows what has happened since the player last opened the popup: balloons that they have lost, a climb, or a fall. Afterwards,
// these changes count as seen.
CommandEnumerator PopupStreakEvent::Open() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);
    co_yield Commands::WaitForFrames(1);   // until the popup is visible
    const int topFloor = static_cast<int>(nodes.size()) - 1;
    RefreshNodes(progress.shownFloor);
    PlaceBasket(progress.shownFloor);
    basket->ShowBalloons(progress.shownBalloons);
    if (!progress.hasVisitedBefore) co_yield ShowLighthouse();

    // If the player is about to fall, leave room below them. There is more of it if they fall several floors.
    const int floorsToFall = progress.hasFallen ? progress.shownFloor - progress.currentFloor : 0;
    const float roomBelow = floorsToFall == 0 ? 0.f : floorsToFall == 1 ? 240.f : 310.f;
    scroller->SnapToItem(nodeViews.at(progress.shownFloor)->GetTransform(),
                         GetLayout(progress.shownFloor, topFloor).scroll - roomBelow);
    co_yield Commands::WaitForSeconds(progress.hasVisitedBefore ? 1 : 0.2);
    co_yield ShowChanges();
    GetSetting().MarkChangesAsSeen();
    ReadProgress();

    co_yield ShowCompletion();
    GrantSkippedRewards();   // those that ShowChanges() hasn't shown
    RefreshNodes(progress.currentFloor);
    const bool isAtTop = progress.currentFloor == topFloor;
    scrollRect->SetEnabled(!isAtTop);   // players who have reached the top stay there
}

// On the player's first visit, scrolls from the top of the lighthouse down to them.
CommandEnumerator PopupStreakEvent::ShowLighthouse() {
    scroller->SnapToTop();
    co_yield Commands::WaitForSeconds(1);
    const int topFloor = static_cast<int>(nodes.size()) - 1;
    const Handle<Engine::Transform> playerFloor(&nodeViews.at(progress.shownFloor)->GetTransform());
    const float positionInView = GetLayout(progress.shownFloor, topFloor).scroll;
    const double seconds = std::min(topFloor * secondsPerFloorOnFirstVisit, maxSecondsOnFirstVisit);
    co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::Streakevent_Begin),
                                scroller->ScrollToItem(playerFloor, positionInView, seconds, Ease::InOutQuint()));
}

// Returns the floors that the player has climbed since they last opened the popup. The basket stops at each checkpoint where they
// get a reward or new balloons. So there is a list for each part of the climb, which ends with the floor of the stop.
std::vector<PopupStreakEvent::Floors> PopupStreakEvent::SplitClimbAtStops() const {
    std::vector<Floors> parts(1);
    bool areBalloonsDue = progress.hasNewBalloons;   // the basket always stops at the first checkpoint to get them
    for (int floor = progress.shownFloor + 1; floor <= progress.currentFloor; ++floor) {
        parts.back().push_back(floor);
        if (!StopsAt(nodes.at(floor), areBalloonsDue)) continue;
        areBalloonsDue = false;
        if (floor < progress.currentFloor) parts.emplace_back();
    }
    return parts;
}

// Moves the player's basket from the floor where they last saw it to their current floor. On the way up, it stops wherever the
// player gets something.
CommandEnumerator PopupStreakEvent::ShowChanges() {
    if (progress.IsClimbing()) {
        const std::vector<Floors> parts = SplitClimbAtStops();
        for (const Floors& floors : parts) co_yield Climb(floors);
    } else {
        if (progress.shownBalloons != progress.currentBalloons || progress.hasFallen) {
            co_yield basket->BurstBalloons(progress.hasFallen ? 0 : progress.currentBalloons);
        }
        if (progress.hasFallen) {
            Floors passed;
            for (int floor = progress.shownFloor; floor >= progress.currentFloor; --floor) passed.push_back(floor);
            co_yield Fall(std::move(passed));
        }
    }
    basket->ShowBalloons(progress.currentBalloons);
}

// In the lighthouse event, each won level lifts the player's basket, which hangs on balloons, by one floor. Shows how the basket
// rises past the floors in `passed`, which light up. At the last of them, the player may get new balloons or a reward.
CommandEnumerator PopupStreakEvent::Climb(Floors passed) {
    const int target = passed.back();
    const int floorCount = static_cast<int>(passed.size());
    const double seconds = std::min(floorCount * secondsPerFloorUp, maxSecondsUp);
    const auto lightUp = [self = Handle(this)](int floor) { self->LightUpPassedFloor(floor); };
    basket->SetMood("joy");
    co_yield Commands::Parallel(
        Commands::PlayAudio(SoundEffectType::Streakevent_RiseUp), MoveBasket(target, seconds, Ease::InOutQuart()),
        PassFloors(passed, seconds, Ease::InOutQuart(), lightUp),   // calls lightUp() when the basket passes a floor
        Commands::Delayed(scrollDelay, ScrollUpTo(target, seconds - scrollDelay)));
    co_yield StopAtCheckpoint(target);   // shows what the player gets there, if anything
}

// Lets the view follow the basket when it rises to a higher floor of the lighthouse.
CommandDelegate PopupStreakEvent::ScrollUpTo(int floor, double seconds) const {
    const int topFloor = static_cast<int>(nodes.size()) - 1;
    const bool hasClimbedOneFloor = progress.currentFloor - progress.shownFloor == 1;
    const bool leavesGround = floor == 1, reachesTop = floor == topFloor;
    // The next floor is already in view. Only at the ground and at the top, the view has other positions.
    if (hasClimbedOneFloor && !leavesGround && !reachesTop) return Commands::None();
    const Handle<Engine::Transform> floorInView(&nodeViews.at(floor)->GetTransform());
    const float positionInView = GetLayout(floor, topFloor).climb;
    return scroller->ScrollToItem(floorInView, positionInView, seconds, Ease::InOutQuart());
}

// Called when the basket rises past a floor of the lighthouse. Switches on the lights of that floor.
void PopupStreakEvent::LightUpPassedFloor(int floor) {
    const bool isStop = StopsAt(nodes.at(floor), /*areBalloonsDue=*/progress.hasNewBalloons);
    if (isStop) {
        nodeViews.at(floor)->LightUp();   // only the lights, because StopAtCheckpoint() shows what the player gets here
    } else {
        RefreshNode(floor, /*basketFloor=*/floor, /*movingUp=*/true);
    }
}

// Shows what the player gets at a checkpoint: new balloons in place of those that they have lost, and then the reward, if they
// haven't had it yet. Does nothing on floors that give them neither. At the top, the player needs no balloons any more.
CommandEnumerator PopupStreakEvent::StopAtCheckpoint(int floor) {
    const Node& node = nodes.at(floor);
    if (!StopsAt(node, progress.hasNewBalloons)) co_return;
    const auto view = nodeViews.at(floor);
    const bool isTop = floor == std::ssize(nodes) - 1;
    if (!isTop) {
        co_yield view->PlayCheckPoint();
        if (progress.hasNewBalloons) co_yield basket->ShowRefill(progress.shownBalloons, progress.currentBalloons);
    }
    progress.hasNewBalloons = false;
    const bool hasReward = CanClaim(node, /*basketFloor=*/floor);
    if (hasReward) co_yield view->PlayReward();
    GetSetting().MarkChangesAsSeen();   // if the game ends while the gift is open, the climb isn't shown again
    // GrantReward() returns nothing if there is no reward, or if a new configuration has just removed it.
    if (const auto reward = GetSetting().GrantReward(floor)) {
        GiftEffectData gift;
        gift.gift = {.goods = *reward, .giftType = isTop ? GiftType::StreakEventFinal : GiftType::StreakEventRegular};
        co_yield PopupManager::GetInstance().ShowPopupAndWait<GiftEffect>(gift);
    }
    RefreshNode(floor, /*basketFloor=*/floor);   // the basket is still at this floor
    if (hasReward) co_yield view->ShowClaimed();
}

// Lets the player's basket fall past the floors in `passed`, from top to bottom, and switches their lights off. At the end, the
// player gets new balloons.
CommandEnumerator PopupStreakEvent::Fall(Floors passed) {
    const int target = passed.back(), topFloor = static_cast<int>(nodes.size()) - 1;
    const int floorCount = static_cast<int>(passed.size());
    const double seconds = std::min(floorCount * secondsPerFloorDown, maxSecondsDown);
    const Handle<Engine::Transform> targetFloor(&nodeViews.at(target)->GetTransform());
    // All floors above the basket are dark. So draw each floor that the basket passes as if the basket had already reached
    // `target`.
    const auto switchOff = [self = Handle(this), target](int floor) { self->RefreshNode(floor, /*basketFloor=*/target); };
    co_yield Commands::Parallel(
        Commands::PlayAudio(SoundEffectType::Streakevent_FallingDown), MoveBasket(target, seconds, Ease::InSin()),
        PassFloors(passed, seconds, Ease::InSin(), switchOff), basket->Tumble(seconds),
        Commands::Delayed(scrollDelay, scroller->ScrollToItem(targetFloor, GetLayout(target, topFloor).scroll,
                                                              seconds - scrollDelay, Ease::InSin())));
    co_yield Commands::Parallel(basket->ShowFallEnd(), Commands::WaitForSeconds(pauseAfterFall));
}

// Congratulates players who have reached the top of the lighthouse. The balloons only fly the first time.
CommandEnumerator PopupStreakEvent::ShowCompletion() {
    StreakEventSetting& setting = GetSetting();
    const bool isComplete = setting.HasReachedTop();
    completedView->SetActive(isComplete);
    if (!isComplete || setting.GetHasSeenEventCompleted()) co_return;
    setting.SetHasSeenEventCompleted(true);
    completedBalloons->SetActive(true);
    co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::Streakevent_Final),
                                Commands::Appear(completedView), Commands::WaitForSeconds(2.5));
    completedBalloons->SetActive(false);
}

// Grants the rewards of all floors up to the player's own that they haven't got yet, without showing them.
void PopupStreakEvent::GrantSkippedRewards() {
    for (const Node& node : nodes) {
        if (CanClaim(node, progress.currentFloor)) GetSetting().GrantReward(node.id);
    }
}

// --- The help button, and closing the popup

void PopupStreakEvent::OnInfoClicked() {
    const bool isAnimating = opening.IsRunning();
    if (GetSetting().IsActive() && !isAnimating) PopupManager::GetInstance().ShowPopup<PopupStreakEventInfo>();
}

// During the animation, players can't close the popup. But they can leave when the lighthouse is introduced on their first visit.
void PopupStreakEvent::ClosePopup() {
    StreakEventSetting& setting = GetSetting();
    const bool isAnimating = opening.IsRunning();
    if (isAnimating) {
        if (progress.hasVisitedBefore) return;
        opening.Stop();
        setting.MarkChangesAsSeen();   // don't show the rest of the animation next time
        ReadProgress();
        GrantSkippedRewards();   // all rewards up to the current floor that the player hasn't got yet
    }
    AudioController::GetInstance().StopAudio(SoundEffectType::Streakevent_Begin);
    PopupBase::ClosePopup();
    setting.RefreshEvent();   // updates the button on the map
}

// Stops the animation if another popup replaces this one. The player sees the rest of the animation the next time they open the
// popup.
void PopupStreakEvent::OnDisable() {
    opening.Stop();
    if (DataFramework::IsNotNull()) GetSetting().isPopupOpen = false;
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
