#pragma once

#include <vector>

#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/SettingsList.h"
#include "game/state/trees/CollectableSetting.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex {

class WorldSetting;

// The souvenirs of a city and its gates. A gate can be opened when all its souvenirs are complete. The last gate leads
// to the next city.
//
// The number of souvenirs for a won level isn't random. Each gate has a list of numbers, its `hitList`, and each win uses the next
// number.
class CollectionSetting : public Setting<> {
public:
    using City = ContentContainer::City;

    explicit CollectionSetting(WorldSetting& world);

    SettingsList<CollectableSetting>& GetCollectables() { return collectables; }
    int GetTotalCollactableCount() const;
    int GetClaimedCollectableCount() const;
    CollectableSetting* GetFirstUnclaimedCollectable(const City& city);
    int GetGateCollectables(const City& city, int index);             // number of souvenirs found for this gate

    void ClaimCollectable(int index, const City& city);
    void IncreaseCollectableAmount(int index, int amount, const City& city);
    // Returns the souvenirs for a won level, in random order. An index appears several times if there are several copies.
    std::vector<int> ChooseSouvenirs(const City& city, int worldIndex, int levelIndex, int gateIndex,
                                     const ProgressStruct& progress);

    bool GetGateClaimed(int index) const;
    // Also unlocks the next level or city, unless `gateOnly` is set.
    ProgressStruct SetGateClaimed(int index, bool gateOnly = false);
    int GetCurrentGateIndex(const City& city) const;                  // the first closed gate, or -1
    bool GateClaimable(const City& city, int index);

    PROPERTY(bool, FirstGateClaimed, gateClaimed)
    PROPERTY(bool, SecondGateClaimed, secondGateClaimed)
    PROPERTY(bool, NextWorldClaimed, nextWorldClaimed)

private:
    std::vector<int> ChooseForFirstGate(const City& city, const std::vector<int>& levelSouvenirs, bool isFurthestLevel);
    std::vector<int> DrawSouvenirs(const City& city, const std::vector<int>& levelSouvenirs, int count);
    int CountMissing(const City& city, int souvenir);
    static int GetSouvenirForReachingGate();
    int TakeCountForNextWin(const City& city, int gateIndex);
    std::vector<int> TakeFixedSouvenirs(const City& city, const std::vector<int>& levelSouvenirs);
    static int TakeNextPosition(Setting<int>& position, int length);

    WorldSetting& world;
    SettingsList<CollectableSetting> collectables{"collectables"};
    Setting<bool> gateClaimed{"gateClaimed", false};
    Setting<bool> secondGateClaimed{"secondGateClaimed", false};
    Setting<bool> nextWorldClaimed{"nextWorldClaimed", false};
    Setting<int> gateListPos{"gateListPos", 0};
    Setting<int> fixedHitListPos{"fixedHitListPos", 0};
    Setting<int> fixedHitList{"fixedHitList", -1};   // index in parisFirstGateFixedHitLists, or -1 before a list is chosen
};

}  // namespace Corvex
