#include "game/play/popups/HardLook.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(HardLook)

void HardLook::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, regularImages, hardSprites, headerText, hardFont);
}

// Remembers the usual look of the popup, because AdaptTo() has to restore it after a hard level.
void HardLook::OnCreate() {
    Assertions::Assert::IsTrue(regularImages.size() == hardSprites.size(), "regularImages.Length == hardSprites.Length");
    hardSprites.resize(regularImages.size());   // AdaptTo() needs a picture for each image, even if the template lacks some
    for (const auto& image : regularImages) regularSprites.push_back(image->GetSprite());
    normalFont = headerText->GetFont();
}

// Gives the popup the look for its level. Levels of the tile set event are marked as hard in `context`, and all others in `level`.
void HardLook::AdaptTo(const LevelData* level, const LevelContext* context) {
    const auto* tileSetContext = dynamic_cast<const TileSetLevelContext*>(context);
    isHard = tileSetContext ? tileSetContext->isMarkedHard : level && level->IsMarkedHard();
    const auto& sprites = isHard ? hardSprites : regularSprites;
    for (std::size_t i = 0; i < sprites.size(); ++i) regularImages[i]->SetSprite(sprites[i]);
    headerText->SetFont(isHard ? hardFont : normalFont);
}

}  // namespace Corvex::Zuzivaz
