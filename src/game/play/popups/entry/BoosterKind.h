#pragma once

#include <string>
#include <string_view>

#include "game/config/records/UserInterface.h"
#include "game/state/trees/UserConsumables.h"
#include "game/words/BoostTypes.h"
#include "game/words/RewardedVideoType.h"

namespace Corvex::Zuzivaz {

// Describes one of the four boosters that players can choose before a level.
struct BoosterKind {
    std::string_view name;   // the slot in the popup has the same name
    BoostTypes type;
    GoodType good, unlimitedGood;
    ImmediateGoodType immediateGood;   // for analytics, if the player gets the booster for a single level
    std::string UserInterface::PlayPopup::*bundleId;
    RewardedVideoType video;
    bool UserConsumables::*hasBoosterFromVideo;   // true until the player uses the booster that they have got for a video

    bool IsIntroduced() const;   // true if the player has seen the booster's tutorial, or has passed its level
    int GetIntroductionLevel() const;
};

inline constexpr BoosterKind boosterKinds[] = {
    {"Highlight", BoostTypes::HighlightPlayableTiles, GoodType::BoostHighlight, GoodType::UnlimitedBoostHighlight,
     ImmediateGoodType::BoostHighlightImmediate, &UserInterface::PlayPopup::boost1ProductId, RewardedVideoType::FreeHighlightBoost,
     &UserConsumables::boosterFlashlightAdWatched},
    {"Bomb", BoostTypes::TwoAdditionalBombs, GoodType::BoostBombs, GoodType::UnlimitedBoostBomb,
     ImmediateGoodType::BoostBombsImmediate, &UserInterface::PlayPopup::boost2ProductId, RewardedVideoType::FreeBombBoost,
     &UserConsumables::boosterBombAdWatched},
    {"Dog", BoostTypes::Bunny, GoodType::BoostBunny, GoodType::UnlimitedBoostBunny,
     ImmediateGoodType::BoostBunnyImmediate, &UserInterface::PlayPopup::boost4ProductId, RewardedVideoType::FreeDogBoost,
     &UserConsumables::boosterDogAdWatched},
    {"Combo", BoostTypes::ScoreMultiplier, GoodType::BoostScore, GoodType::UnlimitedBoostScore,
     ImmediateGoodType::BoostScoreImmediate, &UserInterface::PlayPopup::boost3ProductId, RewardedVideoType::FreeComboBoost,
     &UserConsumables::boosterComboAdWatched},
};
inline constexpr const BoosterKind& flashlight = boosterKinds[0];   // highlights free tiles

}  // namespace Corvex::Zuzivaz
