#pragma once

#include "game/foundation/extensions/StringExtensions.h"

namespace Corvex {

// Pictures that can be part of texts. Each name is also the name of a file in assets/art/inline.
enum class SpriteAsset { ShopCoin, ClubLeader, ClubColeader, EOCScore, Shell, Timer, None };

class SpriteAssetExtensions {
    using Texts = Extension::StringExtensions;

public:
    static std::string AsRichTextString(SpriteAsset spriteAssets) {
        return fmt::format("<sprite=\"{}\" index=0>", Engine::ToName(spriteAssets));
    }
    static std::string AsSpacedNumberString(int v) { return Texts::AsGoldString(v); }

    static std::string AsAssetString(const std::string& v, SpriteAsset asset, bool inFront) {
        return Texts::AsAssetString(v, Engine::ToName(asset), inFront);
    }
    static std::string AsAssetString(int v, SpriteAsset asset, bool inFront) {
        return AsAssetString(AsSpacedNumberString(v), asset, inFront);
    }
    static std::string AsShopCoinString(int v, bool inFront) { return AsAssetString(v, SpriteAsset::ShopCoin, inFront); }
};

}  // namespace Corvex
