#pragma once

#include <set>
#include <string>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Gives the player the gift of a link into the game, once. A link comes from a message to the device, or opened the game.
class DeeplinkHelper : public Engine::Component {
public:
    void OpenDeeplinkURL(const std::string& url);

protected:
    void OnStart() override;

private:
    CommandLibrary::CommandEnumerator Process(std::string url, std::string giftId);
    bool Answer(const std::string& url, const std::string& giftId);   // false: there is no such gift now
    void Finish(const std::string& url);

    std::set<std::string> processingDeeplinks, finishedDeeplinks;   // those are not handled again before the next start
};

}  // namespace Corvex
