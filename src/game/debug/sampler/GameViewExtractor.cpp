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

void GameViewExtractor::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, outputPath, uiEnabled); }

// Saves a picture of the level that a tester is playing, and returns the path of the file. The path is empty if the picture can't
// be saved. The picture doesn't show the debug menu. `uiEnabled` decides whether it shows the buttons and texts around the board.
std::filesystem::path GameViewExtractor::Extract(Zuzivaz::GameController& gameController) const {
    const std::filesystem::path folder = Engine::Files::GetDataFolder() / outputPath;
    std::error_code error;   // ignored, because Save() fails if there is no folder
    std::filesystem::create_directories(folder, error);
    std::string name = gameController.GetCurrentLevel()->name + ".png";   // for example "lisbon/05.png"
    std::ranges::replace(name, '/', '-');                                 // otherwise, "lisbon" would be another folder

    // Make the UI transparent instead of deactivating it, which could change the level.
    Engine::SceneObject& uiObject = gameController.GetGameUI()->GetObject();
    const auto existingGroup = uiObject.GetComponent<Engine::CanvasGroup>();
    Engine::CanvasGroup& uiGroup = existingGroup ? *existingGroup : uiObject.AddComponent<Engine::CanvasGroup>();
    const float alphaBefore = uiGroup.alpha;
    uiGroup.alpha = uiEnabled ? 1 : 0;

    const auto menuCamera = GetComponentInParent<DebugMenu>()->GetComponentInChildren<Engine::Camera>();
    menuCamera->SetEnabled(false);   // only this camera shows the debug menu
    const bool isSaved = Engine::Screen::Save((folder / name).string());
    menuCamera->SetEnabled(true);
    uiGroup.alpha = alphaBefore;
    return isSaved ? folder / name : std::filesystem::path();
}

}  // namespace Corvex
