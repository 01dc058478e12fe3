#pragma once

#include "game/play/souvenirs/CollectionContainer.h"
#include "game/popups/rewards/ISouvenirSlots.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex::Zuzivaz {

// The souvenirs that the player can get in the won level. Souvenirs from gift boxes fly here.
class WinPUCollectionContainer : public CollectionContainer, public ISouvenirSlots {
public:
    void InjectData(WorldLevelIndex level);   // hides the object if the player doesn't need these souvenirs

    Engine::Transform& GetSouvenirTarget(const InterfaceReward& reward) override;
    void IncreaseCollectableAmount(int souvenirIndex, int amount) override;

protected:
    void OnEnable() override { RefreshTicket(); }
    void OnDisable() override { injected = false; }
    void UpdateSlots() override;

private:
    Engine::Handle<SouvenirSlot> FindSlot(int souvenirIndex) const;

    bool injected = false;
};

}  // namespace Corvex::Zuzivaz
