#include "game/content/BattlePassAddressable.h"

namespace Corvex {

// Returns the pictures that the skin of this city pass replaces. For all others, the game has its own.
std::vector<BattlePassAddressableImgType> BattlePassAddressable::GetAvailableKeys(const AddressableManager& manager) const {
    std::vector<ImgType> available;
    for (auto& [type, name] : Engine::GetEnumNames<ImgType>()) {
        if (manager.HasKey(GetSpriteAddressKey(type))) available.push_back(type);
    }
    return available;
}

// Loads a picture from the skin of this city pass. If the skin doesn't have it, only calls `noKeyAction`.
void BattlePassAddressable::GetSpriteAsync(AddressableManager& manager, ImgType type, ContentLoaded<Engine::Sprite> callback,
                                           ContentMissing errorCallback, int retryCount, double timeout,
                                           ContentHandleAvailable handleAvailableCallback, ContentMissing noKeyAction) const {
    const std::string key = GetSpriteAddressKey(type);
    if (manager.HasKey(key)) {
        manager.LoadAddressableAsset<Engine::Sprite>(key, std::move(callback), std::move(errorCallback), retryCount, timeout,
                                                     std::move(handleAvailableCallback));
    } else if (noKeyAction) {
        noKeyAction();
    }
}

}  // namespace Corvex
