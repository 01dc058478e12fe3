#include "game/accounts/profile/ProfileObserver.h"

#include "engine/scene/ComponentTypes.h"
#include "game/accounts/profile/ProfileSelection.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(ProfileObserver)

namespace {

auto GetEntries() { return GetConfiguration().GetProfileSelectionData(); }

}  // namespace

void ProfileObserver::OnStart() { StartRoutine(Observe()); }

Engine::Routine ProfileObserver::Observe() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    StartObservation();
}

void ProfileObserver::StartObservation() {
    for (const ProfileSelectionData& entry : GetEntries()) {
        if (ProfileSelection::IsUnlockable(entry)) isSeen[entry.GetId()] = ProfileSelection::IsUnlocked(entry);
    }
}

bool ProfileObserver::IsMarkedAsNew(const ProfileSelectionData& data) const {
    const auto known = isSeen.find(data.GetId());
    return known != isSeen.end() && !known->second && ProfileSelection::IsUnlockable(data) && ProfileSelection::IsUnlocked(data);
}

int ProfileObserver::GetCountOfNewlyUnlockedFeatures(ProfileSelectionContentType type) const {
    int count = 0;
    for (const ProfileSelectionData& entry : GetEntries()) {
        const bool isCounted = type == ProfileSelectionContentType::All || entry.contentType == type;
        count += isCounted && IsMarkedAsNew(entry);
    }
    return count;
}

void ProfileObserver::MarkFeatureAsSeen(const ProfileSelectionData& data) {
    if (IsMarkedAsNew(data)) isSeen[data.GetId()] = true;
}

void ProfileObserver::MarkAllAsSeen() {
    for (const ProfileSelectionData& entry : GetEntries()) MarkFeatureAsSeen(entry);
    allSeen();
}

}  // namespace Corvex
