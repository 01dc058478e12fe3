#include "game/debug/sampler/GameViewExtractor.h"

#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Files.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/debug/DebugMenu.h"
#include "game/play/GameController.h"
#include "game/play/hud/GameUIManager.h"

namespace Corvex {

REGISTER_COMPONENT(GameViewExtractor)

void GameViewExtractor::Describe(Engine::Fields& fields) { AUTHORED(fields, outputPath, uiEnabled); }

// Saves a picture of the current level, without the debug menu. `uiEnabled` decides if the UI around the board is visible.
std::filesystem::path GameViewExtractor::Extract(Zuzivaz::GameController& gameController) const {
    const std::filesystem::path folder = Engine::Files::GetDataFolder() / outputPath;
    std::error_code error;   // ignored, because Save() fails if there is no folder
    std::filesystem::create_directories(folder, error);
    std::string name = gameController.GetCurrentLevel()->name + ".png";   // for example "lisbon/05.png"
    std::ranges::replace(name, '/', '-');

    // The UI is only made invisible, because deactivating it could change the level.
    Engine::SceneObject& uiObject = gameController.GetGameUI()->GetObject();
    const auto existing = uiObject.GetComponent<Engine::CanvasGroup>();
    Engine::CanvasGroup& group = existing ? *existing : uiObject.AddComponent<Engine::CanvasGroup>();
    const float alphaBefore = group.alpha;
    group.alpha = uiEnabled ? 1 : 0;
    const auto menuCamera = GetComponentInParent<DebugMenu>()->GetComponentInChildren<Engine::Camera>();
    menuCamera->SetEnabled(false);
    const bool isSaved = Engine::Screen::Save((folder / name).string());
    menuCamera->SetEnabled(true);
    group.alpha = alphaBefore;
    return isSaved ? folder / name : std::filesystem::path();
}

}  // namespace Corvex
