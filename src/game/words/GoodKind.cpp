#include "game/words/GoodKind.h"

#include <algorithm>
#include <iterator>

namespace Corvex {

using Zuzivaz::BoostTypes;
using Zuzivaz::SpecialType;

namespace {

using enum GoodType;
using enum GoodKind::Group;

constexpr GoodKind kinds[] = {
    {PowerUpBomb, PowerUp, "powerUpBomb", "goods/bomb", IconType::PowerUpBomb, "BombFTUE", SpecialType::Bomb},
    {PowerUpHint, PowerUp, "powerUpHint", "goods/hint", IconType::PowerUpHint, "HintFTUE", SpecialType::Hint},
    // The tutorial about shuffles is part of the offer to continue a lost level.
    {PowerUpShuffle, PowerUp, "powerUpShuffle", "goods/shuffle", IconType::PowerUpShuffle, "ContinueFTUE", SpecialType::Shuffle},
    {BoostBombs, Booster, "boostBomb", "goods/boost_bombs", IconType::BoostBombs, "BombBoostFTUE", {},
     BoostTypes::TwoAdditionalBombs},
    {BoostStorm, Other, "boostStorm", "goods/boost_storm", IconType::BoostStorm, "", {}, BoostTypes::Storm},
    {BoostBunny, Booster, "boostBunny", "goods/boost_bunny", IconType::BoostBunny, "DogBoostFTUE", {}, BoostTypes::Bunny},
    {BoostHighlight, Booster, "boosthighlight", "goods/boost_highlight", IconType::BoostHighlight, "HighlightBoostFTUE",
     SpecialType::HighlightBoost, BoostTypes::HighlightPlayableTiles},
    {PowerUpUndo, PowerUp, "powerUpUndo", "goods/undo", IconType::PowerUpUndo, "UndoFTUE", SpecialType::Undo, BoostTypes::Undo},
    {PowerUpDart, PowerUp, "powerUpDart", "goods/dart", IconType::Dart, "DartFTUE", SpecialType::Dart, BoostTypes::Dart},
    {BoostScore, Booster, "boostScore", "goods/boost_score", IconType::BoostScore, "ScoreBoostFTUE", {},
     BoostTypes::ScoreMultiplier},

    {UnlimitedHeart, Time, "unlimitedHeartsUntil", "goods/unlimited_hearts", IconType::UnlimitedHearts},
    {UnlimitedBoostBomb, Time, "unlimitedBoostBombUntil", "goods/unlimited_bomb", IconType::UnlimitedBoosterBomb},
    {UnlimitedBoostBunny, Time, "unlimitedBoostBunnyUntil", "goods/unlimited_bunny", IconType::UnlimitedBoosterBunny},
    {UnlimitedBoostScore, Time, "unlimitedBoostScoreUntil", "goods/unlimited_score", IconType::UnlimitedBoosterScore},
    {UnlimitedBoostHighlight, Time, "unlimitedBoostHighlight", "goods/unlimited_highlight", IconType::UnlimitedBoosterHighlight},

    {Gold, Other, "gold", "goods/gold", IconType::Gold},
    {PiggyGold, Other, "piggyBankGold", "goods/piggy_gold", IconType::PiggyGold},
    {Heart, Other, "", "goods/heart", IconType::Heart},   // UserConsumables saves the number of lives separately
    {Shell, Other, "shell", "goods/shell", IconType::Shell},
    {GoldenSpinTicket, Other, "goldenSpinTicket", "goods/golden_spin_ticket", IconType::GoldenSpinTicket},

    // These goods don't fly out of gift boxes. PowerUpTime is unused: players can't get it.
    {BattlePassTicket, Other, "battlePassTicket", "goods/battle_pass_ticket"},
    {ExtraHeart, Other, "", "goods/heart"},
    {PowerUpTime},
};

static_assert(std::ranges::all_of(kinds, [](const GoodKind& kind) {
                  const bool isKnown = !kind.savedAs.empty() && !kind.picture.empty() && kind.icon;
                  const bool isOfUse = kind.group == PowerUp ? kind.powerUp.has_value() : kind.boost.has_value();
                  return kind.group == Other || (isKnown && (kind.group == Time || (isOfUse && !kind.lesson.empty())));
              }),
              "a power-up, a booster or an unlimited good lacks some of its fields");

template <class Key, class Value>
const GoodKind* FindBy(Key GoodKind::*key, Value value) {
    const auto found = std::ranges::find(kinds, value, key);
    return found != std::end(kinds) ? &*found : nullptr;
}

}  // namespace

std::span<const GoodKind> GoodKind::GetAll() { return kinds; }
const GoodKind* GoodKind::Find(GoodType good) { return FindBy(&GoodKind::good, good); }
const GoodKind* GoodKind::Find(IconType icon) { return FindBy(&GoodKind::icon, icon); }
const GoodKind* GoodKind::Find(SpecialType powerUp) { return FindBy(&GoodKind::powerUp, powerUp); }
const GoodKind* GoodKind::Find(BoostTypes boost) { return FindBy(&GoodKind::boost, boost); }

}  // namespace Corvex
