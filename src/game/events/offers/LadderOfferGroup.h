#pragma once

#include <vector>

#include "engine/animation/Animator.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::Offers {

// A step of a ladder offer. Below the step is a lock with a keyhole for each time that the player can buy the
// bundle. When the last keyhole is filled, the next step is unlocked.
//
// The step shows the state at the time of SetContent(). After a purchase, the popup first animates the changes with
// ShowKeyInLock(), OpenLock() and Unlock(). Then it creates all steps again.
class LadderOfferGroup : public BaseOfferGroup {
public:
    void SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) override;

    void ShowKeyInLock();
    CommandLibrary::CommandEnumerator OpenLock();
    CommandLibrary::CommandEnumerator Unlock(CommandLibrary::CommandDelegate scroll);   // `scroll` has to bring the step into view

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;
    std::vector<ExtraGood> GetExtraItems() const override;   // the key for the next step, which the player gets with the bundle
    void UpdateBuyButton() override;
    void UpdateStockView() override;

private:
    // Pictures that show how high up on the ladder a step is.
    struct TierAssets {
        Engine::SpriteRef panel, frame, completion, curtain, curtainIcon;

        void Describe(Engine::Fields& fields);
    };

    bool IsLast() const;
    void StopShakingLock() { idleLockQueue = CommandLibrary::CommandQueue(); }
    bool CanShakeLock() const { return !isAnimating && isUnlocked && stock > 0; }
    void ShowWayToNextStep();
    void ShowTierArt();
    void ShowKeyholes();

    Engine::Handle<Engine::SceneObject> coveredGO, uncoveredGO, locksGO, unlockedPanelGO, lockedPriceGO, nextTierGO;
    Engine::Handle<Engine::Text> tierText, unlockPanelText, lockedPriceText;
    Engine::Handle<Engine::Image> panelImage, frameImage, soldImage, curtainImage, curtainIconImage, lockedPanelImage;
    Engine::Handle<Engine::Image> keyTemplate;
    Engine::Handle<Engine::Transform> keysParent;
    Engine::SpriteRef keyItemSprite, keyFullSprite, keyEmptySprite, lockedPanelSprite, freeLockedPanelSprite;
    std::vector<TierAssets> tierAssets;   // indexed by CorvexOffer::FrameType
    Engine::Handle<Engine::Animator> animator;

    bool hasCurtain = false;   // hides the goods of a locked step
    bool isUnlocked = false, isAnimating = false;
    int stock = 0;
    float heightWithArrows = 0;
    std::vector<Engine::Handle<Engine::Image>> offerKeys;
    CommandLibrary::CommandQueue idleLockQueue;
};

}  // namespace Corvex::Offers
