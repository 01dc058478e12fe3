#pragma once

#include <map>
#include <string>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/records/SmallSections.h"

namespace Corvex {

// Remembers which pictures and frames the player has unlocked since the game was started. They are
// marked as new until the player has seen them.
class ProfileObserver : public Engine::Component {
public:
    bool IsMarkedAsNew(const ProfileSelectionData& data) const;
    int GetCountOfNewlyUnlockedFeatures(ProfileSelectionContentType type) const;
    void MarkAllAsSeen();
    void MarkFeatureAsSeen(const ProfileSelectionData& data);
    Engine::Event<> allSeen;

protected:
    void OnStart() override;

private:
    Engine::Routine Observe();
    void StartObservation();

    std::map<std::string, bool> isSeen;   // by ID; true for everything that was already unlocked at the start
};

}  // namespace Corvex
