#pragma once

namespace Corvex {

// How a gift box looks.
enum class GiftType {
    None, LevelWon1, LevelWon2, LevelWon3, LevelWonFree, Landmark, Facebook, Support, IAP, DailySpin,
    Tournament1, Tournament2, Tournament3, Tournament4, Tournament5, Challenge1, Challenge2, Challenge3,
    SimpleBox, Pig, Tiles1, Tiles2, Tiles3, Dog, Heart, BattlePassStandard, BattlePassBrand,
    Endgame1, Endgame2, Endgame3, Endgame4, Mystery1, Mystery2, Mystery3, Friendship1, Friendship2, Friendship3,
    Deeplink, DailySpinGolden, BlueGift, PurpleGift, TealGift, OrangeGift, GreenGift,
    WelcomeWeekFinalGift, StreakEventRegular, StreakEventFinal, MicroChallengeGift,
    MiniTournamentStage1Gift, MiniTournamentStage2Gift, MiniTournamentStage3Gift,
    RandomColoredGift = 100000,   // one of the five colors, chosen at random
};

}  // namespace Corvex
