#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/config/records/UserInterface.h"
#include "game/words/GiftType.h"

namespace Corvex::Zuzivaz {

// The contents of a gift, and the type of box in which it is shown. Showing a gift doesn't grant
// it: grant the goods to the player first.
struct GiftData {
    Bundle goods;
    GiftType giftType = GiftType::None;
    std::optional<GoodType> specialGoodType;   // this good rises above the box and stays there, instead of flying to a counter

    // The souvenirs in a level's gifts. If a gift contains several copies of a souvenir, its index appears several times.
    struct Souvenirs {
        int cityId = 0;
        std::vector<int> indices;
    };
    using Collectables = std::optional<Souvenirs>;

    // These functions create the gift for a won level, with random contents. The caller sets giftType. If the
    // configuration doesn't contain the bundle, an error is logged, and the gift only contains the souvenirs.
    static GiftData CreateLevelGift(Bundle bundle, const Collectables& collectables = {},
                                    std::optional<int> tileSetId = {});
    static GiftData CreateLevelGift(const std::string& bundleId, const Collectables& collectables = {},
                                    std::optional<int> tileSetId = {});
    // The small gift for players who win the same level again and again.
    static GiftData CreateGrinderLevelGift(const Collectables& collectables);
    static GiftData CreateAdLevelGift(const std::string& bundleId, const Collectables& collectables);
    static GiftData CreateTileSetEventLevelGift(bool isMarkedHardLevel, unsigned tier, int tileSetId);
    static GiftData CreateEOCLevelGift(int absoluteLevelNumber, unsigned tier, bool isMarkedHardLevel);
    static GiftData CreateRegularLevelGift(int absoluteLevelNumber, unsigned tier, bool isMarkedHardLevel,
                                           const Collectables& collectables);

    static const std::string& GetBundleIdForLevelGift(const UserInterface::LevelGift& levelGift,
                                                      unsigned tier);   // `tier` is 0, 1 or 2
};

}  // namespace Corvex::Zuzivaz
