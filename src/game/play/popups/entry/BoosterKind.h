#pragma once

#include <string>
#include <string_view>

#include "game/config/records/UserInterface.h"
#include "game/state/trees/UserConsumables.h"
#include "game/words/BoostTypes.h"
#include "game/words/RewardedVideoType.h"

namespace Corvex::Zuzivaz {

// One of the four boosters that a player can choose before a level, and all that goes by it.
struct BoosterKind {
    std::string_view name;   // of its slot
    BoostTypes type;
    GoodType good;
    ImmediateGoodType immediateGood;   // given for the next level alone
    std::string UserInterface::PlayPopup::*bundleId;
    double (UserConsumables::*getUnlimitedTimeLeft)() const;   // seconds
    RewardedVideoType video;
    bool UserConsumables::*isVideoWatched;

    bool IsReached() const;   // the player has come to know it
    int GetIntroductionLevel() const;
};

// In the order in which they are charged.
inline constexpr BoosterKind boosterKinds[] = {
    {"Highlight", BoostTypes::HighlightPlayableTiles, GoodType::BoostHighlight, ImmediateGoodType::BoostHighlightImmediate,
     &UserInterface::PlayPopup::boost1ProductId, &UserConsumables::GetUnlimitedBoostHighlightLeft,
     RewardedVideoType::FreeHighlightBoost, &UserConsumables::boosterFlashlightAdWatched},
    {"Bomb", BoostTypes::TwoAdditionalBombs, GoodType::BoostBombs, ImmediateGoodType::BoostBombsImmediate,
     &UserInterface::PlayPopup::boost2ProductId, &UserConsumables::GetUnlimitedBoostBombTimeLeft,
     RewardedVideoType::FreeBombBoost, &UserConsumables::boosterBombAdWatched},
    {"Dog", BoostTypes::Bunny, GoodType::BoostBunny, ImmediateGoodType::BoostBunnyImmediate,
     &UserInterface::PlayPopup::boost4ProductId, &UserConsumables::GetUnlimitedBoostBunnyTimeLeft,
     RewardedVideoType::FreeDogBoost, &UserConsumables::boosterDogAdWatched},
    {"Combo", BoostTypes::ScoreMultiplier, GoodType::BoostScore, ImmediateGoodType::BoostScoreImmediate,
     &UserInterface::PlayPopup::boost3ProductId, &UserConsumables::GetUnlimitedBoostScoreTimeLeft,
     RewardedVideoType::FreeComboBoost, &UserConsumables::boosterComboAdWatched},
};

}  // namespace Corvex::Zuzivaz
