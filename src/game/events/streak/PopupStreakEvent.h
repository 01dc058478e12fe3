#pragma once

#include <vector>

#include "game/events/streak/StreakEventNodeView.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex {
class StreakEventSetting;
struct Bundle;
}  // namespace Corvex

namespace Engine {
class ScrollView;
}

namespace Corvex::Zuzivaz {

class AutoScroller;
class StreakEventStrikeView;

// The lighthouse that the player climbs by winning levels. Each time the popup opens, it shows what
// has happened since the last time: lost balloons, the climb with its rewards, or a fall. Meanwhile
// the player can't close the popup, except on their first visit.
class PopupStreakEvent : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void ClosePU() override;
    void OnInfoClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    using CommandDelegate = CommandLibrary::CommandDelegate;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    struct Node {
        int id = 0;
        bool isCheckpoint = false;
        std::shared_ptr<const Bundle> reward;
    };
    using Nodes = std::vector<int>;   // node IDs in the order in which the player passes them

    // What the popup showed last time, and the player's current progress.
    struct Seen {
        bool event = false, refill = false, fall = false;
        int node = 0, strike = 0, maxNode = 0;
        int currentNode = 0, currentStrike = 0;

        bool IsClimbing() const { return node < currentNode; }
    };

    static StreakEventSetting& GetSetting();
    void TakeState();
    void ReadNodes();
    void BuildLighthouse();
    NodeViewData GetNodeViewData(const Node& node, int lastSeenNode) const;
    void RefreshNode(int id, int lastSeenNode, bool movingUp = false);
    void RefreshNodes(int lastSeenNode);
    bool CanClaim(const Node& node, int lastSeenNode) const;

    float GetStrikeHeight(int id) const;
    void SnapStrikeView(int id);
    CommandDelegate MoveStrikeView(int id, double seconds, CommandLibrary::CommandEase ease) const;
    CommandDelegate Count(int from, int to, double seconds, CommandLibrary::CommandEase ease,
                          std::function<void(int id)> reach) const;

    void BuildClouds(float height);
    CommandEnumerator Open();
    CommandEnumerator ShowLighthouse();   // on the first visit, scrolls from the top of the lighthouse down to the player
    CommandEnumerator UpdateToLatestView();
    CommandEnumerator Climb(Nodes nodes, bool isOnlyGroup);
    CommandEnumerator StopAtCheckpoint(int id);
    CommandEnumerator Fall(Nodes nodes);
    CommandEnumerator ShowCompletion();
    void GrantSkippedRewards();           // grants rewards that the player has reached, but that Climb() hasn't shown

    Engine::Handle<StreakEventNodeView> nodeTemplate;
    Engine::Handle<StreakEventStrikeView> strikeView;
    Engine::Handle<Engine::SceneObject> completedView, completedBalloons;
    // Parents of the floors and of the clouds. Both are as high as the scrolled content.
    Engine::Handle<Engine::Transform> anchor, cloudAnchor;
    Engine::Handle<Engine::SceneObject> cloudTemplate;
    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<AutoScroller> scroller;
    Engine::Handle<Engine::Button> infoButton;
    std::vector<Engine::SpriteRef> litFloors;

    std::vector<Node> nodes;
    std::vector<Engine::Handle<StreakEventNodeView>> nodeViews;
    std::vector<Engine::Handle<Engine::SceneObject>> clouds;
    Seen seen;
    Engine::RunningRoutine opening;
};

}  // namespace Corvex::Zuzivaz
