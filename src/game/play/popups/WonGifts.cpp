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

// Chooses the content of the next gift box after a won level. The configuration can define it for each level. Otherwise, it depends
// on the kind of level, and on how many boxes the player has already opened.
GiftData WonGifts::Make(int openedCount) const {
    const int levelNumber = won->level->absoluteLevelNumber;
    const auto tier = static_cast<unsigned>(openedCount);   // each further box has a better gift
    if (const auto* context = dynamic_cast<const TileSetLevelContext*>(won->levelContext.get())) {
        return GiftData::CreateTileSetEventLevelGift(context->isMarkedHard, tier, won->playedTileSetId);
    }
    const auto souvenirs = ChooseSouvenirs(openedCount);
    if (const auto* reward = GetConfiguration().GetLevelEndReward(LevelEndGiftType::Normal, levelNumber)) {
        return GiftData::CreateLevelGift(reward->GetBundleIdByTier(openedCount), souvenirs);
    }
    if (won->IsEOC()) return GiftData::CreateEOCLevelGift(levelNumber, tier, won->level->IsMarkedHard());
    // "Grinders" win the same easy level again and again.
    if (openedCount == 0 && IsGrinder()) return GiftData::CreateGrinderLevelGift(souvenirs);
    return GiftData::CreateRegularLevelGift(levelNumber, tier, won->level->IsMarkedHard(), souvenirs);
}

GiftData WonGifts::MakeForVideo(const std::string& bundleId, int openedCount) const {
    return GiftData::CreateAdLevelGift(bundleId, ChooseSouvenirs(openedCount));
}

bool WonGifts::CountsAsSouvenir(const GiftData& gift) const {
    return gift.goods.collectables.empty() && (MayHoldSouvenirs() || won->IsEOC());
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

// Chooses the souvenirs for the next gift box, usually at random. But in the first levels of the game, the first box after a win
// that unlocks a level has fixed souvenirs.
GiftData::Collectables WonGifts::ChooseSouvenirs(int openedCount) const {
    if (!MayHoldSouvenirs()) return {};
    const WorldLevelIndex level = won->level->worldLevelIndex;
    const auto& city = *GetConfiguration().GetCity(level.worldIndex);
    auto& collection = GetPlayer().GetProgress().GetWorld(level.worldIndex).GetCollection();
    const bool isFirstBox = openedCount == 0;
    // ChooseSouvenirs() only returns the fixed souvenirs if `progress` says that the win has unlocked a level.
    const ProgressStruct nothingUnlocked;
    const ProgressStruct& progress = isFirstBox ? won->progress : nothingUnlocked;
    const int gate = level.levelIndex / StandardCity::levelsPerGate;   // each gate has its own numbers of souvenirs for a win
    return GiftData::Souvenirs{level.worldIndex,
                               collection.ChooseSouvenirs(city, level.worldIndex, level.levelIndex, gate, progress)};
}

}  // namespace Corvex::Zuzivaz
