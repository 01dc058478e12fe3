#include "game/config/records/LevelTuning.h"

#include <stdexcept>

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "game/foundation/extensions/Random.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

// In some levels, tiles have fireflies (watermarks), which the player can collect. Each entry in `weight` is a share of the tiles,
// for example 10 to 20 %, and its `value` says how likely it is. Draws one of them, or returns null for a level without fireflies.
const WmWeight* Watermark::ChooseRandomShare() const {
    double total = 0;
    for (const WmWeight& entry : weight) total += entry.value.value_or(0);

    double remaining = Zuzivaz::Helper::Random().NextDouble() * total;
    for (const WmWeight& entry : weight) {
        // The list ends at the first entry without a value. The values after it are the chance that the level has no fireflies.
        if (!entry.value) return nullptr;
        remaining -= *entry.value;
        if (remaining < 0) return &entry;
    }
    return nullptr;
}

std::optional<LevelEndGiftType> LevelEndGift::GetLevelType() const {
    const auto type = Engine::FromName<LevelEndGiftType>(levelType);
    Assertions::Assert::IsNotNull(type, "Level End Gift Type is null");
    return type;
}

// After a won level, players can open several gift boxes, each with a better gift. Returns the gift in one of them. `tier` is the
// number of boxes before it, so it starts at 0, but the names of the fields start at 1.
const std::string& LevelEndGift::GetBundleIdByTier(int tier) const {
    switch (tier) {
        case 0: return tier1Id;
        case 1: return tier2Id;
        case 2: return tier3Id;
        default: throw std::invalid_argument("Unknown gift id!");
    }
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::LevelEndGift>>();
template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::DifficultyTuning>>();
template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::OOMWithExtraBooster>>();
