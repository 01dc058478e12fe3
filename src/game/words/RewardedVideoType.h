#pragma once

namespace Corvex {

// What a video can be watched for.
enum class RewardedVideoType {
    FreeHighlightBoost, FreeHeart, FreeGift, FreeGold, ComebackBonus, PiggyBankShake, FreeProduct, Respin, FreeDogBoost,
    FreeBombBoost, FreeComboBoost
};

}  // namespace Corvex
