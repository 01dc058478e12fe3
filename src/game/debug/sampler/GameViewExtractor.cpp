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

std::filesystem::path GameViewExtractor::Extract(Zuzivaz::GameController& gameController) const {
    const std::filesystem::path folder = Engine::Files::GetDataFolder() / outputPath;
    std::error_code error;   // then it can't be saved, either
    std::filesystem::create_directories(folder, error);
    std::string name = gameController.GetCurrentLevel()->name + ".png";   // "lisbon/05"
    std::ranges::replace(name, '/', '-');

    // It is only made invisible, so the level goes on as if nobody had looked.
    Engine::SceneObject& uiObject = gameController.GetGameUI()->GetObject();
    const auto known = uiObject.GetComponent<Engine::CanvasGroup>();
    Engine::CanvasGroup& group = known ? *known : uiObject.AddComponent<Engine::CanvasGroup>();
    group.alpha = uiEnabled ? 1 : 0;
    const auto menu = GetComponentInParent<DebugMenu>()->GetComponentInChildren<Engine::Camera>();
    menu->SetEnabled(false);
    const bool isSaved = Engine::Screen::Save((folder / name).string());
    menu->SetEnabled(true);
    group.alpha = 1;
    return isSaved ? folder / name : std::filesystem::path();
}

}  // namespace Corvex
