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

// The lighthouse that one climbs by winning. Each time it opens it plays what has changed since it was last shown: balloons
// that burst, the climb with its gifts, the fall. It can't be closed meanwhile, except the first time.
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
    using Nodes = std::vector<int>;   // ids, in the order in which they are passed

    // What the last opening showed, and what is now.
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
    CommandEnumerator ShowLighthouse();        // from its top down, once
    CommandEnumerator UpdateToLatestView();
    CommandEnumerator Climb(Nodes nodes, bool isOnlyGroup);
    CommandEnumerator StopAtCheckpoint(int id);
    CommandEnumerator Fall(Nodes nodes);
    CommandEnumerator ShowCompletion();
    void GrantSkippedRewards();                // that no stop has shown

    Engine::Handle<StreakEventNodeView> nodeTemplate;
    Engine::Handle<StreakEventStrikeView> strikeView;
    Engine::Handle<Engine::SceneObject> completedView, completedBalloons;
    Engine::Handle<Engine::Transform> anchor, cloudAnchor;   // of the floors and of the clouds, as high as what is scrolled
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
