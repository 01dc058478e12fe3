#pragma once

#include "engine/graphics/Image.h"
#include "game/content/BattlePassAddressable.h"

namespace Corvex {

// A picture that the city pass's skin can replace. If the skin doesn't have it, the picture from the template stays.
class BattlePassAddressableImg : public Engine::Component {
public:
    void SetSprite(BattlePassAddressableImgType newType);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { SetSprite(type); }

private:
    BattlePassAddressableImgType type{};
    Engine::Handle<Engine::Image> image;
};

}  // namespace Corvex
