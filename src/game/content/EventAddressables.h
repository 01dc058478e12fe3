#pragma once

#include "game/content/BaseAddressable.h"

namespace Corvex {

class AddressableManager;

// The pictures of a micro event, by its skin.
class MicroEventAddressable : public BaseAddressable {
public:
    explicit MicroEventAddressable(const std::string& eventSkin) : BaseAddressable("MicroEvents/" + eventSkin) {}

    std::string GetEventOnTileWatermarkSpriteAddress() const { return AddAddress("TileWatermark"); }
};

}  // namespace Corvex
