#pragma once

namespace Corvex {

// Why the shop was opened. The reasons for goods and power-ups are looked up by name, so don't rename them.
enum class PopupShopReason {
    Unknown, Heart, UnlimitedHeart, PowerUpBomb, PowerUpTime, PowerUpHint, PowerUpShuffle, BoostHighlight, BoostBombs,
    BoostScore, BoostBunny, ContinueBomb, ContinueTime, ContinueShuffle, GiftBox, ProfileFrame, ProfilePicture,
    Souvenirs, TileSetChallengeRefresh, ClubCreationFee, ClubUpdateFee
};

}  // namespace Corvex
