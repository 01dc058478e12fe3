#include "game/maps/EmptyMap.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/SceneObject.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using Popup::PopupManager;

REGISTER_COMPONENT(EmptyMap)

void EmptyMap::Show() { PopupManager::GetInstance().InjectLevelMap(Engine::SceneObject::Create("Map").AddComponent<EmptyMap>()); }

CommandLibrary::Token EmptyMap::Lock() {
    return Zuzivaz::DragDetector::SetActiveBlock(Popup::UiBlocker::LevelMapBlockingQueue);
}

}  // namespace Corvex
