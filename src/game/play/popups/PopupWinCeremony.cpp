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
    LIST_FIELDS(fields, starSection, giftSection, headerText, praiseText, look, ranking, bPProgress);
}

// Called after a won level. When the popup has opened, it first shows the player's stars, and then the gift boxes.
void PopupWinCeremony::UpdatePopup(const PopupData& newData) {
    winPUData = Expect<WinPuData>(newData);
    if (!winPUData) throw std::invalid_argument("PopupWinCeremony needs WinPuData");
    isLeaving = false;
    DataFramework::Get<Ads::IAdProvider>()->GetBanner().Hide();
    RefreshConfiguration();

    // In levels of the tile set event, the boxes look different, and contain pieces of a tile set.
    const bool isTileSetLevel = winPUData->IsOfTileSet();
    const auto showGifts = [gifts = giftSection] { gifts->Begin(); };
    starSection->InjectData(winPUData, showGifts);   // calls showGifts() when the stars are visible
    giftSection->InjectData({.winPUData = winPUData,
                             .giftReason = isTileSetLevel ? ItemReceivedReason::TileSetPart : ItemReceivedReason::LevelGift,
                             .giftType = isTileSetLevel ? GiftType::Tiles1 : GiftType::LevelWon1},
                            *this, GetComponent<Engine::Canvas>());
    const bool countsForCityPass = !isTileSetLevel && !DataFramework::Get<BattlePassManager>()->HasEnded();
    if (bPProgress) bPProgress->SetActive(countsForCityPass);

    headerText->SetText(GetTitle(*winPUData));
    praiseText->SetText(Translate(fmt::format("pu_win_{}", winPUData->levelResult.starCount)));
    look->AdaptTo(winPUData->level.get(), winPUData->levelContext.get());   // hard levels have other pictures
    Popup::PopupManager::GetInstance().GetFBFriendsRanking()->ShowAt(*ranking, winPUData->level, winPUData->levelContext.get(),
                                                                     winPUData->levelResult.score);
}

// Called after a won level. After level 16, the game gets a new configuration from the server. "Ad-oriented" players, who have come
// to the game by certain ad campaigns, get one after each level as long as theirs contains no ads.
void PopupWinCeremony::RefreshConfiguration() {
    const bool mayShowAds = GetPlayer().GetSettings().GetIsAdOriented() &&
                            DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().AllowShow();
    const bool lacksAds =
        mayShowAds && !DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().HasAnyInterstitialsAdId();
    const bool isRefreshLevel = winPUData->level->absoluteLevelNumber == configurationRefreshLevel;
    if (lacksAds || isRefreshLevel) DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
}

void PopupWinCeremony::OnCloseButton() {
    giftSection->Clean();
    ClosePopup();
}

// The player has seen their stars and gifts, and wants to go on. An ad may follow. Then the popup closes, and OnLeaving() returns
// to the map.
void PopupWinCeremony::ClosePopup() {
    if (isLeaving) return;
    isLeaving = true;
    SetButtonsInteractable(false);
    giftSection->RemoveGiftGlows();
    giftSection->EndOffers();   // no new offer may appear while the ad is loading
    // The backend knows that the player has won, but not yet which gifts they have got since. Both calls send the player's state.
    const bool hasOpenedGate = winPUData->progress.hasGateProgress;
    if (hasOpenedGate) {   // this call also sends the level's score again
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
