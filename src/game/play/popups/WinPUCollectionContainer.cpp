#include "game/play/popups/WinPUCollectionContainer.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/popups/rewards/InterfaceReward.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/CollectionSetting.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(WinPUCollectionContainer)

// Called after a won level. Its gift boxes can contain souvenirs, which the player needs to open the next gate on the road. Shows
// how many of these souvenirs they have. If they have played an old level again, the gate may already be open. Then this object is
// hidden.
void WinPUCollectionContainer::InjectData(WorldLevelIndex level) {
    const auto* city = GetConfiguration().GetCity(level.worldIndex);
    const bool hasSouvenirs = city && city == GetCurrentCity();   // the boxes only contain souvenirs of the city on the map
    if (!hasSouvenirs) return GetObject().SetActive(false);
    const int levelNumber = level.levelIndex + 1;   // starts at 1, like the levels of the gates
    const auto isAfterLevel = [levelNumber](const auto& gate) { return gate.levelNumber >= levelNumber; };
    const auto nextGate = std::ranges::find_if(city->gates, isAfterLevel);   // always exists, because each city ends with a gate
    const int gateIndex = static_cast<int>(nextGate - city->gates.begin());
    const bool isGateClosed = !GetCollection().GetGateClaimed(gateIndex);
    collectables = city->GetAcquirableCollectablesForLevel(level.levelIndex);
    injected = true;   // UpdateSlots() does nothing before this
    UpdateSlots();
    GetObject().SetActive(isGateClosed && !collectables.empty());
}

void WinPUCollectionContainer::UpdateSlots() {
    if (injected) CollectionContainer::UpdateSlots();
}

Engine::Handle<SouvenirSlot> WinPUCollectionContainer::FindSlot(int souvenirIndex) const {
    const auto found = std::ranges::find(collectables, souvenirIndex);
    const auto index = found - collectables.begin();
    return index < std::min(std::ssize(collectables), std::ssize(souvenirSlots)) ? souvenirSlots[index] : nullptr;
}

// Returns the place where a souvenir from a gift box lands. Logs an error if the souvenir has no slot, and uses the first slot.
Engine::Transform& WinPUCollectionContainer::GetSouvenirTarget(const InterfaceReward& reward) {
    if (const auto slot = FindSlot(reward.itemIndex)) return slot->GetIconTrans();
    Logger::Log(Logger::LogCode::WrongCollectableIndex, "Invalid souvenir target",
                fmt::format("index:{} active:{}type:{} isSouv:{} injected:{} collectables:{} ", reward.itemIndex,
                            GetObject().IsActive(), Engine::ToName(reward.GetIconType()), reward.IsSouvenir(), injected,
                            fmt::join(collectables, " ")));
    return souvenirSlots.front()->GetIconTrans();
}

// Called when souvenirs from a gift box have landed in their slot. Also updates the ticket for the next gate, which counts the
// player's souvenirs.
void WinPUCollectionContainer::IncreaseCollectableAmount(int souvenirIndex, int amount) {
    if (const auto slot = FindSlot(souvenirIndex)) {
        for (int i = 0; i < amount; ++i) slot->IncreaseAmount();
    }
    RefreshTicket();
}

}  // namespace Corvex::Zuzivaz
