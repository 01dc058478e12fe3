#pragma once

#include <vector>

#include "engine/animation/Animator.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::Offers {

// A step of a ladder. Below it hangs a lock with a keyhole for each purchase that it allows; the last key opens the step that
// follows. It shows what was so when it was filled: after a purchase it plays what has changed, and is then made anew.
class LadderOfferGroup : public BaseOfferGroup {
public:
    void SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) override;

    void FillNextKey();
    CommandLibrary::CommandEnumerator Complete();
    CommandLibrary::CommandEnumerator Unlock(CommandLibrary::CommandDelegate scroll);   // which brings it into view

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;
    std::vector<ExtraGood> GetExtraItems() const override;   // the key to the next step
    void UpdateBuyButton() override;
    void UpdateStockView() override;

private:
    // What shows how far up a step is.
    struct TierAssets {
        Engine::SpriteRef panel, frame, completion, curtain, curtainIcon;

        void Describe(Engine::Fields& fields);
    };

    bool IsLast() const;
    bool CanShakeLock() const { return !isMoving && !isCovered && isUnlocked && stock > 0; }
    void ShowTierArt();
    void ShowKeys();

    Engine::Handle<Engine::SceneObject> coveredGO, uncoveredGO, locksGO, unlockedPanelGO, lockedPriceGO, nextTierGO;
    Engine::Handle<Engine::Text> tierText, unlockPanelText, lockedPriceText;
    Engine::Handle<Engine::Image> panelImage, frameImage, soldImage, curtainImage, curtainIconImage, lockedPanelImage;
    Engine::Handle<Engine::Image> keyTemplate;
    Engine::Handle<Engine::Transform> keysParent;
    Engine::SpriteRef keyItemSprite, keyFullSprite, keyEmptySprite, lockedPanelSprite, freeLockedPanelSprite;
    std::vector<TierAssets> tierAssets;   // by CorvexOffer::FrameType
    Engine::Handle<Engine::Animator> animator;

    bool isCovered = false, isUnlocked = false, isMoving = false;
    int stock = 0;
    float heightWithArrows = 0;
    std::vector<Engine::Handle<Engine::Image>> offerKeys;
    CommandLibrary::CommandQueue idleLockQueue;
};

}  // namespace Corvex::Offers
