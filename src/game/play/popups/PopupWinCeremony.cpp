#include "game/play/popups/PopupWinCeremony.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/foundation/extensions/Translation.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/play/hud/ScoreBar.h"
#include "game/audio/AudioController.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupWinCeremony)

namespace {

constexpr float barFillDuration = 1.5f;

}  // namespace

void PopupWinCeremony::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    fields("headerText", headerText);
    fields("praiseText", praiseText);
    fields("scoreBar", scoreBar);
}

void PopupWinCeremony::UpdatePopup(const PopupData& newData) {
    winPUData = Expect<WinPuData>(newData);
    if (!winPUData) return;
    onClose = winPUData->onClose;
    headerText->SetText(Translate("pu_win_header", winPUData->level->absoluteLevelNumber));
    praiseText->SetText(Translate(fmt::format("pu_win_{}", winPUData->levelResult.starCount)));
    scoreBar->Reset();
}

void PopupWinCeremony::OnFadedIn() {
    AudioController::GetInstance().PlayAudio(SoundEffectType::LevelWonScoring);
    const LevelResultData& result = winPUData->levelResult;
    scoreBar->SetProgress({.score = static_cast<float>(result.score),
                           .starScores = result.starScores,
                           .starCount = result.starCount,
                           .blueStarCount = result.newBlueStarCount,
                           .oldBlueStarCount = result.oldBlueStarCount},
                          barFillDuration, {});
}

void PopupWinCeremony::ClosePU(int closeLevel) {
    Popup::PopupManager::GetInstance().ClosePU(
        closeLevel, [data = winPUData] { data->levelStarter->LeaveLevel(LeaveLevelType::Win, data->progress); });
}

}  // namespace Corvex::Zuzivaz
