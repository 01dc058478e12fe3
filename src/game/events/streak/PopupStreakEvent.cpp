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
struct Layout {
    float basketBelowMiddle;    // how far the basket hangs below the middle of the floor
    float positionInView;       // how much of the floor is hidden below the view; if negative, how much room is visible below it
    float positionAfterClimb;   // replaces `positionInView` when the player has just climbed to the floor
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
    LIST_FIELDS(fields, nodeTemplate, basket, completedView, completedBalloons, anchor, cloudAnchor, cloudTemplate, scrollRect,
                scroller, infoButton, litFloors);
}

void PopupStreakEvent::OnCreate() {
    PopupBase::OnCreate();
    infoButton->clicked.Add(this, &PopupStreakEvent::OnInfoClicked);
}

StreakEventSetting& PopupStreakEvent::GetSetting() {
    return GetPlayer().GetProgress().GetEvent<StreakEventSetting>();
}

// In this event, players climb a lighthouse in a basket under balloons: one floor for each level that they win. Called when the
// popup opens. Shows the lighthouse as they last saw it. Open() then animates what has happened since.
void PopupStreakEvent::UpdatePopup(const PopupData& newData) {
    StreakEventSetting& setting = GetSetting();
    setting.isPopupOpen = true;   // the event doesn't end while the player is looking at the lighthouse
    opening.Stop();               // in case the last animation is still running
    if (!setting.IsActive()) return;
    completedView->SetActive(setting.GetHasSeenEventCompleted());   // congratulates players who have reached the top
    completedBalloons->SetActive(false);
    scrollRect->SetEnabled(true);
    setting.SetHasNewsForMap(false);   // the button on the map needn't announce the progress any more
    ReadNodes();                       // the floors of the lighthouse
    ReadProgress();
    BuildLighthouse();
    basket->Init(setting.GetMaxBalloons());
    opening = Commands::RunOn(Open(), PopupManager::GetInstance());
}

// In this event, players climb a lighthouse by winning levels. Reads where they were when they last looked at it, and where they
// are now. The popup then animates the way from there to here.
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
    // Players lose a balloon with each lost level. But if they have climbed since, the popup only shows the climb, and no balloons
    // that burst. So it begins with the balloons that are left.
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

// Creates the lighthouse that the player climbs in this event, with the clouds around it.
void PopupStreakEvent::BuildLighthouse() {
    for (const auto& view : nodeViews) view->GetObject().Destroy();
    nodeViews.clear();
    float height = seaBelow;
    Engine::SpriteRef litWindows;
    for (const Node& node : nodes) {
        auto& view = Engine::SceneObject::Instantiate(nodeTemplate, anchor.Get());
        view.GetObject().SetName("Node" + std::to_string(node.id));
        view.GetObject().SetActive(true);
        view.GetTransform().SetAsFirstSibling();   // each floor is drawn behind the one below, whose roof overlaps it
        nodeViews.emplace_back(&view);
        NodeViewData data = GetNodeViewData(node, progress.shownFloor);
        litWindows = PickOther(litFloors, /*previous=*/litWindows);   // neighbouring floors have different windows
        data.activeFloorAsset = litWindows;
        view.Init(data);
        view.GetTransform().SetHeight(view.GetPictureHeight());
        height += view.GetPictureHeight();
    }
    scroller->GetScrollViewContentRect()->SetHeight(height + skyAbove);   // also changes the height of `anchor`, which fills it
    StackFloors();
    BuildClouds(height);
    StreakEventLook::ApplySkin(GetObject());   // the event can have its own pictures
}

// Places the floors of the lighthouse on top of each other. The lowest one stands above the sea.
void PopupStreakEvent::StackFloors() {
    // Positions are relative to the upper edge of `anchor`, the parent of all floors.
    const float totalHeight = anchor->GetSize().y;
    float lowerEdge = seaBelow;
    for (const auto& view : nodeViews) {
        const float floorHeight = view->GetPictureHeight(), center = lowerEdge + floorHeight / 2;
        view->GetTransform().SetAnchoredPosition({0, center - totalHeight});
        lowerEdge += floorHeight;
    }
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

// The player climbs a lighthouse in a basket. Returns how one of its floors ("nodes") looks while the basket is at `basketFloor`.
NodeViewData PopupStreakEvent::GetNodeViewData(const Node& node, int basketFloor) const {
    StreakEventSetting& setting = GetSetting();
    // The floors are lit up to the basket. But in some events, players who fall start again on the ground. In these events, all
    // floors that they have ever reached stay lit.
    int highestLitFloor = basketFloor;
    if (setting.FallsToGround()) highestLitFloor = std::max(basketFloor, progress.highestFloor);

    const int lastFloor = static_cast<int>(nodes.size()) - 1;
    // If a new configuration makes the lighthouse higher while the popup is open, the last floor here isn't the top any more.
    const bool isTop = node.id == lastFloor && node.id == setting.GetTopFloor();
    NodeViewType type = NodeViewType::Floor;
    if (isTop) type = NodeViewType::Terrace;
    if (node.id == 0) type = NodeViewType::Base;
    return {.nodeId = node.id,
            .isCheckPoint = node.isCheckpoint,
            .containRewards = node.reward != nullptr,
            .claimed = setting.IsRewardClaimed(node.id),
            .isNodeActive = node.id <= highestLitFloor,
            .nodeViewType = type};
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
    return height - GetLayout(floor, static_cast<int>(nodes.size()) - 1).basketBelowMiddle;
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

// Calls `onFloor` for each floor when the basket passes it. MoveBasket() moves the basket at the same time. Pass the same `seconds`
// and `ease` to both functions, so that they stay in step.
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

// Called when the popup opens. In this event, players climb a lighthouse in a basket under balloons. Shows what has happened since
// they last saw it: a climb, burst balloons, or a fall.
CommandEnumerator PopupStreakEvent::Open() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);   // taps speed up the animation
    co_yield Commands::WaitForFrames(1);                                 // until the popup is visible
    const int topFloor = static_cast<int>(nodes.size()) - 1;
    RefreshNodes(progress.shownFloor);
    PlaceBasket(progress.shownFloor);
    basket->ShowBalloons(progress.shownBalloons);
    if (!progress.hasVisitedBefore) co_yield ShowLighthouse();

    // If the player is about to fall, GetRoomForFall() moves the view down, so that they see the floors below.
    const float positionInView = GetLayout(progress.shownFloor, topFloor).positionInView - GetRoomForFall();
    scroller->SnapToItem(nodeViews.at(progress.shownFloor)->GetTransform(), positionInView);
    // Let the player see where they were before. On the first visit, ShowLighthouse() has just shown that.
    co_yield Commands::WaitForSeconds(progress.hasVisitedBefore ? 1 : 0.2);
    co_yield ShowChanges();
    GetSetting().MarkChangesAsSeen();
    ReadProgress();   // from now on, `progress` contains no changes any more

    co_yield ShowCompletion();
    GrantSkippedRewards();   // rewards that the player has reached, but that ShowChanges() hasn't shown
    RefreshNodes(progress.currentFloor);
    const bool isAtTop = progress.currentFloor == topFloor;
    scrollRect->SetEnabled(!isAtTop);   // players who have reached the top can't scroll away from there
}

// If the player is about to fall, the floors below them must be visible. Returns how much further down the view has to begin.
float PopupStreakEvent::GetRoomForFall() const {
    const int floorsToFall = progress.hasFallen ? progress.shownFloor - progress.currentFloor : 0;
    if (floorsToFall == 0) return 0;
    return floorsToFall == 1 ? 240.f : 310.f;
}

// Called when the player opens the event's popup for the first time. Shows them the whole lighthouse that they can climb: scrolls
// from the top down to their basket.
CommandEnumerator PopupStreakEvent::ShowLighthouse() {
    scroller->SnapToTop();
    co_yield Commands::WaitForSeconds(1);
    const int topFloor = static_cast<int>(nodes.size()) - 1;
    const Handle<Engine::Transform> playerFloor(&nodeViews.at(progress.shownFloor)->GetTransform());
    const float positionInView = GetLayout(progress.shownFloor, topFloor).positionInView;   // at the end
    // Usually the player is still at the bottom, so the way is as long as the lighthouse is high.
    const double seconds = std::min(topFloor * secondsPerFloorOnFirstVisit, maxSecondsOnFirstVisit);
    co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::Streakevent_Begin),
                                scroller->ScrollToItem(playerFloor, positionInView, seconds, Ease::InOutQuint()));
}

// The player has climbed some floors of the lighthouse since they last saw it. On the way up, their basket stops at floors where
// they get something. Returns the parts of the climb. Each part is a list of floors, and ends where the basket stops.
std::vector<PopupStreakEvent::Floors> PopupStreakEvent::SplitClimbAtStops() const {
    std::vector<Floors> parts(1);
    // If the player gets new balloons, the basket stops at the first checkpoint to take them. At all others, it only stops for
    // rewards.
    bool areBalloonsDue = progress.hasNewBalloons;
    for (int floor = progress.shownFloor + 1; floor <= progress.currentFloor; ++floor) {
        parts.back().push_back(floor);
        if (!StopsAt(nodes.at(floor), areBalloonsDue)) continue;
        areBalloonsDue = false;   // every stop is at a checkpoint, so the player has the balloons now
        const bool goesOn = floor < progress.currentFloor;
        if (goesOn) parts.emplace_back();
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
            // Players who have fallen have lost all balloons, but already have new ones.
            co_yield basket->BurstBalloons(/*remaining=*/progress.hasFallen ? 0 : progress.currentBalloons);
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
    const float positionInView = GetLayout(floor, topFloor).positionAfterClimb;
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

// The player climbs the lighthouse in a basket under balloons, and has arrived at a floor. If the floor is a checkpoint, shows what
// they get there: a reward, and balloons in place of those that they have lost.
CommandEnumerator PopupStreakEvent::StopAtCheckpoint(int floor) {
    const Node& node = nodes.at(floor);
    if (!StopsAt(node, progress.hasNewBalloons)) co_return;
    const auto view = nodeViews.at(floor);
    const bool isTop = floor == std::ssize(nodes) - 1;
    if (!isTop) {   // at the top, the player doesn't need the balloons any more
        co_yield view->PlayCheckPoint();
        if (progress.hasNewBalloons) co_yield basket->ShowRefill(progress.shownBalloons, progress.currentBalloons);
    }
    progress.hasNewBalloons = false;   // they only appear at the first checkpoint on the way up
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

// The player has lost so many levels that their basket has no balloons left. Lets it fall down the lighthouse, past the floors in
// `passed`, which get dark. They are listed from top to bottom.
CommandEnumerator PopupStreakEvent::Fall(Floors passed) {
    const int target = passed.back(), topFloor = static_cast<int>(nodes.size()) - 1;
    const int floorCount = static_cast<int>(passed.size());
    const double seconds = std::min(floorCount * secondsPerFloorDown, maxSecondsDown);
    const Handle<Engine::Transform> targetFloor(&nodeViews.at(target)->GetTransform());
    const float positionInView = GetLayout(target, topFloor).positionInView;   // at the end
    // Floors above the basket are dark. So each floor that the basket passes is shown as if the basket had already arrived at
    // `target`.
    const auto switchOff = [self = Handle(this), target](int floor) { self->RefreshNode(floor, /*basketFloor=*/target); };
    co_yield Commands::Parallel(
        Commands::PlayAudio(SoundEffectType::Streakevent_FallingDown), MoveBasket(target, seconds, Ease::InSin()),
        PassFloors(passed, seconds, Ease::InSin(), switchOff),   // calls switchOff() when the basket passes a floor
        basket->Tumble(seconds),
        Commands::Delayed(scrollDelay, scroller->ScrollToItem(targetFloor, positionInView, seconds - scrollDelay, Ease::InSin())));
    // The basket hits the floor, and gets new balloons.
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

// Called when the player wants to close the popup. When it opens, an animation shows how they have climbed the lighthouse, and what
// they get for it. They can only skip it on their first visit. It takes longer then, because it first shows the whole lighthouse.
void PopupStreakEvent::ClosePopup() {
    const bool isAnimating = opening.IsRunning();
    if (isAnimating && progress.hasVisitedBefore) return;
    if (isAnimating) SkipAnimation();
    AudioController::GetInstance().StopAudio(SoundEffectType::Streakevent_Begin);   // belongs to the introduction
    PopupBase::ClosePopup();
    GetSetting().RefreshEvent();   // updates the button on the map
}

// Stops the animation that shows how the player has climbed the lighthouse. They get the rewards that they would have seen in it.
void PopupStreakEvent::SkipAnimation() {
    opening.Stop();
    GetSetting().MarkChangesAsSeen();   // the popup doesn't show the rest of the animation next time
    ReadProgress();                     // the player's floor, up to which GrantSkippedRewards() looks for rewards
    GrantSkippedRewards();
}

// Stops the animation if another popup replaces this one. The player sees the rest of the animation the next time they open the
// popup.
void PopupStreakEvent::OnDisable() {
    opening.Stop();
    if (DataFramework::IsNotNull()) GetSetting().isPopupOpen = false;
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
