#pragma once

namespace Corvex::Zuzivaz {

// The assets that must be there before an object is shown; ObjectPool needs none.
enum class PoolableEventGroupTags {
    ObjectPool, DailySpin, DailyComeback, PiggyBankSale, LevelWinCeremony, EOC, BattlePass, PlayLevelPopup, Clubs,
    Tournament, LadderOffer, LuckyStreak, Idfa, ConnectFacebook, Survey, CatchTheDog, StageBannerFirstWin
};

}  // namespace Corvex::Zuzivaz
