#pragma once

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// Shows one of the event's three levels: its tile set, whether the player has won it, and its part of the gift.
class TileSetEventStepView : public Engine::Component {
public:
    void ShowResult(Engine::SpriteRef giftPart, Engine::SpriteRef resultMark);   // `resultMark` may be null
    void UpdateIcon(const Engine::SpriteRef& icon);
    void SetLocked(bool isLocked);
    void SetHardLevel(bool isHard) { hardLevelIndicator->SetActive(isHard); }

    const Engine::Handle<Engine::Image>& GetMark() const { return resultImage; }
    const Engine::Handle<Engine::Image>& GetGiftProgressMark() const { return giftPartImage; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> tileSetIcon, resultImage, giftPartImage;
    Engine::Handle<Engine::SceneObject> hardLevelIndicator, lockGo, activeEventContainerGo;
};

}  // namespace Corvex::Zuzivaz
