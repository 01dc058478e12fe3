#pragma once

#include <deque>
#include <string>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/ILevelMap.h"

namespace Corvex::Popup {

// Runs command sequences that lock the level map, such as rewards that fly across the map. They run one after another,
// each as soon as the player isn't busy.
class UiBlockingQueue : public Engine::Component {
public:
    Engine::Handle<ILevelMap> levelMap;   // no commands run while this is null

    // Ignores the commands if others with the same name are queued or running. The name may be empty.
    void Enqueue(CommandLibrary::CommandEnumerator commands, std::string name);
    bool IsWaiting() const { return !waiting.empty(); }
    void Flush();   // stops the running sequence, and removes all waiting sequences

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
    std::string running;   // name of the running sequence
    Engine::RunningRoutine runner;
};

}  // namespace Corvex::Popup
