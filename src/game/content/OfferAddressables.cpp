#include "game/content/OfferAddressables.h"

#include <iterator>

#include "engine/core/Enum.h"
#include "game/config/liveops/CorvexOffer.h"
#include "game/content/AddressableManager.h"

namespace Corvex {

using Addresses = std::vector<std::string>;

namespace {

constexpr int maxPanels = 99;   // the first panel is mandatory, all others are optional

Addresses Join(Addresses list, const Addresses& more) {
    list.insert(list.end(), more.begin(), more.end());
    return list;
}

}  // namespace

Addressable OfferAddressable::Get(const CorvexOffer& offer) { return Get(offer, ""); }

// Returns the addresses of an offer's pictures, which depend on its type and its skin. If `skin` is empty, uses the skin from the
// offer's configuration. Returns null for an offer without a skin.
Addressable OfferAddressable::Get(const CorvexOffer& offer, std::string skin) {
    if (skin.empty() && offer.appearance) skin = offer.appearance->GetSkin();
    const bool isBlank = skin.find_first_not_of(' ') == std::string::npos;
    if (isBlank) return nullptr;
    switch (offer.type.value_or(OfferType::Standard)) {
        case OfferType::Immediate:
        case OfferType::CityPassImmediate: return std::make_shared<ImmediateOfferAddressable>(skin);
        case OfferType::PageLadder: return std::make_shared<PageLadderOfferAddressable>(skin);
        case OfferType::Ladder: return std::make_shared<LadderOfferAddressable>(skin);
        default: return std::make_shared<StandardOfferAddressable>(skin);
    }
}

Addresses OfferAddressable::GetAssetAddresses() const { return Join(GetMandatoryAddresses(), GetOptionalAddresses()); }

void OfferAddressable::ReleasePopupAssets(AddressableManager& manager) const {
    manager.ReleaseAssets({GetOfferCustomSkinCompositionTemplateAddress(), GetOfferWarningSkinAddress()});
}

// --- Standard offers

// Returns the addresses of the pictures without which the offer can't be shown. Addresses are the names by which content is
// downloaded.
Addresses StandardOfferAddressable::GetMandatoryAddresses() const {
    return Join(OfferAddressable::GetMandatoryAddresses(), {GetOfferPopupSpriteAddress()});
}
Addresses StandardOfferAddressable::GetOptionalAddresses() const {
    return Join(OfferAddressable::GetOptionalAddresses(), {GetOfferPanelSpriteAddress()});
}
void StandardOfferAddressable::ReleasePopupAssets(AddressableManager& manager) const {
    OfferAddressable::ReleasePopupAssets(manager);
    manager.ReleaseAssets({GetOfferPopupSpriteAddress(), GetOfferPanelSpriteAddress()});
}

// --- Immediate offers

// Returns the address of a part of the offer's skin. Most parts are pictures that are called like the part. The font and the layout
// have the same file name in every skin.
std::string ImmediateOfferAddressable::GetPartAddress(Part part) const {
    switch (part) {
        case Part::HeaderFont: return baseAddress + "/PoetsenOne-Regular SDF.asset";
        case Part::CustomSkinComposition: return baseAddress + "/ImmediateOfferCustomSkinComposition.prefab";
        default: return baseAddress + '/' + Engine::ToName(part) + ".png";
    }
}
Addresses ImmediateOfferAddressable::GetMandatoryAddresses() const {
    return Join(OfferAddressable::GetMandatoryAddresses(), {GetPartAddress(Part::OfferPanel)});
}
// Returns the pictures and font styles that a skin of this offer may replace. Only the panel is mandatory.
Addresses ImmediateOfferAddressable::GetOptionalAddresses() const {
    Addresses list = OfferAddressable::GetOptionalAddresses();
    for (const auto& [part, name] : Engine::GetEnumNames<Part>()) {
        if (part != Part::OfferPanel) list.push_back(GetPartAddress(part));
    }
    return list;
}
void ImmediateOfferAddressable::ReleasePopupAssets(AddressableManager& manager) const {
    OfferAddressable::ReleasePopupAssets(manager);
    for (const auto& [part, name] : Engine::GetEnumNames<Part>()) manager.ReleaseAssets({GetPartAddress(part)});
}

// --- Ladder offers

Addresses LadderOfferAddressable::GetMandatoryAddresses() const {
    return Join(OfferAddressable::GetMandatoryAddresses(),
                {GetLadderOfferBackground(), GetLadderOfferScrollViewMask(), GetLadderOfferForeground(),
                 GetLadderOfferCelebration(), GetLadderOfferKeyFull()});
}

// Returns the pictures without which this offer can't be shown. Except for the icon, all of them are in one atlas. Each offer has
// at least one panel. How many more there are depends on its skin.
Addresses PageLadderOfferAddressable::GetMandatoryAddresses() const {
    return Join(OfferAddressable::GetMandatoryAddresses(),
                {GetPageAssetsPath(), GetLadderOfferHeader(), GetLadderOfferActiveButton(),
                 GetLadderOfferInactiveButton(), GetLadderOfferLockTop(), GetLadderOfferLockBottom(),
                 GetLadderOfferArrowMiddle(), GetLadderOfferArrowTip(), GetPanel(1)});
}
Addresses PageLadderOfferAddressable::GetOptionalAddresses() const {
    Addresses list = OfferAddressable::GetOptionalAddresses();
    for (int panel = 2; panel <= maxPanels; ++panel) list.push_back(GetPanel(panel));
    return list;
}
void PageLadderOfferAddressable::ReleasePopupAssets(AddressableManager& manager) const {
    OfferAddressable::ReleasePopupAssets(manager);
    manager.ReleaseAtlasAssets({GetPageAssetsPath()});
}

}  // namespace Corvex
