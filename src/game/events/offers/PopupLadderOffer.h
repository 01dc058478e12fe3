#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/ScrollView.h"
#include "game/events/offers/LadderOfferGroup.h"
#include "game/events/offers/PageLadderOfferGroup.h"
#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// A ladder: bundles that are sold one after another, so that a paid one opens a free one. It shows after each purchase what the
// purchase opened, and the reward once there is no more to open.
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

    CommandLibrary::CommandEnumerator ShowWhereItStands();
    CommandLibrary::CommandDelegate ScrollToGroup(double time, const Group& group);
    void SetScroll(float y);
    Group FindOpenGroup() const;   // the last that is unlocked
    static void PlayScrollTiersSound(int tiersCount);

    Engine::Handle<Engine::ScrollView> scrollView;
    Engine::Handle<Engine::Image> beyondImage, backgroundImage, scrollViewMaskImage, foregroundImage, keyFullImage;
};

// The same on a page of four panels: the step that is on offer, and the next three.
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
    Engine::Handle<Offers::PageLadderOfferGroup> FindOpenGroup() const;

    Engine::Handle<Engine::Transform> frame;
    Engine::Handle<Engine::Animator> pageAnimator;
    std::vector<Engine::Handle<Engine::Transform>> panels;   // those beyond the page wait on the last
    Engine::Handle<Engine::Image> headerImage;
};

struct PopupLadderOfferCompleteData : PopupDataBase {
    std::shared_ptr<const CorvexOffer> offer;
    Addressable content;
};

// Congratulates whoever has climbed a ladder to its end. He was given its reward with the last purchase: it is shown here.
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
