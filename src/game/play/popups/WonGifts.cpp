#include "game/play/popups/WonGifts.h"

#include "game/board/content/LevelData.h"
#include "game/board/model/IBoardHost.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/WinPuData.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

namespace {

constexpr int levelsPerGate = 20;
constexpr int winsOfGrinder = 5;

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

bool WonGifts::IsGrinder() const {
    const auto* host = IBoardHost::Get();
    return won->IsOfMap() && won->winCount > winsOfGrinder && host &&
           won->level->absoluteLevelNumber <= host->GetMinDailyChallengesLevel();
}

// The first box goes by what the level has unlocked.
GiftData::Collectables WonGifts::GetSouvenirs(int opened) const {
    const WorldLevelIndex level = won->level->worldLevelIndex;
    UserDataBehaviour& player = GetPlayer();
    const auto* city = GetConfiguration().GetCity(level.worldIndex);
    const bool isSelected = player.GetNonPersistent().GetSelectedWorldId() == level.worldIndex;
    if (!won->IsOfMap() || !city || !isSelected) return {};
    const ProgressStruct progress = opened == 0 ? won->progress : ProgressStruct();
    auto found = player.GetProgress().GetWorld(level.worldIndex).GetCollection().GetCollectables(
        *city, level.worldIndex, level.levelIndex, level.levelIndex / levelsPerGate, progress);
    // A full ticket takes no more. Whoever looks for them as a task has found one all the same.
    if (found.empty()) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnSouvenirs, 1);
    return GiftData::Souvenirs{level.worldIndex, std::move(found)};
}

}  // namespace Corvex::Zuzivaz
