#include "game/popups/rewards/GiftData.h"

#include <stdexcept>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

namespace {

// Returns the gift with the highest minLevel that isn't above absoluteLevelNumber. If several gifts have the same
// minLevel, returns the last of them.
const UserInterface::LevelGift& FindLevelGift(int absoluteLevelNumber, bool isMarkedHardLevel) {
    const UserInterface& ui = GetConfiguration().ui;
    if (isMarkedHardLevel) return ui.hardLevelGifts;   // all hard levels have the same gift
    const UserInterface::LevelGift* best = nullptr;
    for (const auto& gift : ui.levelGifts) {
        if (gift.minLevel > absoluteLevelNumber) continue;
        if (!best || gift.minLevel >= best->minLevel) best = &gift;
    }
    Assert::IsNotNull(best, fmt::format("no gift is configured for level {}", absoluteLevelNumber));
    static const UserInterface::LevelGift none;
    return best ? *best : none;
}

}  // namespace

// Creates the gift for a won level: random goods and the souvenirs that the player has won. Levels of the tile set event
// (`tileSetId`) give pieces of that tile set instead of goods.
GiftData GiftData::CreateLevelGift(Bundle bundle, const Collectables& collectables, std::optional<int> tileSetId) {
    const int souvenirCount = collectables ? static_cast<int>(collectables->indices.size()) : 0;
    BundleContents::RandomizeGoods(bundle, GetPlayer(), souvenirCount);   // gifts with souvenirs contain fewer other goods
    if (souvenirCount > 0) {
        Bundle::WorldCollectables souvenirs;
        for (const int index : collectables->indices) ++souvenirs.collectables[index];
        bundle.collectables[collectables->cityId] = std::move(souvenirs);
    }
    if (tileSetId) bundle.ReplaceGoodsWithTileSetPieces(*tileSetId);
    return {.goods = std::move(bundle)};
}

GiftData GiftData::CreateLevelGift(const std::string& bundleId, const Collectables& collectables,
                                   std::optional<int> tileSetId) {
    auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (bundle) return CreateLevelGift(std::move(*bundle), collectables, tileSetId);
    Logger::Log(Logger::LogCode::GiftProductNull, "No such gift", bundleId);
    // Players still get the souvenirs that they have won, but no pieces of a tile set, because the bundle tells how many.
    return CreateLevelGift(Bundle(), collectables);
}

GiftData GiftData::CreateGrinderLevelGift(const Collectables& collectables) {
    Bundle bundle;
    bundle.Set(GoodType::Gold, 1);
    return CreateLevelGift(std::move(bundle), collectables);
}

GiftData GiftData::CreateAdLevelGift(const std::string& bundleId, const Collectables& collectables) {
    return CreateLevelGift(bundleId, collectables);
}

GiftData GiftData::CreateTileSetEventLevelGift(bool isMarkedHardLevel, unsigned tier, int tileSetId) {
    const UserInterface& ui = GetConfiguration().ui;
    const auto& levelGift = isMarkedHardLevel ? ui.tileSetHardLevelGift : ui.tileSetLevelGift;
    return CreateLevelGift(GetBundleIdForLevelGift(levelGift, tier), {}, tileSetId);
}

GiftData GiftData::CreateEOCLevelGift(int absoluteLevelNumber, unsigned tier, bool isMarkedHardLevel) {
    return CreateRegularLevelGift(absoluteLevelNumber, tier, isMarkedHardLevel, {});
}

GiftData GiftData::CreateRegularLevelGift(int absoluteLevelNumber, unsigned tier, bool isMarkedHardLevel,
                                          const Collectables& collectables) {
    const auto& levelGift = FindLevelGift(absoluteLevelNumber, isMarkedHardLevel);
    return CreateLevelGift(GetBundleIdForLevelGift(levelGift, tier), collectables);
}

// A won level has up to three gift boxes. Each has a bundle of its own: `tier` is 0 for the first box.
const std::string& GiftData::GetBundleIdForLevelGift(const UserInterface::LevelGift& levelGift, unsigned tier) {
    const std::string* const ids[] = {&levelGift.tier1_id, &levelGift.tier2_id, &levelGift.tier3_id};
    Assert::IsTrue(tier < std::size(ids), fmt::format("Tier is: {}", tier));   // only writes to the log
    if (tier >= std::size(ids)) throw std::out_of_range("Unknown gift id!");
    return *ids[tier];
}

}  // namespace Corvex::Zuzivaz
