#pragma once

namespace Corvex {

// What players can get for watching a video.
enum class RewardedVideoType {
    FreeHighlightBoost, FreeHeart, FreeGift, FreeGold, ComebackBonus, PiggyBankShake, FreeProduct, Respin, FreeDogBoost,
    FreeBombBoost, FreeComboBoost
};

}  // namespace Corvex
