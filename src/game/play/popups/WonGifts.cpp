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

constexpr int maxWinsWithFullGift = 5;

}  // namespace

// Players can open several gift boxes after a won level. Chooses what the next one contains. `openedCount` says how many are
// already open, because each further box has better content.
GiftData WonGifts::Make(int openedCount) const {
    const int levelNumber = won->level->absoluteLevelNumber;
    const auto tier = static_cast<unsigned>(openedCount);
    const auto* tileSetLevel = dynamic_cast<const TileSetLevelContext*>(won->levelContext.get());   // null in other levels
    if (tileSetLevel) return GiftData::CreateTileSetEventLevelGift(tileSetLevel->isMarkedHard, tier, won->playedTileSetId);

    const auto souvenirs = ChooseSouvenirs(openedCount);
    // The configuration can define special gifts for certain levels.
    const auto* specialGift = GetConfiguration().GetLevelEndReward(LevelEndGiftType::Normal, levelNumber);
    if (specialGift) return GiftData::CreateLevelGift(specialGift->GetBundleIdByTier(openedCount), souvenirs);

    const bool isHard = won->level->IsMarkedHard();
    const bool isFestivalLevel = won->IsEOC();   // "end of content": the Lantern Festival, after the last city
    if (isFestivalLevel) return GiftData::CreateEOCLevelGift(levelNumber, tier, isHard);
    const bool isFirstBox = openedCount == 0;
    // "Grinders" win the same easy level again and again. They only get a small gift.
    if (isFirstBox && IsGrinder()) return GiftData::CreateGrinderLevelGift(souvenirs);
    return GiftData::CreateRegularLevelGift(levelNumber, tier, isHard, souvenirs);
}

GiftData WonGifts::MakeForVideo(const std::string& bundleId, int openedCount) const {
    return GiftData::CreateAdLevelGift(bundleId, ChooseSouvenirs(openedCount));
}

bool WonGifts::CountsAsSouvenir(const GiftData& gift) const {
    const bool isAtFestival = GetPlayer().GetProgress().GetEOCWorld().GetUnlocked();   // the Lantern Festival, after the last city
    return gift.goods.collectables.empty() && (MayHoldSouvenirs() || won->IsEOC() || isAtFestival);
}

// Returns true if the player wins the same easy level again and again, probably for its gifts. They then only get a single coin.
// Levels count as easy until daily challenges start.
bool WonGifts::IsGrinder() const {
    const auto* host = IBoardHost::Get();
    return won->IsOfMap() && won->winCount > maxWinsWithFullGift && host &&
           won->level->absoluteLevelNumber <= host->GetLastLevelWithoutDailyChallenges();
}

bool WonGifts::MayHoldSouvenirs() const {
    const int cityId = won->level->worldLevelIndex.worldIndex;
    return won->IsOfMap() && GetConfiguration().GetCity(cityId) && GetPlayer().GetNonPersistent().GetSelectedWorldId() == cityId;
}

// Chooses which souvenirs of the city are in the next gift box after a won level. `openedCount` says how many boxes the player has
// already opened.
GiftData::Collectables WonGifts::ChooseSouvenirs(int openedCount) const {
    if (!MayHoldSouvenirs()) return {};
    const WorldLevelIndex level = won->level->worldLevelIndex;
    const auto& city = *GetConfiguration().GetCity(level.worldIndex);
    auto& collection = GetPlayer().GetProgress().GetWorld(level.worldIndex).GetCollection();
    const int gate = level.levelIndex / StandardCity::levelsPerGate;   // each gate has its own numbers of souvenirs for a win

    // Souvenirs are random, with one exception: in the first levels of the game, a win that unlocks the next level gives fixed
    // souvenirs. They are in the first box. The other boxes are filled as if the win had unlocked nothing.
    const bool isFirstBox = openedCount == 0;
    const ProgressStruct progress = isFirstBox ? won->progress : ProgressStruct();
    std::vector<int> souvenirs = collection.ChooseSouvenirs(city, level.worldIndex, level.levelIndex, gate, progress);
    return GiftData::Souvenirs{level.worldIndex, std::move(souvenirs)};
}

}  // namespace Corvex::Zuzivaz
