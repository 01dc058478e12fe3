#include "game/maps/tilesets/TileSetEventStepView.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(TileSetEventStepView)

void TileSetEventStepView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, tileSetIcon, markRenderer, giftProgressMarkRenderer, hardLevelIndicator, lockGo, activeEventContainerGo);
}

void TileSetEventStepView::UpdateStep(Engine::SpriteRef giftProgressMark, Engine::SpriteRef statusMark) {
    giftProgressMarkRenderer->SetSprite(giftProgressMark);
    markRenderer->GetObject().SetActive(statusMark != nullptr);
    if (statusMark) markRenderer->SetSprite(statusMark);
}

void TileSetEventStepView::SetLocked(bool isLocked) {
    lockGo->SetActive(isLocked);
    activeEventContainerGo->SetActive(!isLocked);
}

}  // namespace Corvex::Zuzivaz
