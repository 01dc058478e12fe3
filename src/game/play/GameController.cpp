#include "game/play/GameController.h"

#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "game/board/model/GameModel.h"
#include "game/maps/ILevelStartLocation.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(GameController)

// Level play is still to come: this is what the board's views and interface ask of it.
void GameController::InjectLevelStarter(Engine::Handle<ILevelStartLocation> starter) { levelStarter = starter; }

void GameController::StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context) {
    currentLevel = std::move(level);
    levelContext = std::move(context);
}

bool GameController::OnTileClicked(TileView&) { return false; }
void GameController::OnSpecialButtonClicked(SpecialType) {}
void GameController::OnWobbleFinished(SpecialType) {}

void GameController::Pause() { FreezeTime(); }
void GameController::UnPause() { UnfreezeTime(); }
void GameController::FreezeTime() { frozen = true; }
void GameController::UnfreezeTime() { frozen = false; }

void GameController::ShowLevelQuitWarning() {}
bool GameController::OnGoogleBackButtonPressed() { return true; }
void GameController::OnContinueAccepted(SpecialType) {}
void GameController::OnContinueDeclined() {}
void GameController::QuitLevel() {}
void GameController::ShowBannerAd() {}

bool GameController::GetBlockInput() const {
    return blockInput || !model || model->GetGameState() != GameState::Ongoing || waitingForBoosterPurchase;
}
bool GameController::IsPaused() const { return GetBlockInput() || blockPauseLevel || blockUI; }

bool GameController::Is_AspectRatio_4_3() {
    const Engine::Vector2 size = Engine::Screen::GetSize();
    return size.y < 2 * size.x;
}

}  // namespace Corvex::Zuzivaz
