#include "game/play/popups/PopupWinCeremony.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/backend/GameConfigLoader.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/HardLook.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/play/popups/LevelEndAd.h"
#include "game/play/popups/WinPUGiftSection.h"
#include "game/play/popups/WinPuStarSection.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FBFriendsRanking.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::ItemReceivedReason;

REGISTER_COMPONENT(PopupWinCeremony)

namespace {

constexpr int configurationRefreshLevel = 16;

// Returns the same title as in the popup before the level.
std::string GetTitle(const WinPuData& won) {
    if (won.IsOfTileSet()) return Translate("pu_tilesets_play");
    const auto* endless = dynamic_cast<const EOCLevelContext*>(won.levelContext.get());
    return Translate("pu_win_header", endless ? endless->levelNumber : won.level->absoluteLevelNumber);
}

}  // namespace

void PopupWinCeremony::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, starSection, giftSection, headerText, praiseText, look, ranking, bPProgress);
}

// Prepares the celebration of a won level. When the popup opens, starSection shows the player's stars, and then lets giftSection
// show the gift boxes.
void PopupWinCeremony::UpdatePopup(const PopupData& newData) {
    winPUData = Expect<WinPuData>(newData);
    if (!winPUData) throw std::invalid_argument("PopupWinCeremony needs WinPuData");
    isLeaving = false;
    DataFramework::Get<Ads::IAdProvider>()->GetBanner().Hide();
    RefreshConfiguration();

    const bool isTileSetLevel = winPUData->IsOfTileSet();
    starSection->InjectData(winPUData, [gifts = giftSection] { gifts->Begin(); });
    giftSection->InjectData(
        {.winPUData = winPUData,
         .giftReason = isTileSetLevel ? ItemReceivedReason::TileSetPart : ItemReceivedReason::LevelGift,
         .giftType = isTileSetLevel ? GiftType::Tiles1 : GiftType::LevelWon1},
        *this, GetComponent<Engine::Canvas>());
    if (bPProgress) {   // the player's progress in the city pass
        bPProgress->SetActive(!isTileSetLevel && !DataFramework::Get<BattlePassManager>()->HasEnded());
    }
    headerText->SetText(GetTitle(*winPUData));
    praiseText->SetText(Translate(fmt::format("pu_win_{}", winPUData->levelResult.starCount)));
    look->AdaptTo(winPUData->level.get(), winPUData->levelContext.get());   // hard levels have other pictures
    Popup::PopupManager::GetInstance().GetFBFriendsRanking()->ShowAt(*ranking, winPUData->level, winPUData->levelContext.get(),
                                                                     winPUData->levelResult.score);
}

// Asks the server for a new configuration if the player should see ads, but the current one has none. Also does this
// after one fixed level, for all players.
void PopupWinCeremony::RefreshConfiguration() {
    const bool lacksAds = GetPlayer().GetSettings().GetIsAdOriented() &&
                          DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().AllowShow() &&
                          !DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().HasAnyInterstitialsAdId();
    const bool isRefreshLevel = winPUData->level->absoluteLevelNumber == configurationRefreshLevel;
    if (lacksAds || isRefreshLevel) {
        DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
    }
}

void PopupWinCeremony::OnCloseButton() {
    giftSection->Clean();
    ClosePopup();
}

// Sends the player's progress to the backend, because they have got gifts since the win was sent. The popup closes after an ad, if
// there is one, and OnLeaving() returns to the map.
void PopupWinCeremony::ClosePopup() {
    if (isLeaving) return;
    isLeaving = true;
    SetButtonsInteractable(false);
    giftSection->RemoveGiftGlows();
    giftSection->EndOffers();
    const bool hasOpenedGate = winPUData->progress.hasGateProgress;
    if (hasOpenedGate) {   // also sends the level's score
        const WorldLevelIndex level = winPUData->level->worldLevelIndex;
        GetPlayer().GetCloudSync().SyncLevelScoreWithServer(level.worldIndex, level.levelIndex);
    } else {
        GetPlayer().SyncWithServer();
    }
    ShowLevelEndAd("LevelWon", [self = Engine::Handle(this)] {
        if (self) self->Close();
    });
}

void PopupWinCeremony::OnLeaving() {
    StopAllRoutines();
    if (winPUData->levelStarter) winPUData->levelStarter->LeaveLevel(LeaveLevelType::Win, winPUData->progress);
    PopupBase::OnLeaving();
}

}  // namespace Corvex::Zuzivaz
