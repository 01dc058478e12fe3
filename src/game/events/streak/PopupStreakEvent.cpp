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

constexpr double secondsPerFloorUp = 2.5, maxSecondsUp = 7;
constexpr double secondsPerFloorDown = 0.3, maxSecondsDown = 3;
constexpr double pauseAfterFall = 3.1;
constexpr float betweenClouds = 430;

}  // namespace

void PopupStreakEvent::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, nodeTemplate, strikeView, completedView, completedBalloons, anchor, cloudAnchor, cloudTemplate, scrollRect,
             scroller, infoButton, litFloors);
}

void PopupStreakEvent::OnCreate() {
    PopupBase::OnCreate();
    infoButton->clicked.Add(this, &PopupStreakEvent::OnInfoClicked);
}

StreakEventSetting& PopupStreakEvent::GetSetting() {
    return GetPlayer().GetProgress().GetEvent<StreakEventSetting>();
}

void PopupStreakEvent::UpdatePopup(const PopupData& newData) {
    StreakEventSetting& setting = GetSetting();
    setting.withInStreakEventPU = true;
    opening.Stop();
    if (!setting.IsActive()) return;
    completedView->SetActive(setting.GetHasSeenEventCompleted());
    completedBalloons->SetActive(false);
    scrollRect->SetEnabled(true);
    setting.SetShowMenuProgress(false);
    ReadNodes();
    TakeState();
    BuildLighthouse();
    strikeView->Init(setting.GetStrikesCount());
    opening = Commands::RunOn(Open(), PopupManager::GetInstance());
}

void PopupStreakEvent::TakeState() {
    const StreakEventSetting& setting = GetSetting();
    // Limit the player's position to the top floor, because a new configuration can have fewer floors than the player has climbed.
    const int topId = static_cast<int>(nodes.size()) - 1;
    seen = {.event = setting.GetHasSeenEvent(), .refill = setting.GetShowRefill(), .fall = setting.GetShouldFall(),
            .node = std::min(setting.GetLastSeenNode(), topId), .strike = setting.GetLastSeenStrike(),
            .maxNode = setting.GetLastSeenMaxReachedNode(), .currentNode = std::min(setting.GetCurrentNode(), topId),
            .currentStrike = setting.GetCurrentStrike()};
    if (seen.IsClimbing() && !seen.refill) seen.strike = seen.currentStrike;   // don't show lost balloons before a climb
}

// --- The lighthouse

void PopupStreakEvent::ReadNodes() {
    const StreakEventSetting& setting = GetSetting();
    nodes.clear();
    const auto checkPoints = setting.GetCheckPoints();
    for (int id = 0; id <= setting.GetNodesCount(); ++id) {
        Node& node = nodes.emplace_back(Node{.id = id});
        const auto checkPoint = std::ranges::find(checkPoints, id, &StreakEvent::CheckPoint::nodeId);
        node.isCheckpoint = checkPoint != checkPoints.end();
        if (!node.isCheckpoint || checkPoint->bundleId.empty()) continue;
        auto reward = GetConfiguration().GetBundleById(checkPoint->bundleId);
        if (reward) node.reward = std::make_shared<const Bundle>(std::move(*reward));
    }
}

void PopupStreakEvent::BuildLighthouse() {
    for (const auto& view : nodeViews) view->GetObject().Destroy();
    nodeViews.clear();
    float height = seaBelow;
    std::vector<float> places;
    int look = -1;
    for (const Node& node : nodes) {
        auto& view = Engine::SceneObject::Instantiate(nodeTemplate, anchor.Get());
        view.GetObject().SetName("Node" + std::to_string(node.id));
        view.GetObject().SetActive(true);
        view.GetTransform().SetAsFirstSibling();   // each floor is drawn behind the one below, whose roof overlaps it
        nodeViews.emplace_back(&view);
        NodeViewData data = GetNodeViewData(node, seen.node);
        int next = look;
        while (next == look && litFloors.size() > 1) next = Engine::Random::Range(0, static_cast<int>(litFloors.size()));
        look = std::max(next, 0);
        if (!litFloors.empty()) data.activeFloorAsset = litFloors[look];
        view.Init(data);
        const float own = view.GetHeight();
        view.GetTransform().SetHeight(own);
        places.push_back(height + own / 2);
        height += own;
    }
    scroller->GetScrollViewContentRect()->SetHeight(height + skyAbove);
    for (std::size_t i = 0; i < nodeViews.size(); ++i) {
        nodeViews[i]->GetTransform().SetAnchoredPosition({0, places[i] - anchor->GetSize().y});
    }
    BuildClouds(height);
    StreakEventLook::Dress(GetObject());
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

NodeViewData PopupStreakEvent::GetNodeViewData(const Node& node, int lastSeenNode) const {
    StreakEventSetting& setting = GetSetting();
    if (setting.GetFallBackToStart()) lastSeenNode = std::max(lastSeenNode, seen.maxNode);
    const bool isTop = node.id == std::ssize(nodes) - 1 && node.id == setting.GetNodesCount();
    return {.nodeId = node.id,
            .isCheckPoint = node.isCheckpoint,
            .containRewards = node.reward != nullptr,
            .claimed = setting.IsRewardClaimed(node.id),
            .isNodeActive = lastSeenNode >= node.id,
            .nodeViewType = node.id == 0 ? NodeViewType::Base : isTop ? NodeViewType::Terrace : NodeViewType::Floor};
}

void PopupStreakEvent::RefreshNode(int id, int lastSeenNode, bool movingUp) {
    nodeViews.at(id)->UpdateUI(GetNodeViewData(nodes.at(id), lastSeenNode), movingUp);
}

void PopupStreakEvent::RefreshNodes(int lastSeenNode) {
    for (const Node& node : nodes) RefreshNode(node.id, lastSeenNode);
}

bool PopupStreakEvent::CanClaim(const Node& node, int lastSeenNode) const {
    return node.reward && lastSeenNode >= node.id && !GetSetting().IsRewardClaimed(node.id);
}

// --- The basket

namespace {

const Layout& GetLayout(int id, int topId) { return id == 0 ? ground : id == topId ? top : floorLayout; }

}  // namespace

float PopupStreakEvent::GetStrikeHeight(int id) const {
    const float height = anchor->GetSize().y + nodeViews.at(id)->GetTransform().GetAnchoredPosition().y;
    return height - GetLayout(id, static_cast<int>(nodes.size()) - 1).strike;
}

void PopupStreakEvent::SnapStrikeView(int id) {
    Engine::Transform& place = strikeView->GetTransform();
    place.SetAnchoredPosition({place.GetAnchoredPosition().x, GetStrikeHeight(id)});
}

CommandDelegate PopupStreakEvent::MoveStrikeView(int id, double seconds, CommandEase ease) const {
    const Handle<Engine::Transform> place(&strikeView->GetTransform());
    const Ref<float> height([place] { return place->GetAnchoredPosition().y; },
                            [place](float y) { place->SetAnchoredPosition({place->GetAnchoredPosition().x, y}); });
    return Commands::ChangeTo(height, GetStrikeHeight(id), seconds, std::move(ease));
}

// Calls `reach` for each floor on the way from one floor to another, spread over the given time.
CommandDelegate PopupStreakEvent::Count(int from, int to, double seconds, CommandEase ease,
                                        std::function<void(int id)> reach) const {
    const auto last = std::make_shared<int>(from);
    const auto place = Ref<float>::Create(static_cast<float>(from));
    const Ref<float> counter([place] { return place.GetValue(); }, [=](float value) {
        place.SetValue(value);
        const int step = to > from ? 1 : -1;
        while (*last != to && (value - static_cast<float>(*last + step)) * static_cast<float>(step) >= -0.001f) {
            reach(*last += step);
        }
    });
    return Commands::ChangeTo(counter, static_cast<float>(to), seconds, std::move(ease));
}

// --- Showing what has changed

CommandEnumerator PopupStreakEvent::Open() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);
    co_yield Commands::WaitForFrames(1);
    const int topId = static_cast<int>(nodes.size()) - 1;
    RefreshNodes(seen.node);
    SnapStrikeView(seen.node);
    strikeView->UpdateUI(seen.strike);
    if (!seen.event) co_yield ShowLighthouse();

    const int depth = seen.fall ? seen.node - seen.currentNode : 0;
    const float fallOffset = depth == 0 ? 0.f : depth == 1 ? -240.f : -310.f;   // leaves room below the player
    scroller->SnapToItem(nodeViews.at(seen.node)->GetTransform(), GetLayout(seen.node, topId).scroll + fallOffset);
    co_yield Commands::WaitForSeconds(seen.event ? 1 : 0.2);
    co_yield UpdateToLatestView();
    GetSetting().SyncProgress();
    TakeState();

    co_yield ShowCompletion();
    GrantSkippedRewards();
    RefreshNodes(seen.node);
    scrollRect->SetEnabled(seen.node != topId);
}

CommandEnumerator PopupStreakEvent::ShowLighthouse() {
    scroller->SnapToTop();
    co_yield Commands::WaitForSeconds(1);
    const int topId = static_cast<int>(nodes.size()) - 1;
    const Handle<Engine::Transform> place(&nodeViews.at(seen.node)->GetTransform());
    co_yield Commands::Parallel(
        Commands::PlayAudio(SoundEffectType::Streakevent_Begin),
        scroller->ScrollToItem(place, GetLayout(seen.node, topId).scroll, std::min(topId * 0.5, maxSecondsUp),
                               Ease::InOutQuint()));
}

CommandEnumerator PopupStreakEvent::UpdateToLatestView() {
    if (!seen.IsClimbing()) {
        if (seen.strike != seen.currentStrike || seen.fall) {
            co_yield strikeView->RemoveStrike(seen.fall ? 0 : seen.currentStrike);
        }
        if (seen.fall) {
            Nodes passed;
            for (int id = seen.node; id >= seen.currentNode; --id) passed.push_back(id);
            co_yield Fall(std::move(passed));
        }
    } else {
        std::vector<Nodes> groups(1);
        bool isRefillDue = seen.refill;
        for (int id = seen.node + 1; id <= seen.currentNode; ++id) {
            groups.back().push_back(id);
            const bool stops = nodes.at(id).isCheckpoint && (CanClaim(nodes.at(id), id) || isRefillDue);
            if (!stops) continue;
            isRefillDue = false;
            if (id < seen.currentNode) groups.emplace_back();
        }
        for (const Nodes& group : groups) co_yield Climb(group, groups.size() == 1);
    }
    strikeView->UpdateUI(seen.currentStrike);
}

CommandEnumerator PopupStreakEvent::Climb(Nodes group, bool isOnlyGroup) {
    const int target = group.back(), topId = static_cast<int>(nodes.size()) - 1;
    const int covered = static_cast<int>(group.size());
    const double seconds = std::min(covered * secondsPerFloorUp, maxSecondsUp);
    const Handle<Engine::Transform> place(&nodeViews.at(target)->GetTransform());
    const bool staysInView = covered <= 1 && isOnlyGroup && target != 1 && target != topId;
    const auto reach = [self = Handle(this)](int id) {
        const Node& node = self->nodes.at(id);
        if (self->CanClaim(node, id) || (self->seen.refill && node.isCheckpoint)) {
            self->nodeViews.at(id)->LightUp();   // StopAtCheckpoint() then shows the reward or the new balloons
        } else {
            self->RefreshNode(id, id, true);
        }
    };
    strikeView->SetMood("joy");
    co_yield Commands::Parallel(
        Commands::PlayAudio(SoundEffectType::Streakevent_RiseUp), MoveStrikeView(target, seconds, Ease::InOutQuart()),
        Count(group.front() - 1, target, seconds, Ease::InOutQuart(), reach),
        staysInView ? Commands::None()
                    : Commands::Delayed(0.2, scroller->ScrollToItem(place, GetLayout(target, topId).climb, seconds - 0.2,
                                                                    Ease::InOutQuart())));
    co_yield StopAtCheckpoint(target);
}

CommandEnumerator PopupStreakEvent::StopAtCheckpoint(int id) {
    const Node& node = nodes.at(id);
    const int topId = static_cast<int>(nodes.size()) - 1;
    const bool isClaimable = CanClaim(node, id), isRefill = seen.refill && node.isCheckpoint;
    if (!isClaimable && !isRefill) co_return;
    const auto view = nodeViews.at(id);
    if (node.isCheckpoint && id != topId) co_yield view->PlayCheckPoint();
    if (isRefill && id != topId) co_yield strikeView->ShowRefill(seen.strike, seen.currentStrike);
    if (isRefill) seen.strike = seen.currentStrike;
    seen.refill = false;
    if (isClaimable) co_yield view->PlayReward();
    GetSetting().SyncProgress();
    if (const auto reward = GetSetting().GrantReward(id)) {
        GiftEffectData gift;
        gift.gift = {.goods = *reward,
                     .giftType = id == topId ? GiftType::StreakEventFinal : GiftType::StreakEventRegular};
        co_yield PopupManager::GetInstance().ShowPUAndWaitForClose<GiftEffect>(gift);
    }
    RefreshNode(id, id);
    if (isClaimable) co_yield view->ShowClaimed();
}

CommandEnumerator PopupStreakEvent::Fall(Nodes passed) {
    const int target = passed.back(), topId = static_cast<int>(nodes.size()) - 1;
    const int covered = static_cast<int>(passed.size());
    const double seconds = std::min(covered * secondsPerFloorDown, maxSecondsDown);
    const Handle<Engine::Transform> place(&nodeViews.at(target)->GetTransform());
    const auto reach = [self = Handle(this), target](int id) { self->RefreshNode(id, target); };
    co_yield Commands::Parallel(
        Commands::PlayAudio(SoundEffectType::Streakevent_FallingDown), MoveStrikeView(target, seconds, Ease::InSin()),
        Count(passed.front() + 1, target, seconds, Ease::InSin(), reach), strikeView->Tumble(seconds),
        Commands::Delayed(0.2, scroller->ScrollToItem(place, GetLayout(target, topId).scroll, seconds - 0.2, Ease::InSin())));
    co_yield Commands::Parallel(strikeView->ShowFallEnd(), Commands::WaitForSeconds(pauseAfterFall));
}

CommandEnumerator PopupStreakEvent::ShowCompletion() {
    StreakEventSetting& setting = GetSetting();
    const bool isComplete = setting.GetReachedFinalNode();
    completedView->SetActive(isComplete);
    if (!isComplete || setting.GetHasSeenEventCompleted()) co_return;
    setting.SetHasSeenEventCompleted(true);
    completedBalloons->SetActive(true);
    co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::Streakevent_Final),
                                Commands::SwitchState(completedView), Commands::WaitForSeconds(2.5));
    completedBalloons->SetActive(false);
}

void PopupStreakEvent::GrantSkippedRewards() {
    for (const Node& node : nodes) {
        if (CanClaim(node, seen.node)) GetSetting().GrantReward(node.id);
    }
}

// --- The help button, and closing the popup

void PopupStreakEvent::OnInfoClicked() {
    if (GetSetting().IsActive() && !opening.IsRunning()) {
        PopupManager::GetInstance().ShowPU<PopupStreakEventInfo>();
    }
}

void PopupStreakEvent::ClosePU() {
    StreakEventSetting& setting = GetSetting();
    if (opening.IsRunning()) {
        if (seen.event) return;
        opening.Stop();
        setting.SyncProgress();   // don't show the rest of the animation next time
        TakeState();
        GrantSkippedRewards();
    }
    AudioController::GetInstance().StopAudio(SoundEffectType::Streakevent_Begin);
    PopupBase::ClosePU();
    setting.RefreshEvent();
}

// Stops the animation if another popup replaces this one. The player sees the rest of the animation the next time they open the
// popup.
void PopupStreakEvent::OnDisable() {
    opening.Stop();
    if (DataFramework::IsNotNull()) GetSetting().withInStreakEventPU = false;
    PopupBase::OnDisable();
}

}  // namespace Corvex::Zuzivaz
