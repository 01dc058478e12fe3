#pragma once

namespace Corvex {

// Add new sounds at the end, so that the existing ones keep their numbers. The values NotUsed… are the places of sounds that were
// removed.
enum class SoundEffectType : int {
    None, BoosterSpawn = 0, ScoreBoostActivate, BushesMove, StarMoveIn, StarHit, TileFalling, TileBlocked, StarHitBlue,
    ButtonPop, LevelLost, TileSelected, TileMatchHit, TeddyFreed, ShowBanner, UIButton, SpecialHint,
    BonusScoreForTilesLeft, ConfettiExplosion, GiftFallDown, ScorebarIncrease, LevelWon, AddSouvenire, AddCityStamp,
    GiftOpening, AddCoin, BombEffect, LandmarkUnlocked, Flashlight, NotUsed29, CityUnlocked, LevelWonScoring, NotUsed32,
    NotUsed33, GetStar, NotUsed34, NotUsed35, NotUsed36, NotUsed37, ComboCounterFallback, NotUsed39, NotUsed40,
    BlockedTileTouched, GoldBought, SendHeart, AcceptHeart, NotUsed45, HeartReducing, HeartReduced, NotUsed48,
    NotUsed49, NotUsed50, NotUsed51, NotUsed52, ClubChestFailStartJingle, GoldCard, ClubsChatMessageSend, ClubsScroll,
    SpinWheelTutorial, SpinWheelTutorialBack, SpinWheelHit, SpinWheel1HitLast1, SpinWheel1HitLast2, SpinWheel1HitLast3,
    SpinWheel1Price, SpinWheel1PriceLift, SpinWheel1PriceFly, SpinWheel1PriceLand, SpinWheel2Price, SpinWheel2PriceLift,
    SpinWheel2PriceFly, SpinWheel2PriceLand, SpinWheelPriceCount, SpinWheel1Jackpot, SpinWheel2Jackpot,
    SpinwheelNextWheel, SpinWheel2HitLast1, SpinWheel2HitLast2, SpinWheel2HitLast3, LadderOfferScrollTiersHigh,
    LadderOfferScrollTiersMedium, LadderOfferScrollTiersLow, LadderOfferTierUnlocked, LadderOfferPrice,
    LadderOfferPriceVanishes, LadderOfferClickPrice, LadderOfferKeyArrives, LadderOfferKeytoLock, LadderOfferLockOpen,
    UndoTilesFlyToBoosterEffect, UndoTilesLandOnBoosterEffect, UndoTapBoosterEffect, UndoTilesSplitToOldPositionEffect,
    UndoLastMatchIndicationAppearEffect, ShuffleEffect, FTUEAppear, FTUEDisappear, FTUEArrow, DartSecondTileBreak,
    DartTileBreak, DartFly, DartRemove, DartSelect, DartTargetAppear, FireWorks, FireWorksSingle, Streakevent_RiseUp,
    Streakevent_LightSwitch, Streakevent_BalloonBurst, Streakevent_FallingDown, Streakevent_Refill, Streakevent_Rattle,
    Streakevent_Open, Streakevent_Final, Streakevent_FinalReward, Streakevent_Begin, Streakevent_GarLand,
    Streakevent_GreenTick, MainScreenReward_StarCoinsVar, MainScreenReward_StarCoinsFly,
    MainScreenReward_StarCoinsNumbers, MainScreenReward_AdditionalVar, MainScreenReward_AdditionalFly,
    MainScreenReward_AdditionalLand, MainScreenReward_AdditionalNumbers, MiniTournament_Intro,
    MiniTournament_EventScreen, MiniTournament_Winning, MiniTournament_CharacterMove, BattlePass_TokenFly,
    BattlePass_TokenLand, BattlePass_LevelUp, BattlePass_LocksOpen, GateOpened, LuckyStreak_Reward, EOC_NewLeader
};

static_assert(static_cast<int>(SoundEffectType::GetStar) == 33);
static_assert(static_cast<int>(SoundEffectType::MiniTournament_CharacterMove) == 127);

}  // namespace Corvex
