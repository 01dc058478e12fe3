#pragma once

#include <set>
#include <string>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Handles links that contain a gift, and grants each gift at most once. Players open such links in push messages, or
// start the game with them.
class DeeplinkHelper : public Engine::Component {
public:
    void OpenDeeplinkURL(const std::string& url);

protected:
    void OnStart() override;

private:
    CommandLibrary::CommandEnumerator OpenGift(std::string url, std::string giftId);
    void GrantOrExplain(const std::string& url, const std::string& giftId);
    void Finish(const std::string& url);

    std::set<std::string> processingDeeplinks, finishedDeeplinks;   // finished links are ignored until the game restarts
};

}  // namespace Corvex
