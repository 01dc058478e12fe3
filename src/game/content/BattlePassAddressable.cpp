#include "game/content/BattlePassAddressable.h"

namespace Corvex {

std::vector<BattlePassAddressableImgType> BattlePassAddressable::GetAvailableKeys(const AddressableManager& manager) const {
    std::vector<ImgType> available;
    for (auto& [type, name] : Engine::GetEnumNames<ImgType>()) {
        if (manager.HasKey(GetSpriteAddressKey(type))) available.push_back(type);
    }
    return available;
}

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
