#include "game/levelpopups/PopupWinCeremony.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/foundation/extensions/Translation.h"
#include "game/maps/ILevelStartLocation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupWinCeremony)

void PopupWinCeremony::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    fields("headerText", headerText);
    fields("scoreText", scoreText);
    fields("stars", stars);
}

void PopupWinCeremony::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<WinPuData>(newData);
    if (!data) return;
    levelStarter = data->levelStarter;
    progress = data->progress;
    onClose = data->onClose;
    headerText->SetText(Translate("pu_win_header", data->level->absoluteLevelNumber));
    scoreText->SetText(std::to_string(data->levelResult.score));
    for (int i = 0; i < std::ssize(stars); ++i) stars[i]->SetActive(i < data->levelResult.starCount);
}

void PopupWinCeremony::ClosePU(int closeLevel) {
    Popup::PopupManager::GetInstance().ClosePU(closeLevel, [starter = levelStarter, progress = progress] {
        starter->LeaveLevel(LeaveLevelType::Win, progress);
    });
}

}  // namespace Corvex::Zuzivaz
