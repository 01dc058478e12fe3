#include "game/widgets/items/GoodAssets.h"

#include "game/foundation/logging/Logger.h"
#include "game/words/GoodKind.h"

namespace Corvex {
namespace {

// Pictures for icons that don't belong to a good.
constexpr std::pair<IconType, std::string_view> pictures[] = {
    {IconType::Gold10, "goods/gold_10"},           {IconType::Gold100, "goods/gold_100"},
    {IconType::Gold1000, "goods/gold_1000"},       {IconType::BattlePassTicket, "goods/battle_pass_ticket"},
    {IconType::Gate1Ticket, "map/ticket_1"},       {IconType::Gate2Ticket, "map/ticket_2"},
    {IconType::Gate3Ticket, "map/ticket_3"},       {IconType::GoldPile1, "goods/gold_pile_1"},
    {IconType::GoldPile2, "goods/gold_pile_2"},    {IconType::GoldPile3, "goods/gold_pile_3"},
    {IconType::GoldPile4, "goods/gold_pile_4"},    {IconType::GoldPile5, "goods/gold_pile_5"},
    {IconType::GoldPile6, "goods/gold_pile_6"},
};

std::string_view FindPicture(GoodType type) {
    const GoodKind* kind = GoodKind::Find(type);
    return kind ? kind->picture : "";
}
std::string_view FindPicture(IconType type) {
    if (const GoodKind* kind = GoodKind::Find(type)) return kind->picture;
    const auto picture = std::ranges::find(pictures, type, &std::pair<IconType, std::string_view>::first);
    return picture != std::end(pictures) ? picture->second : "";
}

// Finds the picture of a good. If there is none, logs `problem`, and returns null.
template <class Type>
Engine::SpriteRef GetIcon(Type type, const char* problem) {
    const std::string_view picture = FindPicture(type);
    if (!picture.empty()) return Engine::Sprite::Find(std::string(picture));
    Logger::Log(Logger::LogCode::AssetMissing, problem, Engine::ToName(type));
    return nullptr;
}

bool IsTime(const GoodKind* kind) { return kind && kind->group == GoodKind::Group::Time; }

}  // namespace

Engine::SpriteRef GoodAssets::GetIcon(IconType type) { return Corvex::GetIcon(type, "No good asset for icon defined"); }
Engine::SpriteRef GoodAssets::GetIcon(GoodType type) { return Corvex::GetIcon(type, "No good asset for Good.Type"); }

// There are six piles of gold. The larger the amount, the larger the pile.
Engine::SpriteRef GoodAssets::GetGoldIcon(int amount, int index) {
    constexpr int maxAmounts[] = {250, 500, 1000, 2500, 5000};   // largest amount for each pile except the last
    if (index < 0 || index > 5) index = static_cast<int>(std::ranges::lower_bound(maxAmounts, amount) - maxAmounts);
    return GetIcon(static_cast<IconType>(static_cast<int>(IconType::GoldPile1) + index));
}

// Returns a picture of gold for the shop, where the pictures are larger than elsewhere. `index` can choose one of the first three.
// With any other `index`, the picture depends on `amount`.
Engine::SpriteRef GoodAssets::GetShopGoldIcon(int amount, int index) {
    constexpr int minAmounts[] = {1000, 5000, 10'000, 25'000, 50'000};   // smallest amount for each picture except the first
    constexpr const char* pictures[] = {"small", "medium", "large", "large_2", "large_3", "large_4"};
    if (index < 0 || index > 2) index = static_cast<int>(std::ranges::upper_bound(minAmounts, amount) - minAmounts);
    return Engine::Sprite::Find(fmt::format("shop/gold_{}", pictures[index]));
}

bool GoodAssets::IsDurationItem(IconType type) { return IsTime(GoodKind::Find(type)); }
bool GoodAssets::IsDurationItem(GoodType type) { return IsTime(GoodKind::Find(type)); }

}  // namespace Corvex
