#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/events/offers/OfferData.h"
#include "game/events/offers/PopupPurchaseBase.h"
#include "game/popups/rewards/GiftData.h"

namespace Corvex::Zuzivaz {

// Shows an offer: a group for each of its bundles, in the look of its skin, and the time that is left. The offer begins when
// the player first sees it. One that comes only once asks before it goes.
class PopupBaseOffer : public PopupPurchaseBase {
public:
    using OfferGroups = std::vector<Engine::Handle<Offers::BaseOfferGroup>>;   // in the order of the offer

    float GetBgAlpha() const override { return 0.75f; }
    void ClosePU() override;
    const OfferGroups& GetOfferGroups() const { return offerGroups; }

    static CommandLibrary::CommandEnumerator ShowGift(GiftData gift);   // until the player has taken it

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnUpdate() override;
    bool IsOver() const override;
    AnalyticsDataDispatching::ItemReceivedReason GetPurchaseReason() const override;
    void BuyProductID(const std::string& bundleId, const std::vector<std::string>& bonusBundleIds) override;

    // Counts what was bought, tells who opened the popup, and shows it.
    void HandlePurchaseSuccess(const IStore::Product* product, const PurchaseResult& result) override;
    virtual CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle) = 0;   // which begins with this:

    // What was bought is being shown. However that ends, the player may go on then.
    class Showing {
    public:
        explicit Showing(PopupBaseOffer& popup) : popup(popup) {}
        ~Showing() { popup.AfterAnimation(); }
        Showing(const Showing&) = delete;

    private:
        PopupBaseOffer& popup;
    };

    virtual const Engine::Handle<Offers::BundleCustomSkinComposition>& GetDefaultComposition() const { return defaultComposition; }
    virtual void LoadAddressableAssets() {}                          // the popup's own pictures, if the offer has a skin
    virtual std::string GetDefaultHeader() const { return {}; }      // the key of a text

    void RebuildView();                                              // all groups anew
    void ClearOfferGroups();
    Engine::Handle<Offers::BaseOfferGroup> FindGroup(const std::string& bundleId) const;
    template <class Kind>
    std::shared_ptr<const Kind> GetContent() const { return std::dynamic_pointer_cast<const Kind>(content); }

    std::shared_ptr<OfferData> data;
    Addressable content;                                             // what the skin has; none without one
    Engine::Handle<Engine::Transform> offerGroupAnchor;

private:
    Engine::Handle<Offers::BundleCustomSkinComposition> defaultComposition, customSkinComposition;
    Engine::Handle<Engine::Text> headerText, messageText, timeLeftText;   // may be missing
    Engine::Handle<Engine::SceneObject> offerTimePanel;
    OfferGroups offerGroups;
    bool wasPurchased = false;
};

struct OfferWarningData : PopupDataBase {
    Addressable content;
    std::function<void()> closeWarning;   // the player lets the offer go
};

// Asks whoever closes an offer that doesn't come again.
class PopupOfferWarning : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void CloseOffer();

    std::shared_ptr<OfferWarningData> data;
    Engine::Handle<Engine::Image> offerWarningImage;
    Engine::Handle<Engine::Button> backButton, leaveButton;
};

}  // namespace Corvex::Zuzivaz
