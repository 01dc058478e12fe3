#pragma once

#include <deque>
#include <set>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/widgets/input/UiBlocker.h"

namespace Corvex::Popup {

// Sequences that need the level map for themselves, such as a sync that changes it or rewards that fly over it. They
// run one after another, each when nothing lies over the map and nobody has registered a reason to wait.
class UiBlockingQueue : public Engine::Component {
public:
    Engine::Handle<ILevelMap> levelMap;   // while there is none, nothing runs

    void Enqueue(CommandLibrary::CommandEnumerator commands);
    void Flush();   // the one under way ends where it stands

    void AddBlocker(bool active, UiBlocker blocker);
    bool IsPrevented() const;

protected:
    void OnDisable() override { Flush(); }

private:
    Engine::Routine RunAll();
    void SetMapBlocked(bool blocked);

    std::set<UiBlocker> blockers;
    std::deque<CommandLibrary::CommandEnumerator> waiting;
    Engine::RunningRoutine runner;
    bool isMapBlocked = false;
};

}  // namespace Corvex::Popup
