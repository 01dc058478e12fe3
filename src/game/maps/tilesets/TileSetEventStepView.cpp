#include "game/maps/tilesets/TileSetEventStepView.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(TileSetEventStepView)

void TileSetEventStepView::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, tileSetIcon, resultImage, giftPartImage, hardLevelIndicator, lockGo, activeEventContainerGo);
}

// Shows how the player did in one of the three levels of an event. Players who win all three get a gift. `giftPart` is a picture of
// this level's share of the gift. `resultMark` tells whether the level was won or lost, and is null before it is played.
void TileSetEventStepView::ShowResult(Engine::SpriteRef giftPart, Engine::SpriteRef resultMark) {
    giftPartImage->SetSprite(giftPart);
    resultImage->GetObject().SetActive(resultMark != nullptr);
    if (resultMark) resultImage->SetSprite(resultMark);
}

void TileSetEventStepView::UpdateIcon(const Engine::SpriteRef& icon) {
    tileSetIcon->SetSprite(icon);
    tileSetIcon->SetEnabled(true);   // without a sprite, it would be a white rectangle
}

void TileSetEventStepView::SetLocked(bool isLocked) {
    lockGo->SetActive(isLocked);
    activeEventContainerGo->SetActive(!isLocked);
}

}  // namespace Corvex::Zuzivaz
