#include "game/widgets/items/GoodAssets.h"

#include "game/foundation/logging/Logger.h"

namespace Corvex {
namespace {

struct Picture {
    std::string_view name;
    std::optional<IconType> icon;
    std::optional<GoodType> good;
    bool isDuration = false;
};
constexpr Picture pictures[] = {
    {"bomb", IconType::PowerUpBomb, GoodType::PowerUpBomb},
    {"hint", IconType::PowerUpHint, GoodType::PowerUpHint},
    {"shuffle", IconType::PowerUpShuffle, GoodType::PowerUpShuffle},
    {"undo", IconType::PowerUpUndo, GoodType::PowerUpUndo},
    {"dart", IconType::Dart, GoodType::PowerUpDart},
    {"boost_highlight", IconType::BoostHighlight, GoodType::BoostHighlight},
    {"boost_bombs", IconType::BoostBombs, GoodType::BoostBombs},
    {"boost_score", IconType::BoostScore, GoodType::BoostScore},
    {"boost_bunny", IconType::BoostBunny, GoodType::BoostBunny},
    {"boost_storm", IconType::BoostStorm, GoodType::BoostStorm},
    {"heart", IconType::Heart, GoodType::Heart},
    {"heart", {}, GoodType::ExtraHeart},
    {"gold", {}, GoodType::Gold},
    {"piggy_gold", IconType::PiggyGold, GoodType::PiggyGold},
    {"battle_pass_ticket", IconType::BattlePassTicket, GoodType::BattlePassTicket},
    {"shell", IconType::Shell, GoodType::Shell},
    {"unlimited_hearts", IconType::UnlimitedHearts, GoodType::UnlimitedHeart, true},
    {"unlimited_bomb", IconType::UnlimitedBoosterBomb, GoodType::UnlimitedBoostBomb, true},
    {"unlimited_bunny", IconType::UnlimitedBoosterBunny, GoodType::UnlimitedBoostBunny, true},
    {"unlimited_score", IconType::UnlimitedBoosterScore, GoodType::UnlimitedBoostScore, true},
    {"unlimited_highlight", IconType::UnlimitedBoosterHighlight, GoodType::UnlimitedBoostHighlight, true},
    {"gold_pile_1", IconType::GoldPile1},
    {"gold_pile_2", IconType::GoldPile2},
    {"gold_pile_3", IconType::GoldPile3},
    {"gold_pile_4", IconType::GoldPile4},
    {"gold_pile_5", IconType::GoldPile5},
    {"gold_pile_6", IconType::GoldPile6},
};

template <class Type>
const Picture* Find(std::optional<Type> Picture::*key, Type type) {
    const auto found = std::ranges::find(pictures, type, key);
    return found == std::end(pictures) ? nullptr : found;
}

template <class Type>
Engine::SpriteRef GetIcon(std::optional<Type> Picture::*key, Type type, const char* problem) {
    if (const Picture* picture = Find(key, type)) return Engine::Sprite::Find("goods/" + std::string(picture->name));
    Logger::Log(Logger::LogCode::AssetMissing, problem, Engine::ToName(type));
    return nullptr;
}

template <class Type>
bool IsDuration(std::optional<Type> Picture::*key, Type type) {
    const Picture* picture = Find(key, type);
    return picture && picture->isDuration;
}

}  // namespace

Engine::SpriteRef GoodAssets::GetIcon(IconType type) {
    return Corvex::GetIcon(&Picture::icon, type, "No good asset for icon defined");
}
Engine::SpriteRef GoodAssets::GetIcon(GoodType type) {
    return Corvex::GetIcon(&Picture::good, type, "No good asset for Good.Type");
}

bool GoodAssets::IsDurationItem(IconType type) { return IsDuration(&Picture::icon, type); }
bool GoodAssets::IsDurationItem(GoodType type) { return IsDuration(&Picture::good, type); }

}  // namespace Corvex
