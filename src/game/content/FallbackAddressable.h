#pragma once

#include <any>

#include "game/content/BaseAddressable.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex {

struct AvatarsProvider;
namespace Zuzivaz {
struct AllLevelsData;
}

// Content that comes with the game. A downloaded version can replace it while the game is running.
class FallbackAddressable : public BaseAddressable {
public:
    FallbackAddressable(const std::string& folder, std::string assetName)
        : BaseAddressable("Fallbacks/" + folder), assetName(std::move(assetName)) {}

    std::string GetAddressableAddress() const { return baseAddress + '/' + assetName + ".asset"; }
    const std::string& GetAssetName() const { return assetName; }   // also the name of its ContentType

    std::any rawAsset;   // current version: a std::shared_ptr<const T>

private:
    std::string assetName;
};

template <class T>
class FallbackAddressableOf : public FallbackAddressable {
public:
    using FallbackAddressable::FallbackAddressable;
    using Asset = T;

    std::shared_ptr<const T> GetAsset() const {
        const auto* asset = std::any_cast<std::shared_ptr<const T>>(&rawAsset);
        return asset ? *asset : nullptr;
    }
};

class AllLevelsAddressable : public FallbackAddressableOf<Zuzivaz::AllLevelsData> {
public:
    AllLevelsAddressable() : FallbackAddressableOf("AllLevels", "AllLevelsData") {}
};

// Downloaded translations, which replace those of the game. Empty until they have been downloaded.
class LocalizationAddressable : public FallbackAddressableOf<LanguageTexts> {
public:
    LocalizationAddressable() : FallbackAddressableOf("Localization", "Localization") {}
};

class AvatarsProviderAddressable : public FallbackAddressableOf<AvatarsProvider> {
public:
    AvatarsProviderAddressable() : FallbackAddressableOf("AvatarsProvider", "AvatarsProvider") {}
};

}  // namespace Corvex
