#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// The assets that must be there before an object is shown; ObjectPool needs none.
enum class PoolableEventGroupTags {
    ObjectPool, DailySpin, DailyComeback, PiggyBankSale, LevelWinCeremony, EOC, BattlePass, PlayLevelPopup, Clubs,
    Tournament, LadderOffer, LuckyStreak, Idfa, ConnectFacebook, Survey, CatchTheDog, StageBannerFirstWin
};

// The main component of an object that is put away and used again.
class PoolableBehaviour : public Engine::Component {
public:
    virtual void Restore() = 0;   // called when it has been put away
    virtual PoolableEventGroupTags GetEventGroup() const { return PoolableEventGroupTags::ObjectPool; }
};

}  // namespace Corvex::Zuzivaz
