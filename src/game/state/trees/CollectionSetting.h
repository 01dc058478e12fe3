#pragma once

#include <vector>

#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/SettingsList.h"
#include "game/state/trees/CollectableSetting.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex {

class WorldSetting;

// The souvenirs of a city, and its gates, each of which opens once its souvenirs are complete. The last gate leads to
// the next city.
//
// How many copies a won level gives is no chance: each gate has a list of counts, and every win takes the next of them.
class CollectionSetting : public Setting<> {
public:
    using City = ContentContainer::City;

    explicit CollectionSetting(WorldSetting& world);

    SettingsList<CollectableSetting>& GetCollectables() { return collectables; }
    int GetTotalCollactableCount() const;
    int GetClaimedCollectableCount() const;
    CollectableSetting* GetFirstUnclaimedCollectable(const City& city);
    int GetGateCollectables(const City& city, int index);             // copies found for that gate

    void ClaimCollectable(int index, const City& city);
    void IncreaseCollectableAmount(int index, int amount, const City& city);
    // What a won level gives: an index for each copy, in any order.
    std::vector<int> GetCollectables(const City& city, int worldIndex, int levelIndex, int gateIndex,
                                     const ProgressStruct& progress);

    bool GetGateClaimed(int index) const;
    ProgressStruct SetGateClaimed(int index, bool silent = false);    // unless silent, it opens what lies behind
    int GetCurrentGateIndex(const City& city) const;                  // the first that is closed, or -1
    bool GateClaimable(const City& city, int index);

    PROPERTY(bool, FirstGateClaimed, gateClaimed)
    PROPERTY(bool, SecondGateClaimed, secondGateClaimed)
    PROPERTY(bool, NextWorldClaimed, nextWorldClaimed)

private:
    int ProgressHitList(const City& city, int gateIndex);
    const std::vector<int>& ProgressFixedHitList(const City& city);   // places among what a level can give
    static int TakePosition(Setting<int>& position, int length);

    WorldSetting& world;
    SettingsList<CollectableSetting> collectables{"collectables"};
    Setting<bool> gateClaimed{"gateClaimed", false};
    Setting<bool> secondGateClaimed{"secondGateClaimed", false};
    Setting<bool> nextWorldClaimed{"nextWorldClaimed", false};
    Setting<int> gateListPos{"gateListPos", 0};
    Setting<int> fixedHitListPos{"fixedHitListPos", 0};
    Setting<int> fixedHitList{"fixedHitList", -1};   // of the guided first gate; -1: not yet chosen
};

}  // namespace Corvex
