#include "game/play/popups/HardLook.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(HardLook)

void HardLook::Describe(Engine::Fields& fields) {
    AUTHORED(fields, regularImages, hardSprites, headerText, hardFont);
}

void HardLook::OnCreate() {
    Assertions::Assert::IsTrue(regularImages.size() == hardSprites.size(), "regularImages.Length == hardSprites.Length");
    hardSprites.resize(regularImages.size());
    for (const auto& image : regularImages) regularSprites.push_back(image->GetSprite());
    normalFont = headerText->GetFont();
}

// For levels of the tile set event, `context` says whether the level is marked as hard.
void HardLook::Show(const LevelData* level, const LevelContext* context) {
    const auto* tileSet = dynamic_cast<const TileSetLevelContext*>(context);
    isHard = tileSet ? tileSet->isMarkedHard : level && level->IsMarkedHard();
    const auto& sprites = isHard ? hardSprites : regularSprites;
    for (std::size_t i = 0; i < sprites.size(); ++i) regularImages[i]->SetSprite(sprites[i]);
    headerText->SetFont(isHard ? hardFont : normalFont);
}

}  // namespace Corvex::Zuzivaz
