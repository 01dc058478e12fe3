#pragma once

namespace Corvex {

// Why the shop was opened. Goods and power-ups find theirs by its name.
enum class PopupShopReason {
    Unknown, Heart, UnlimitedHeart, PowerUpBomb, PowerUpTime, PowerUpHint, PowerUpShuffle, BoostHighlight, BoostBombs,
    BoostScore, BoostBunny, ContinueBomb, ContinueTime, ContinueShuffle, GiftBox, ProfileFrame, ProfilePicture,
    Souvenirs, TileSetChallengeRefresh, ClubCreationFee, ClubUpdateFee
};

}  // namespace Corvex
