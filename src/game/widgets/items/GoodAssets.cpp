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
    {"goods/bomb", IconType::PowerUpBomb, GoodType::PowerUpBomb},
    {"goods/hint", IconType::PowerUpHint, GoodType::PowerUpHint},
    {"goods/shuffle", IconType::PowerUpShuffle, GoodType::PowerUpShuffle},
    {"goods/undo", IconType::PowerUpUndo, GoodType::PowerUpUndo},
    {"goods/dart", IconType::Dart, GoodType::PowerUpDart},
    {"goods/boost_highlight", IconType::BoostHighlight, GoodType::BoostHighlight},
    {"goods/boost_bombs", IconType::BoostBombs, GoodType::BoostBombs},
    {"goods/boost_score", IconType::BoostScore, GoodType::BoostScore},
    {"goods/boost_bunny", IconType::BoostBunny, GoodType::BoostBunny},
    {"goods/boost_storm", IconType::BoostStorm, GoodType::BoostStorm},
    {"goods/heart", IconType::Heart, GoodType::Heart},
    {"goods/heart", {}, GoodType::ExtraHeart},
    {"goods/gold", IconType::Gold, GoodType::Gold},
    {"goods/gold_10", IconType::Gold10},
    {"goods/gold_100", IconType::Gold100},
    {"goods/gold_1000", IconType::Gold1000},
    {"goods/piggy_gold", IconType::PiggyGold, GoodType::PiggyGold},
    {"goods/battle_pass_ticket", IconType::BattlePassTicket, GoodType::BattlePassTicket},
    {"goods/golden_spin_ticket", IconType::GoldenSpinTicket, GoodType::GoldenSpinTicket},
    {"map/ticket_1", IconType::Gate1Ticket},
    {"map/ticket_2", IconType::Gate2Ticket},
    {"map/ticket_3", IconType::Gate3Ticket},
    {"goods/shell", IconType::Shell, GoodType::Shell},
    {"goods/unlimited_hearts", IconType::UnlimitedHearts, GoodType::UnlimitedHeart, true},
    {"goods/unlimited_bomb", IconType::UnlimitedBoosterBomb, GoodType::UnlimitedBoostBomb, true},
    {"goods/unlimited_bunny", IconType::UnlimitedBoosterBunny, GoodType::UnlimitedBoostBunny, true},
    {"goods/unlimited_score", IconType::UnlimitedBoosterScore, GoodType::UnlimitedBoostScore, true},
    {"goods/unlimited_highlight", IconType::UnlimitedBoosterHighlight, GoodType::UnlimitedBoostHighlight, true},
    {"goods/gold_pile_1", IconType::GoldPile1},
    {"goods/gold_pile_2", IconType::GoldPile2},
    {"goods/gold_pile_3", IconType::GoldPile3},
    {"goods/gold_pile_4", IconType::GoldPile4},
    {"goods/gold_pile_5", IconType::GoldPile5},
    {"goods/gold_pile_6", IconType::GoldPile6},
};

template <class Type>
const Picture* Find(std::optional<Type> Picture::*key, Type type) {
    const auto found = std::ranges::find(pictures, type, key);
    return found == std::end(pictures) ? nullptr : found;
}

template <class Type>
Engine::SpriteRef GetIcon(std::optional<Type> Picture::*key, Type type, const char* problem) {
    if (const Picture* picture = Find(key, type)) return Engine::Sprite::Find(std::string(picture->name));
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

Engine::SpriteRef GoodAssets::GetGoldIcon(int amount, int index) {
    constexpr int largest[] = {250, 500, 1000, 2500, 5000};   // of the first piles
    if (index < 0 || index > 5) index = static_cast<int>(std::ranges::lower_bound(largest, amount) - largest);
    return GetIcon(static_cast<IconType>(static_cast<int>(IconType::GoldPile1) + index));
}

Engine::SpriteRef GoodAssets::GetShopGoldIcon(int amount, int index) {
    constexpr int least[] = {1000, 5000, 10'000, 25'000, 50'000};   // of all but the first
    constexpr const char* pictures[] = {"small", "medium", "large", "large_2", "large_3", "large_4"};
    if (index < 0 || index > 2) index = static_cast<int>(std::ranges::upper_bound(least, amount) - least);
    return Engine::Sprite::Find(fmt::format("shop/gold_{}", pictures[index]));
}

bool GoodAssets::IsDurationItem(IconType type) { return IsDuration(&Picture::icon, type); }
bool GoodAssets::IsDurationItem(GoodType type) { return IsDuration(&Picture::good, type); }

}  // namespace Corvex
