#pragma once

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// One of the three levels of the tile-set event: its tile set, how it went, and its part of the gift.
class TileSetEventStepView : public Engine::Component {
public:
    void UpdateStep(Engine::SpriteRef giftProgressMark, Engine::SpriteRef statusMark);   // without a status it wasn't played
    void UpdateIcon(const Engine::SpriteRef& icon) { tileSetIcon->SetSprite(icon); }
    bool IsSpriteAssigned() const { return tileSetIcon->GetSprite() != nullptr; }
    void SetLocked(bool isLocked);
    void SetHardLevel(bool isHard) { hardLevelIndicator->SetActive(isHard); }

    const Engine::Handle<Engine::Image>& GetMark() const { return markRenderer; }
    const Engine::Handle<Engine::Image>& GetGiftProgressMark() const { return giftProgressMarkRenderer; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> tileSetIcon, markRenderer, giftProgressMarkRenderer;
    Engine::Handle<Engine::SceneObject> hardLevelIndicator, lockGo, activeEventContainerGo;
};

}  // namespace Corvex::Zuzivaz
