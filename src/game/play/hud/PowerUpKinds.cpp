#include "game/play/hud/PowerUpKinds.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/ads/buttons/RewardedAdButton.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/content/TileSetData.h"
#include "game/board/model/MoveResults.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/hud/PowerUpLook.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"
#include "game/tutorials/UndoAvailability.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using Engine::Vector3;
using enum PowerUpState;

REGISTER_COMPONENT(PowerUpBomb)
REGISTER_COMPONENT(PowerUpHint)
REGISTER_COMPONENT(PowerUpShuffle)
REGISTER_COMPONENT(PowerUpDart)
REGISTER_COMPONENT(PowerUpUndo)
REGISTER_COMPONENT(PowerUpHighlight)

// --- Dart

void PowerUpDart::Describe(Engine::Fields& fields) {
    fields("tilesToClearText", chooseTileText);   // the name in XML files, and the name here
}

// In levels of the tile set event, the dart only appears after the player has seen its tutorial.
void PowerUpDart::Init(const LevelData& level) {
    PowerUpBase::Init(level);
    SetEnabled(true);
    chooseTileText->SetText(Translate("dart_select"));
    SetAiming(false);
    const bool isOfTileSet = level.levelContext == typeid(TileSetLevelContext);
    GetObject().SetActive(!isOfTileSet || FTUEManager::GetInstance()->HasPlayedFTUE<DartFTUE>());
}

// Called at the start of a level. The dart stays disabled if it is introduced in a later level.
void PowerUpDart::SetEnabled(bool enabled) {
    isEnabled = enabled && Has(UsableInLevel);
    UpdateAmountCircleGO();
}

// While the player is aiming, a text asks them to choose a tile.
void PowerUpDart::SetAiming(bool isOn) {
    isAiming = isOn;
    chooseTileText->GetObject().SetActive(isOn);
}

// --- Undo

// The undo button shows the two tiles of the match that the player can undo next. Each tile consists of a background and a face.
// Lists these pictures with the names that they have in XML files.
void PowerUpUndo::Describe(Engine::Fields& fields) {
    fields("undoTiles", tilesParent);
    fields("undoTile1Background", tiles[0].background);
    fields("undoTile1", tiles[0].face);
    fields("undoTile2Background", tiles[1].background);
    fields("undoTile2", tiles[1].face);
    LIST_FIELDS(fields, normalTileBackground);
}

// Logs a warning for each part that the template lacks. The texts contain the names that the parts have there.
void PowerUpUndo::OnCreate() {
    PowerUpBase::OnCreate();
    Assert::IsNotNull(tilesParent, "undoTiles");
    Assert::IsNotNull(normalTileBackground, "normalTileBackground");
    for (const UndoTile& tile : tiles) {
        Assert::IsNotNull(tile.background, "undoTileBackground");
        Assert::IsNotNull(tile.face, "undoTile");
    }
}

void PowerUpUndo::Init(const LevelData& level) {
    PowerUpBase::Init(level);
    SetEnabled(false);
    tilesParent->SetLocalScale({0, 0, 0});
}

// Without a match to undo, the button ignores taps, isn't animated, and looks gray.
void PowerUpUndo::SetEnabled(bool hasMatchToUndo) {
    // The button ignores taps while its state contains NothingToUndo. But a locked button must react: a tap opens a message, which
    // says in which level undo is introduced.
    if (hasMatchToUndo) {
        SetState(GetState() & ~NothingToUndo);
    } else if (!Has(Locked)) {
        SetState(GetState() | NothingToUndo);
    }

    isEnabled = hasMatchToUndo && Has(UsableInLevel);   // only then, animations may remind the player of this power-up

    const bool isBlockedInvisibly = Has(BlockedByFTUEWithoutLock);   // by a tutorial, during which the button must look as usual
    const bool looksUsable = hasMatchToUndo && (Has(UsableInLevel) || isBlockedInvisibly);
    look->SetDimmed(!looksUsable);
}

// The undo button shows the two tiles of the match that the player can undo next. If there is no such match, `enabled` is false,
// and the tiles disappear. With `doAnimation`, an animation of PowerUpManager shows or hides them, so this function only changes
// their pictures.
void PowerUpUndo::SetUndoTile(bool enabled, bool doAnimation, const std::shared_ptr<const TileSetData>& setData,
                              const std::shared_ptr<MatchResult>& result) {
    if (!doAnimation) tilesParent->SetLocalScale(Vector3(enabled ? 1 : 0));
    if (!enabled || !setData || !result) return;
    const FaceType faces[] = {result->tileA->GetUndoFaceType(), result->tileB->GetUndoFaceType()};
    const bool areGold = faces[0] == FaceType::Golden;   // the background of gold tiles is the whole picture, without a face
    for (int i = 0; i < 2; ++i) {
        tiles[i].background->SetSprite(areGold ? setData->goldenTileSprite : normalTileBackground);
        tiles[i].face->SetEnabled(!areGold);
        tiles[i].face->SetSprite(setData->GetSpriteForFaceType(faces[i]));
    }
}

Vector3 PowerUpUndo::GetTilesMiddle() const {
    return (tiles[0].face->GetTransform().GetPosition() + tiles[1].face->GetTransform().GetPosition()) * 0.5f;
}

// --- Highlight

void PowerUpHighlight::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, buyDialogGO, buyButton, watchAdButton, rewardedAdButton);
}

void PowerUpHighlight::OnCreate() {
    PowerUpBase::OnCreate();
    buyButton->clicked.Add(this, &PowerUpHighlight::OnBuyButtonPressed);
    watchAdButton->clicked.Add(this, &PowerUpHighlight::OnWatchAdButtonPressed);
}

// Levels have either the highlight or undo. Their buttons have the same place.
void PowerUpHighlight::Init(const LevelData& level) {
    const bool hasUndoInstead = UndoAvailability::IsUndoAvailableOrLocked(level);
    if (hasUndoInstead) {
        SetState(Locked);   // PowerUpManager has already hidden this button
    } else {
        PowerUpBase::Init(level);
    }
}

// The highlight shows the player which tiles are free. Its button is disabled once the player has used it, and in levels in which a
// booster has the same effect all the time.
void PowerUpHighlight::SetEnabled(bool enabled) {
    GetComponent<Engine::Button>()->SetInteractable(enabled);
    look->SetDimmed(!enabled);
    UpdateAmountCircleGO();
}

// Called with false when the highlight has been used, and at the start of a level. The button is disabled then, and its dialog is
// closed.
void PowerUpHighlight::SetActivated(bool active) {
    PowerUpBase::SetActivated(active);
    SetEnabled(active);
    buyDialogGO->SetActive(active);
}

// Called when the player taps the button of the highlight but has none. Opens a small dialog above the button, or closes it after a
// second tap. The player can buy a highlight there, which calls `buy`, or watch a video to get one, which calls `rewarded`.
bool PowerUpHighlight::ToggleBuyDialog(std::function<void()> buy, std::function<void()> rewarded) {
    buyButtonCallback = std::move(buy);
    rewardedCallback = std::move(rewarded);
    const bool canShowAd = DataFramework::Get<Ads::IAdProvider>()->GetRewarded().AllowShow();
    if (canShowAd) {   // for analytics, which gets this event for each tap, even if the dialog closes
        rewardedAdButton->ReportButtonShown(AdPlacement::InGame, RewardedVideoType::FreeHighlightBoost);
    }
    rewardedAdButton->GetObject().SetActive(canShowAd);
    const bool isOpen = !buyDialogGO->IsActiveSelf();
    buyDialogGO->SetActive(isOpen);
    PowerUpLook::Show(look->buyFrameGO, isOpen);   // a frame around the button
    return isOpen;
}

void PowerUpHighlight::OnBuyButtonPressed() {
    if (buyButtonCallback) buyButtonCallback();
}

// Shows a video. The level's clock stands still meanwhile. The highlight is added to the player's stock even if the level is over
// by then.
void PowerUpHighlight::OnWatchAdButtonPressed() {
    rewardedAdButton->ReportButtonClick(AdPlacement::InGame, RewardedVideoType::FreeHighlightBoost);   // only reports the tap
    if (!ZuzivazSceneManager::IsNull()) ZuzivazSceneManager::GetInstance().GetGameController().FreezeTime();
    const auto grant = [bundle = GetBundle()]() mutable {
        using namespace AnalyticsDataDispatching;
        const AnalyticsItemReceivedData record(ItemAction::AdsBonus, ItemReceivedReason::RewardedAd,
                                               ItemReceivedReasonGroup::RewardedAd);
        if (bundle) GetPlayer().GetConsumables().UpdateVirtualGoods(record, &*bundle);
    };
    const auto finish = [self = Engine::Handle(this)](bool isRewarded) {
        if (self) self->OnAdFinished(isRewarded);
    };
    rewardedAdButton->StartAd(RewardedVideoType::FreeHighlightBoost, grant, finish);
}

void PowerUpHighlight::OnAdFinished(bool isRewarded) {
    if (isRewarded && rewardedCallback) return rewardedCallback();
    if (!ZuzivazSceneManager::IsNull()) ZuzivazSceneManager::GetInstance().GetGameController().UnfreezeTime();
}

}  // namespace Corvex::Zuzivaz
