#pragma once

namespace Corvex::Zuzivaz {

// Groups of pictures for popups. A group is loaded before its popup opens, and released when the popup has closed. Popups
// without such pictures use ObjectPool.
enum class PoolableEventGroupTags {
    ObjectPool, DailySpin, DailyComeback, PiggyBankSale, LevelWinCeremony, EOC, BattlePass, PlayLevelPopup, Clubs,
    Tournament, LadderOffer, LuckyStreak, Idfa, ConnectFacebook, Survey, CatchTheDog, StageBannerFirstWin
};

}  // namespace Corvex::Zuzivaz
