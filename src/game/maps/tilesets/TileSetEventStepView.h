#pragma once

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// Shows one of the event's three levels: its tile set, whether the player has won it, and its part of the gift.
class TileSetEventStepView : public Engine::Component {
public:
    void UpdateStep(Engine::SpriteRef giftProgressMark, Engine::SpriteRef statusMark);   // `statusMark` may be null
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
