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
    void ClosePopup() override;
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
        int id = 0;   // the number of the floor
        bool isCheckpoint = false;
        std::shared_ptr<const Bundle> reward;
    };
    using Floors = std::vector<int>;   // floors in the order in which the player passes them

    // What the popup has last shown, and what has happened since then. Floors are counted from the ground, which is 0.
    struct Progress {
        bool hasVisitedBefore = false;   // false when the popup opens for the first time
        bool hasNewBalloons = false;     // because the player has reached a checkpoint
        bool hasFallen = false;          // because the player has lost all balloons
        int shownFloor = 0, shownBalloons = 0;
        int currentFloor = 0, currentBalloons = 0;
        int highestFloor = 0;             // the highest floor that the player has ever reached

        bool IsClimbing() const { return shownFloor < currentFloor; }
    };

    static StreakEventSetting& GetSetting();
    void ReadProgress();
    void ReadNodes();
    void BuildLighthouse();
    void StackFloors();
    // `basketFloor` is the floor that the player's basket has reached. All floors up to there are lit.
    NodeViewData GetNodeViewData(const Node& node, int basketFloor) const;
    void RefreshNode(int floor, int basketFloor, bool movingUp = false);
    void RefreshNodes(int basketFloor);
    bool CanClaim(const Node& node, int basketFloor) const;
    bool StopsAt(const Node& node, bool areBalloonsDue) const;

    float GetBasketHeight(int floor) const;
    void PlaceBasket(int floor);
    CommandDelegate MoveBasket(int floor, double seconds, CommandLibrary::CommandEase ease) const;
    static CommandDelegate PassFloors(Floors floors, double seconds, CommandLibrary::CommandEase ease,
                                      std::function<void(int floor)> onFloor);

    void BuildClouds(float height);
    CommandEnumerator Open();
    CommandEnumerator ShowLighthouse();   // on the first visit, scrolls from the top of the lighthouse down to the player
    float GetRoomForFall() const;
    CommandEnumerator ShowChanges();
    std::vector<Floors> SplitClimbAtStops() const;
    CommandEnumerator Climb(Floors passed);
    CommandDelegate ScrollUpTo(int floor, double seconds) const;
    void LightUpPassedFloor(int floor);
    CommandEnumerator StopAtCheckpoint(int floor);
    CommandEnumerator Fall(Floors passed);
    CommandEnumerator ShowCompletion();
    void SkipAnimation();
    void GrantSkippedRewards();           // grants rewards that the player has reached, but that Climb() hasn't shown

    Engine::Handle<StreakEventNodeView> nodeTemplate;
    Engine::Handle<StreakEventStrikeView> basket;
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
    Progress progress;
    Engine::RunningRoutine opening;
};

}  // namespace Corvex::Zuzivaz
