#pragma once

#include <vector>

#include "game/menu/EventBlock.h"
#include "game/menu/UIPageBase.h"

namespace Corvex {

// The page with what each day brings, one block below the other.
class PageEvents : public UIPageBase {
public:
    void Refresh();
    void ScrollToTop();
    int GetClaimableCount() const { return claimableCount; }
    Engine::Event<int> claimableUpdateTriggered;   // with the new count

    void OnScreenScrolledIn() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    void ShowWhatIsAhead();

    std::vector<Engine::Handle<EventBlock>> blocks;
    Engine::Handle<Engine::SceneObject> emptyMessage;   // while the player has reached none of them
    Engine::Handle<Engine::Text> emptyText;
    std::vector<Engine::Handle<Engine::SceneObject>> ahead;   // a picture for each block, with the level that brings it
    int claimableCount = 0;
};

}  // namespace Corvex
