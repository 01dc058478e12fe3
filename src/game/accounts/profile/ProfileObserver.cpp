#include "game/accounts/profile/ProfileObserver.h"

#include "engine/scene/ComponentTypes.h"
#include "game/accounts/profile/ProfileSelection.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(ProfileObserver)

namespace {

auto GetPicturesAndFrames() { return GetConfiguration().GetProfileSelectionData(); }

}  // namespace

void ProfileObserver::OnStart() { StartRoutine(Observe()); }

Engine::Routine ProfileObserver::Observe() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    StartObservation();
    // What the player has unlocked on another phone isn't new to them.
    GetPlayer().GetCloudSync().serverProgressApplied.Add(this, &ProfileObserver::StartObservation);
}

// Remembers which pictures and frames are already unlocked. Those that the player unlocks later are marked as new.
void ProfileObserver::StartObservation() {
    for (const ProfileSelectionData& entry : GetPicturesAndFrames()) {
        if (ProfileSelection::IsUnlockable(entry)) isSeen[entry.GetId()] = ProfileSelection::IsUnlocked(entry);
    }
}

bool ProfileObserver::IsMarkedAsNew(const ProfileSelectionData& data) const {
    const auto known = isSeen.find(data.GetId());
    const bool isUnseen = known != isSeen.end() && !known->second;
    return isUnseen && ProfileSelection::IsUnlockable(data) && ProfileSelection::IsUnlocked(data);
}

// Counts the pictures or frames that the player has unlocked in this session (since the app was started), and hasn't looked at yet.
int ProfileObserver::GetCountOfNewlyUnlockedFeatures(ProfileSelectionContentType type) const {
    int count = 0;
    for (const ProfileSelectionData& entry : GetPicturesAndFrames()) {
        const bool isOfType = type == ProfileSelectionContentType::All || entry.contentType == type;
        if (isOfType && IsMarkedAsNew(entry)) ++count;
    }
    return count;
}

void ProfileObserver::MarkFeatureAsSeen(const ProfileSelectionData& data) {
    if (IsMarkedAsNew(data)) isSeen[data.GetId()] = true;
}

void ProfileObserver::MarkAllAsSeen() {
    for (const ProfileSelectionData& entry : GetPicturesAndFrames()) MarkFeatureAsSeen(entry);
    allSeen();
}

}  // namespace Corvex
