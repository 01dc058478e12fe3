#pragma once

#include <vector>

#include "game/menu/EventBlock.h"
#include "game/menu/UIPageBase.h"

namespace Corvex {

// The page with daily events, one block below the other.
class PageEvents : public UIPageBase {
public:
    void Refresh();
    void ScrollToTop();
    int GetClaimableCount() const { return claimableCount; }
    Engine::Event<int> claimableUpdateTriggered;   // the parameter is the new count

    void OnScreenScrolledIn() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void ShowUpcomingEvents();

    std::vector<Engine::Handle<EventBlock>> blocks;
    Engine::Handle<Engine::SceneObject> emptyMessage;   // shown if the player can't use any of the blocks
    Engine::Handle<Engine::Text> emptyText;
    std::vector<Engine::Handle<Engine::SceneObject>> ahead;   // a picture for each block, with the level that unlocks it
    int claimableCount = 0;
    bool isOutdated = false;   // the player's progress has changed since the last Refresh()
};

}  // namespace Corvex
