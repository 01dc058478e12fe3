#pragma once

#include "game/content/BaseAddressable.h"

namespace Corvex {

class AddressableManager;
class CorvexOffer;

// Pictures of an offer, which depend on its skin. An offer can't be shown without the mandatory pictures.
// Optional pictures are shown if a catalog lists them.
class OfferAddressable : public BaseAddressable {
public:
    // Returns null for an offer without a skin. If an offer has several skins, uses the first one, unless `skin` names another.
    static Addressable Get(const CorvexOffer& offer);
    static Addressable Get(const CorvexOffer& offer, std::string skin);

    const std::string& GetOfferName() const { return offerName; }
    virtual std::string GetOfferMenuIconSpriteAddress() const { return baseAddress + "/OfferMenuIcon.png"; }
    std::string GetOfferCustomSkinCompositionTemplateAddress() const {
        return baseAddress + "/OfferCustomSkinComposition.prefab";
    }
    std::string GetOfferWarningSkinAddress() const { return baseAddress + "/OfferWarning.png"; }

    std::vector<std::string> GetAssetAddresses() const override;   // mandatory pictures first
    virtual void ReleasePopupAssets(AddressableManager& manager) const;

protected:
    OfferAddressable(const std::string& folder, std::string offerName)
        : BaseAddressable(folder + '/' + offerName), offerName(std::move(offerName)) {}

    virtual std::vector<std::string> GetMandatoryAddresses() const { return {GetOfferMenuIconSpriteAddress()}; }
    virtual std::vector<std::string> GetOptionalAddresses() const {
        return {GetOfferCustomSkinCompositionTemplateAddress(), GetOfferWarningSkinAddress()};
    }

private:
    std::string offerName;
};

class StandardOfferAddressable : public OfferAddressable {
public:
    explicit StandardOfferAddressable(std::string offerName) : OfferAddressable("StandardOffers", std::move(offerName)) {}

    std::string GetOfferPanelSpriteAddress() const { return baseAddress + "/OfferPanel.png"; }
    std::string GetOfferPopupSpriteAddress() const { return baseAddress + "/OfferPopup.png"; }
    void ReleasePopupAssets(AddressableManager& manager) const override;

protected:
    std::vector<std::string> GetMandatoryAddresses() const override;
    std::vector<std::string> GetOptionalAddresses() const override;
};

class ImmediateOfferAddressable : public OfferAddressable {
public:
    enum class Part {
        OfferPanel,
        OfferPanelTimer,
        OfferItemBG,
        OfferItemBadge,
        OfferPanelPlus,
        OfferTextFaceAddressSet1,   // style of amounts, the end time, and the price above the button
        OfferTextOutlineAddressSet1,
        OfferTextFaceAddressSet2,   // style of the header
        OfferTextOutlineAddressSet2,
        OfferTextFaceAddressSet3,   // style of the text that shows the remaining stock
        OfferTextOutlineAddressSet3,
        HeaderFont,
        CustomSkinComposition,
    };
    explicit ImmediateOfferAddressable(std::string offerName)
        : OfferAddressable("ImmediateOffers", std::move(offerName)) {}

    std::string GetPartAddress(Part part) const;
    void ReleasePopupAssets(AddressableManager& manager) const override;

protected:
    std::vector<std::string> GetMandatoryAddresses() const override;
    std::vector<std::string> GetOptionalAddresses() const override;
};

class LadderOfferAddressable : public OfferAddressable {
public:
    explicit LadderOfferAddressable(std::string offerName) : OfferAddressable("LadderOffers", std::move(offerName)) {}

    std::string GetLadderOfferBackground() const { return baseAddress + "/LadderOfferBackground.png"; }
    std::string GetLadderOfferScrollViewMask() const { return baseAddress + "/LadderOfferScrollViewMask.png"; }
    std::string GetLadderOfferForeground() const { return baseAddress + "/LadderOfferForeground.png"; }
    std::string GetLadderOfferCelebration() const { return baseAddress + "/LadderOfferCelebration.png"; }
    std::string GetLadderOfferKeyFull() const { return baseAddress + "/LadderOfferKeyFull.png"; }

protected:
    std::vector<std::string> GetMandatoryAddresses() const override;
};

// Most pictures of these offers are in one atlas, for example "pageladderoffers/spring/pageassets[header]".
class PageLadderOfferAddressable : public OfferAddressable {
public:
    explicit PageLadderOfferAddressable(std::string offerName)
        : OfferAddressable("PageLadderOffers", std::move(offerName)) {}

    std::string GetMenuIcon() const { return AddAddress("OfferMenuIcon"); }
    std::string GetOfferMenuIconSpriteAddress() const override { return GetMenuIcon(); }
    std::string GetPageAssetsPath() const { return AddAddress("PageAssets"); }
    std::string GetLadderOfferHeader() const { return GetPageAssetsPath() + "[header]"; }
    std::string GetLadderOfferActiveButton() const { return GetPageAssetsPath() + "[active_button]"; }
    std::string GetLadderOfferInactiveButton() const { return GetPageAssetsPath() + "[inactive_button]"; }
    std::string GetLadderOfferLockTop() const { return GetPageAssetsPath() + "[lockTop]"; }
    std::string GetLadderOfferLockBottom() const { return GetPageAssetsPath() + "[lockBottom]"; }
    std::string GetLadderOfferArrowMiddle() const { return GetPageAssetsPath() + "[arrow_part_2]"; }
    std::string GetLadderOfferArrowTip() const { return GetPageAssetsPath() + "[arrow_part_1]"; }
    std::string GetPanel(int number) const { return GetPageAssetsPath() + "[panel_" + std::to_string(number) + ']'; }

    std::vector<std::string> GetAdditionalAddresses() const override { return {GetMenuIcon(), GetPageAssetsPath()}; }
    void ReleasePopupAssets(AddressableManager& manager) const override;

protected:
    std::vector<std::string> GetMandatoryAddresses() const override;
    std::vector<std::string> GetOptionalAddresses() const override;
};

}  // namespace Corvex
