#pragma once

namespace Corvex {

// How to determine the player's price tier, for example from the latest purchase or the average of the latest three.
enum class TierType { DynamicTier, MaxTier, LastTier, AvgTier3, AvgTier5, AvgTier10 };

}  // namespace Corvex
