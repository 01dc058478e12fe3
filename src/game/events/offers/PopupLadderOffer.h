#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/ScrollView.h"
#include "game/events/offers/LadderOfferGroup.h"
#include "game/events/offers/PageLadderOfferGroup.h"
#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// Sells the bundles of a ladder offer one after another. For example, the player has to buy a bundle to unlock a free one. After
// each purchase, the popup shows what has been unlocked. After the last purchase, it shows a reward.
class PopupLadderOffer : public PopupBaseOffer {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::LadderOffer; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void UpdatePopup(const PopupData& newData) override;
    void LoadAddressableAssets() override;
    std::string GetDefaultHeader() const override { return "ladderOffer_banner"; }
    CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle) override;

private:
    using Group = Engine::Handle<Offers::BaseOfferGroup>;

    CommandLibrary::CommandEnumerator ScrollToCurrentStep();
    bool ShouldShowLastStep() const;
    CommandLibrary::CommandEnumerator ShowLadderReward();
    CommandLibrary::CommandDelegate ScrollToGroup(double time, const Group& group);
    void SetScroll(float y);
    Group FindCurrentGroup() const;   // the last unlocked step
    static void PlayScrollTiersSound(int stepCount);

    Engine::Handle<Engine::ScrollView> scrollView;
    Engine::Handle<Engine::Image> beyondImage, backgroundImage, scrollViewMaskImage, foregroundImage, keyFullImage;
};

// Shows a ladder offer on a page with four panels: the current step and the next three.
class PopupPageLadderOffer : public PopupBaseOffer {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::LadderOffer; }
    bool GetActivateAllButtonsOnOpen() const override { return false; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void LoadAddressableAssets() override;
    std::string GetDefaultHeader() const override { return "pageLadder_title"; }
    CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle) override;

private:
    void RefreshPanels();
    float GetNeededFrameHeight() const;   // depends on how many steps are left
    Engine::Handle<Offers::PageLadderOfferGroup> FindCurrentGroup() const;

    Engine::Handle<Engine::Transform> frame;
    Engine::Handle<Engine::Animator> pageAnimator;
    std::vector<Engine::Handle<Engine::Transform>> panels;   // for the current step and the next three; all other steps are hidden
    Engine::Handle<Engine::Image> headerImage;
};

struct PopupLadderOfferCompleteData : PopupDataBase {
    std::shared_ptr<const CorvexOffer> offer;
    Addressable content;
};

// Congratulates players who have bought everything on a ladder, and shows their reward.
// The reward has already been granted together with the last purchase.
class PopupLadderOfferComplete : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::LadderOffer; }
    float GetBgAlpha() const override { return 0.8f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnCollectButtonClicked();

    Engine::Handle<Engine::SceneObject> noRewardGO, rewardGO;
    Engine::Handle<Offers::BundleCustomSkinComposition> defaultComposition;
    Engine::Handle<Engine::Transform> bundleGroupAnchor;
    Engine::Handle<Engine::Button> collectButton;
    Engine::Handle<Engine::Image> beyondImage, backgroundImage, foregroundImage, celebrationImage;
    Engine::Handle<Offers::BundleGroup> bundleGroup;
    Bundle rewardBundle;
};

}  // namespace Corvex::Zuzivaz
