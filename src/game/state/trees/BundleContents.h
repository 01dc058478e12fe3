#pragma once

namespace Corvex {

class UserDataBehaviour;
class UserProgress;
struct Bundle;

// Adds contents that depend on the player to a bundle. Pass a copy, so that the bundle in the configuration doesn't change.
class BundleContents {
public:
    // If the bundle grants all souvenirs of a city or a gate, adds those that the player doesn't have yet.
    static void FillCollectables(Bundle& bundle, UserProgress& progress);

    // Adds random goods that the player already knows. The bundle's randomizer determines their total value. Also calls
    // Rebalance().
    static void RandomizeGoods(Bundle& bundle, UserDataBehaviour& player, int souvenirCount = 0);
    static void Rebalance(Bundle& bundle, UserDataBehaviour& player);   // reduces goods that the player has plenty of

private:
    static void AddGoldForPiggyBank(Bundle& bundle, UserDataBehaviour& player);
};

}  // namespace Corvex
