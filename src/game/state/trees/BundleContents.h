#pragma once

namespace Corvex {

class UserDataBehaviour;
class UserProgress;
struct Bundle;

// Fills a copy of a configured bundle with what it holds for this player.
class BundleContents {
public:
    // The souvenirs that the player still lacks, for a bundle that grants all of a city or a gate.
    static void FillCollectables(Bundle& bundle, UserProgress& progress);

    // Goods that the player knows, worth what the randomizer says, and fewer of what the player has plenty of.
    static void RandomizeGoods(Bundle& bundle, UserDataBehaviour& player, int collectibleCount);
    static void Rebalance(Bundle& bundle, UserDataBehaviour& player);   // fewer of what he has plenty of

private:
    static void AddPiggyGold(Bundle& bundle, UserDataBehaviour& player);
};

}  // namespace Corvex
