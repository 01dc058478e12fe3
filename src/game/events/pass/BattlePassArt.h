#pragma once

#include <functional>
#include <map>

#include "engine/graphics/Sprite.h"
#include "engine/scene/Routine.h"
#include "game/content/BattlePassAddressable.h"

namespace Corvex {

// Pictures from the skin of the current city pass. The city pass isn't shown until they have been loaded.
class BattlePassArt : public IAddressesRegister {
public:
    using ImgType = BattlePassAddressableImgType;

    Engine::Routine Load(std::function<void()> onReady);
    void Forget() { images.clear(); }

    bool IsReady() const { return !images.empty(); }
    bool Has(ImgType type) const { return images.contains(type); }
    Engine::SpriteRef Find(ImgType type) const;

    std::set<std::string> GetDynamicAddressesToStay() const override;

private:
    std::string skinOfImages;
    std::map<ImgType, Engine::SpriteRef> images;
};

}  // namespace Corvex
