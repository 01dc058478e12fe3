#pragma once

namespace Corvex {

// Which of the prices that a player paid counts.
enum class TierType { DynamicTier, MaxTier, LastTier, AvgTier3, AvgTier5, AvgTier10 };

}  // namespace Corvex
