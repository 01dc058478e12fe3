#include "game/events/OOMWithExtraBoosterManager.h"

#include <algorithm>
#include <deque>

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Zuzivaz::BoostTypes;
using Zuzivaz::FaceTileModel;
using Zuzivaz::FaceType;
using Zuzivaz::SpecialType;
using Zuzivaz::TileModel;

REGISTER_COMPONENT(OOMWithExtraBoosterManager)

namespace {

constexpr BoostTypes boostersToKnow[] = {BoostTypes::Bunny, BoostTypes::TwoAdditionalBombs, BoostTypes::HighlightPlayableTiles};

struct Booster {
    const char* name;
    int OOMWithExtraBooster::*amount;   // the field of the configuration that has the number of tiles
    Zuzivaz::BoostReplacement replace;
};

Zuzivaz::BoostReplacement ReplaceBy(SpecialType type) {
    return [type](const FaceTileModel& tile) { return TileModel::Create({tile.GetBounds(), type, tile.GetStoneType()}); };
}

const Booster boosters[] = {
    {"Bomb", &OOMWithExtraBooster::bombTilesAmount, ReplaceBy(SpecialType::Bomb)},
    {"Hint", &OOMWithExtraBooster::hintTilesAmount, ReplaceBy(SpecialType::Hint)},
    {"Dog", &OOMWithExtraBooster::dogTilesAmount,
     [](const FaceTileModel& tile) {
         return TileModel::Create({tile.GetBounds(), FaceType::Bunny, tile.GetStoneType(), 0});
     }},
};

// Returns how many tiles on the board boosters can replace: all tiles with a face, except dogs. The code calls dogs "Bunny".
int CountReplaceableTiles(const Zuzivaz::GameModel& model) {
    int count = 0;
    for (const auto& tile : model.GetTiles<FaceTileModel>()) {
        const bool isDog = tile->GetFaceType() == FaceType::Bunny;
        if (!isDog) ++count;
    }
    return count;
}

}  // namespace

// Runs when the player is out of moves. Chooses the boosters that they get if they pay to continue, which depend on how often they
// have done so.
void OOMWithExtraBoosterManager::ChooseExtraBoosters(int continuesUsed) {
    continueOffer.reset();
    const OOMWithExtraBooster* config = GetConfiguration().GetOOMWithExtraBoosterConfig();
    if (!config) return;
    currentConfig = *config;
    const int currentRetry = continuesUsed + 1;
    for (const auto& settings : currentConfig.settings) {   // by rising `retries`, so the last one that applies is the right one
        if (currentRetry >= settings.retries) continueOffer = settings;
    }
}

bool OOMWithExtraBoosterManager::IsOOMWithExtraBoosterEnabled() const {
    return continueOffer && std::ranges::all_of(boostersToKnow, [](BoostTypes type) {
        return GetPlayer().GetProgress().HasPlayedBoostFTUE(type);
    });
}

// Returns the names of the boosters that players get if they pay to continue the level, for example "Bomb".
std::vector<std::string> OOMWithExtraBoosterManager::GetBoosterNames() const {
    if (!continueOffer) return {};   // this time, they only get a shuffle
    std::vector names = {continueOffer->booster1, continueOffer->booster2, continueOffer->booster3};
    std::erase(names, "None");
    return names;
}

void OOMWithExtraBoosterManager::AddAnalyticsData(AnalyticsDataDispatching::AnalyticsContinueData& data) const {
    if (!continueOffer) return;
    data.SetPLBsAdded(continueOffer->booster1 + '_' + continueOffer->booster2 + '_' + continueOffer->booster3);
    if (continueOffer->overridePrice > 0) data.SetCosts(continueOffer->overridePrice);
}

// Players who run out of moves ("OOM") can pay to continue the level. They then also get some boosters, for example bombs. Replaces
// tiles on the board with these boosters.
void OOMWithExtraBoosterManager::AddBoosters(Zuzivaz::GameModel& model) {
    int tilesLeft = CountReplaceableTiles(model);
    std::deque<Zuzivaz::BoostReplacement> replacements;   // each of these functions turns one tile into a booster
    for (const std::string& name : GetBoosterNames()) {
        const auto* booster = std::ranges::find(boosters, name, &Booster::name);
        if (booster == std::end(boosters)) continue;   // this version of the game doesn't know the booster
        const int configuredCount = currentConfig.*(booster->amount);   // for example, the field bombTilesAmount
        const int count = std::min(configuredCount, tilesLeft);
        tilesLeft -= count;
        replacements.insert(replacements.end(), count, booster->replace);
    }
    model.PlaceBoostTilesForOOM(std::move(replacements));
    EndOffer();
}

}  // namespace Corvex
