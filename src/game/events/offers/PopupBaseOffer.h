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

// Base class for the popups of offers. It shows each bundle of an offer in the offer's skin, and how
// much time is left. The offer starts when the player opens its popup for the first time. If an offer
// won't come back, the popup asks for confirmation before it closes.
class PopupBaseOffer : public PopupPurchaseBase {
public:
    using OfferGroups = std::vector<Engine::Handle<Offers::BaseOfferGroup>>;   // in the same order as in the offer

    float GetBgAlpha() const override { return 0.75f; }
    void ClosePopup() override;
    const OfferGroups& GetOfferGroups() const { return offerGroups; }

    // Ends when the player has taken the gift. If `finished` isn't null, that popup closes together with the gift.
    static CommandLibrary::CommandEnumerator ShowGift(GiftData gift, Engine::Handle<PopupBase> finished = nullptr);

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnUpdate() override;
    bool IsOver() const override;
    AnalyticsDataDispatching::ItemReceivedReason GetPurchaseReason() const override;
    void BuyForMoney(const std::string& bundleId, const std::vector<std::string>& bonusBundleIds) override;

    // Counts the purchase, calls `onBoughtAction`, and then calls ShowPurchase().
    void HandlePurchaseSuccess(const IStore::Product* storeProduct, const PurchaseResult& result) override;
    // Shows what the player has bought. Implementations must first create a Showing, and keep it until they are done.
    virtual CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle) = 0;

    // Unlocks the buttons when it is destroyed, so that they work again even if the animation was interrupted.
    class Showing {
    public:
        explicit Showing(PopupBaseOffer& popup) : popup(popup) {}
        ~Showing() { popup.AllowNextPurchase(); }
        Showing(const Showing&) = delete;

    private:
        PopupBaseOffer& popup;
    };

    virtual const Engine::Handle<Offers::BundleCustomSkinComposition>& GetDefaultComposition() const { return defaultComposition; }
    virtual void LoadAddressableAssets() {}                       // loads more pictures from the offer's skin, if it has one
    virtual std::string GetDefaultHeader() const { return {}; }   // returns a text key

    void RebuildView();   // creates new views for all bundles
    void ClearOfferGroups();
    Engine::Handle<Offers::BaseOfferGroup> FindGroup(const std::string& bundleId) const;
    template <class Kind>
    std::shared_ptr<const Kind> GetContent() const { return std::dynamic_pointer_cast<const Kind>(content); }

    std::shared_ptr<OfferData> data;
    Addressable content;   // pictures from the offer's skin; null if it has none
    Engine::Handle<Engine::Transform> offerGroupAnchor;

private:
    void StartOffer();
    void ShowTexts();

    Engine::Handle<Offers::BundleCustomSkinComposition> defaultComposition;
    Engine::Handle<Offers::BundleCustomSkinComposition> skinComposition;   // null if the offer's skin uses the default one
    Engine::Handle<Engine::Text> headerText, messageText, timeLeftText;   // may be null
    Engine::Handle<Engine::SceneObject> offerTimePanel;
    OfferGroups offerGroups;
    bool wasPurchased = false;
};

struct OfferWarningData : PopupDataBase {
    Addressable content;
    std::function<void()> giveUpOffer;   // ends the offer and closes its popup; called if the player ignores the warning
};

// Warns players who are about to close an offer that won't come back.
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
