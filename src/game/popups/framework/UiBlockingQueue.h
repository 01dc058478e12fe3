#pragma once

#include <deque>
#include <string>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/ILevelMap.h"

namespace Corvex::Popup {

// Sequences that need the level map for themselves, such as a sync that changes it or rewards that fly over it. They
// run one after another, each as soon as the map is free.
class UiBlockingQueue : public Engine::Component {
public:
    Engine::Handle<ILevelMap> levelMap;   // while there is none, nothing runs

    void Enqueue(CommandLibrary::CommandEnumerator commands, std::string name);   // of one that waits already, only the first runs
    bool IsWaiting() const { return !waiting.empty(); }
    void Flush();   // the one under way ends where it stands

protected:
    void OnDisable() override { Flush(); }

private:
    Engine::Routine RunAll();
    bool CanRun() const;

    struct Sequence {
        std::string name;
        CommandLibrary::CommandEnumerator commands;
    };
    std::deque<Sequence> waiting;
    std::string running;   // its name
    Engine::RunningRoutine runner;
};

}  // namespace Corvex::Popup
