#pragma once

#include "engine/graphics/Image.h"
#include "game/content/BattlePassAddressable.h"

namespace Corvex {

// A picture that the pass's skin may replace. Without one there the authored picture stays.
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
