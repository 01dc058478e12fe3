#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/config/records/UserInterface.h"
#include "game/words/GiftType.h"

namespace Corvex::Zuzivaz {

// One gift to present: what is inside, and in which box. Whoever makes one also grants its goods, before they are shown.
struct GiftData {
    Bundle goods;
    GiftType giftType = GiftType::None;
    std::optional<GoodType> specialGoodType;   // shown apart from the others

    // The souvenirs that a level gives: an index for each copy.
    struct Souvenirs {
        int cityId = 0;
        std::vector<int> indices;
    };
    using Collectables = std::optional<Souvenirs>;

    // The gifts of won levels, drawn by chance; whoever makes one chooses its box. What the configuration lacks is
    // logged, and the gift then has no goods besides its souvenirs.
    static GiftData CreateLevelGift(Bundle bundle, const Collectables& collectables = {},
                                    std::optional<int> tileSetId = {});
    static GiftData CreateLevelGift(const std::string& bundleId, const Collectables& collectables = {},
                                    std::optional<int> tileSetId = {});
    static GiftData CreateGrinderLevelGift(const Collectables& collectables);   // who wins the same level again and again
    static GiftData CreateAdLevelGift(const std::string& bundleId, const Collectables& collectables);
    static GiftData CreateTileSetEventLevelGift(bool isMarkedHardLevel, unsigned tier, int tileSetId);
    static GiftData CreateEOCLevelGift(int absoluteLevelNumber, unsigned tier, bool isMarkedHardLevel);
    static GiftData CreateRegularLevelGift(int absoluteLevelNumber, unsigned tier, bool isMarkedHardLevel,
                                           const Collectables& collectables);

    static const std::string& GetBundleIdForLevelGift(const UserInterface::LevelGift& levelGift,
                                                      unsigned tier);   // 0, 1 or 2
};

}  // namespace Corvex::Zuzivaz
