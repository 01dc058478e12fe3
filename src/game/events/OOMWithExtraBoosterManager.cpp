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
    int OOMWithExtraBooster::*amount;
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

}  // namespace

void OOMWithExtraBoosterManager::PrepareOOMConfig(int continuesUsed) {
    step.reset();
    const OOMWithExtraBooster* config = GetConfiguration().GetOOMWithExtraBoosterConfig();
    if (!config) return;
    currentConfig = *config;
    for (const auto& each : currentConfig.settings) {
        if (continuesUsed + 1 >= each.retries) step = each;
    }
}

bool OOMWithExtraBoosterManager::IsOOMWithExtraBoosterEnabled() const {
    return step && std::ranges::all_of(boostersToKnow, [](BoostTypes type) {
        return GetPlayer().GetProgress().HasPlayedBoostFTUE(type);
    });
}

std::vector<std::string> OOMWithExtraBoosterManager::GetBoostersForLayout() const {
    if (!step) return {};
    std::vector names = {step->booster1, step->booster2, step->booster3};
    std::erase(names, "None");
    return names;
}

void OOMWithExtraBoosterManager::AddAnalyticsData(AnalyticsDataDispatching::AnalyticsContinueData& data) const {
    if (!step) return;
    data.SetPLBsAdded(step->booster1 + '_' + step->booster2 + '_' + step->booster3);
    if (step->overridePrice > 0) data.SetCosts(step->overridePrice);
}

void OOMWithExtraBoosterManager::AddBoosters(Zuzivaz::GameModel& model) {
    int tilesLeft = 0;
    for (const auto& tile : model.GetTiles<FaceTileModel>()) tilesLeft += tile->GetFaceType() != FaceType::Bunny;
    std::deque<Zuzivaz::BoostReplacement> replacements;
    for (const std::string& name : GetBoostersForLayout()) {
        const auto* booster = std::ranges::find(boosters, name, &Booster::name);
        if (booster == std::end(boosters)) continue;
        const int count = std::min(currentConfig.*booster->amount, tilesLeft);
        tilesLeft -= count;
        replacements.insert(replacements.end(), count, booster->replace);
    }
    model.PlaceBoostTilesForOOM(std::move(replacements));
    EndOffer();
}

}  // namespace Corvex
