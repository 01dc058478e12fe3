#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Particles.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/ISouvenirSlots.h"
#include "game/popups/rewards/RewardCollection.h"
#include "game/words/GiftType.h"

namespace Corvex {

// A gift box. It drops in and hops now and then until the player opens it. Then its contents fly out one after another,
// to counters above the box. The player already owns the contents before the box opens.
class GiftBox : public Engine::Component {
public:
    struct GiftSprites {   // the appearance of one type of box
        GiftType type = GiftType::None;
        Engine::SpriteRef top, bottom, glowUpper;

        void Describe(Engine::Fields& fields);
    };
    struct GiftBoxImages {
        Engine::Handle<Engine::Image> top, bottom;

        void Describe(Engine::Fields& fields);
    };

    GiftType GetGiftType() const { return giftType; }
    void SetGiftType(GiftType type);
    void ChangeLookTo(GiftType type);   // animates the change to another appearance

    struct Showing {
        // Slots to which the souvenirs fly after the box has opened; may be null.
        Engine::Handle<ISouvenirSlots> souvenirs;
        Engine::Handle<Engine::Canvas> particleReferenceCanvas;    // particles are drawn above this canvas; may be null
        bool isLevelGift = false;                                  // true for the boxes that appear after a won level
        bool isPiggyGift = false;
        std::optional<GoodType> specialGoodType;                   // this good rises above the box, and has no counter
        float animationSpeedFactor = 0.5f;                         // multiplies all durations, so small values are fast
    };
    void Open(Bundle newGoods, Showing newShowing, std::function<void()> afterEffectAction);
    bool IsOpen() const { return isOpen; }

    void StayClosed();                // stops the hopping and fades the box, because the player can't open any more boxes
    void EndGlow();
    void Clean() { SetParticles(false); }
    void Reset() { SetParticles(true); }
    void DeactivateBox();
    void RemoveClickTarget() { boxRaycastTarget->SetRaycastTarget(false); }
    void EnableAdMode();              // the player watches a video ad to open the box, instead of paying gold
    void SetCounterDistance(float distance) { ownRewardCollection->SetCounterDistance(distance); }

    const Engine::Handle<Engine::CanvasGroup>& GetCanvasGroup() const { return canvasGroup; }
    const Engine::Handle<Engine::Button>& GetButton() const { return button; }
    const Engine::Handle<Engine::Button>& GetOpenButton() const { return goldButton; }
    const Engine::Handle<Engine::Text>& GetGoldPriceText() const { return goldPriceText; }
    // Finds the item above the open box that shows this good. Returns null if there is none.
    Engine::Handle<InterfaceReward> FindCounter(GoodType good) const;
    // Returns the items above the open box that FindCounter() can't find: souvenirs, gate tickets, tiles, pictures and so on.
    std::vector<Engine::Handle<InterfaceReward>> GetKeepsakes() const;

    bool disableShineScale = false;

    // Split a count into the amounts of the individual items that fly out of the box, the largest first.
    static std::vector<int> SplitCount(int count);
    static std::vector<int> SplitGold(int count);
    static IconType GetGateTicketIcon();   // icon for the ticket of the next closed gate

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    using CommandDelegate = CommandLibrary::CommandDelegate;

    struct FlyingItem {   // flies out of the box to its counter above the box
        Engine::Handle<InterfaceReward> item, counter;

        void SetSprite(const Engine::SpriteRef& sprite) const;
    };

    const GiftSprites* FindLook(GiftType type) const;
    void ShowLook(GiftBoxImages& target, GiftType type);
    CommandLibrary::CommandEnumerator GrowInto(GiftType type);
    CommandLibrary::CommandEnumerator Idle();
    void SetParticles(bool areOn);

    void DrawParticlesAbove(const Engine::Canvas& canvas);
    void CreateContents();
    void CreateSouvenirs();
    void CreateGoods();
    void CreateProfilePictures();
    void CreateTileSets();
    void CreateTile(int tileSetId, int amount);
    void CreateItems(const std::vector<int>& amounts, IconType type);
    FlyingItem CreateRewardItem(IconType type, int amount, int index = 0);
    void CreateSpecialReward(GoodType type, int amount);

    void ShowRewards();   // called by an event in the animation
    CommandDelegate Fly(int number, double start);
    CommandDelegate RaiseSpecialReward();
    void CountIn(InterfaceReward& item, InterfaceReward& counter);
    CommandDelegate MoveSouvenirsToSlots();
    CommandDelegate MoveSouvenir(Engine::Handle<InterfaceReward> souvenir, std::size_t number);
    CommandDelegate FillGaps();

    Engine::Handle<Engine::Animator> animator, flareAnimator;
    Engine::Handle<Engine::SceneObject> innerGlow;
    Engine::Handle<Engine::Image> glowUpper;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;
    std::vector<Engine::Handle<Engine::ParticleEmitter>> particleRenderers;
    std::string adAnimation;                                       // animation of boxes that are opened by a video ad
    Engine::Handle<Engine::Button> button, goldButton;
    Engine::Handle<Engine::Text> goldPriceText;
    Engine::Handle<InterfaceReward> iconTemplate, specialTemplate;
    Engine::Handle<Engine::Graphic> boxRaycastTarget;
    std::vector<Engine::Handle<Engine::SceneObject>> objectsToDisableForLevelGifts;
    Engine::Handle<RewardCollection> ownRewardCollection, ownRewardCollectionLevelGift;
    Engine::Handle<Engine::SceneObject> buyObj, freeObj;
    // mainBox is the visible box. While ChangeLookTo() runs, nextBox fades in with the new appearance. gleamingBox draws the gleam.
    GiftBoxImages mainBox, nextBox, gleamingBox;
    std::vector<GiftSprites> giftSpritesList;

    GiftType giftType = GiftType::None;
    bool isOpen = false, isAdGift = false, staysClosed = false;
    Bundle goods;
    Showing showing;
    std::function<void()> callback;
    Engine::Handle<RewardCollection> rewardCollection;             // ownRewardCollection or ownRewardCollectionLevelGift
    std::vector<FlyingItem> flyingItems;
    Engine::Handle<InterfaceReward> specialReward;
};

}  // namespace Corvex
