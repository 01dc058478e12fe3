#include "game/play/popups/WonGifts.h"

#include "game/board/content/LevelData.h"
#include "game/board/model/IBoardHost.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/WinPuData.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/StandardCity.h"

namespace Corvex::Zuzivaz {

namespace {

constexpr int grinderWinCount = 5;

}  // namespace

GiftData WonGifts::Make(int opened) const {
    const int levelNumber = won->level->absoluteLevelNumber;
    const auto tier = static_cast<unsigned>(opened);
    if (const auto* context = dynamic_cast<const TileSetLevelContext*>(won->levelContext.get())) {
        return GiftData::CreateTileSetEventLevelGift(context->isMarkedHard, tier, won->playedTileSetId);
    }
    const auto souvenirs = GetSouvenirs(opened);
    if (const auto* reward = GetConfiguration().GetLevelEndReward(LevelEndGiftType::Normal, levelNumber)) {
        return GiftData::CreateLevelGift(reward->GetBundleIdByTier(opened), souvenirs);
    }
    if (won->IsEOC()) return GiftData::CreateEOCLevelGift(levelNumber, tier, won->level->IsMarkedHard());
    if (opened == 0 && IsGrinder()) return GiftData::CreateGrinderLevelGift(souvenirs);
    return GiftData::CreateRegularLevelGift(levelNumber, tier, won->level->IsMarkedHard(), souvenirs);
}

GiftData WonGifts::MakeForVideo(const std::string& bundleId, int opened) const {
    return GiftData::CreateAdLevelGift(bundleId, GetSouvenirs(opened));
}

bool WonGifts::CountsAsSouvenir(const GiftData& gift) const {
    return gift.goods.collectables.empty() && (MayHoldSouvenirs() || won->IsEOC());
}

bool WonGifts::IsGrinder() const {
    const auto* host = IBoardHost::Get();
    return won->IsOfMap() && won->winCount > grinderWinCount && host &&
           won->level->absoluteLevelNumber <= host->GetMinDailyChallengesLevel();
}

bool WonGifts::MayHoldSouvenirs() const {
    const int cityId = won->level->worldLevelIndex.worldIndex;
    return won->IsOfMap() && GetConfiguration().GetCity(cityId) && GetPlayer().GetNonPersistent().GetSelectedWorldId() == cityId;
}

// Only the first box gets the progress of this win. At the start of the game, GetCollectables() uses it to return fixed souvenirs
// when the player has unlocked a level.
GiftData::Collectables WonGifts::GetSouvenirs(int opened) const {
    if (!MayHoldSouvenirs()) return {};
    const WorldLevelIndex level = won->level->worldLevelIndex;
    const auto& city = *GetConfiguration().GetCity(level.worldIndex);
    auto& collection = GetPlayer().GetProgress().GetWorld(level.worldIndex).GetCollection();
    const ProgressStruct progress = opened == 0 ? won->progress : ProgressStruct();
    const int gate = level.levelIndex / StandardCity::levelsPerGate;
    return GiftData::Souvenirs{level.worldIndex,
                               collection.GetCollectables(city, level.worldIndex, level.levelIndex, gate, progress)};
}

}  // namespace Corvex::Zuzivaz
