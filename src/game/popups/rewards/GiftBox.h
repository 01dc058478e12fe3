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

// A gift box. It falls in, hops now and then so that somebody opens it, and bursts open: its goods fly out one after
// another and are counted in a fan above it. The player has all of them already.
class GiftBox : public Engine::Component {
public:
    struct GiftSprites {   // a look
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
    void IncreaseTo(GiftType type);   // grows into another look

    struct Showing {
        Engine::Handle<ISouvenirSlots> souvenirs;                  // where those go in the end; may be none
        Engine::Handle<Engine::Canvas> particleReferenceCanvas;    // which the particles fly over
        bool isLevelGift = false;                                  // one of several boxes side by side
        bool isPiggyGift = false;
        std::optional<GoodType> specialGoodType;                   // rises above the box instead of being counted
        float animationSpeedFactor = 0.5f;                         // of its durations
    };
    void Open(Bundle newGoods, Showing newShowing, std::function<void()> afterEffectAction);
    bool IsOpen() const { return isOpen; }

    void StayClosed();                // nobody can open it now: it stands still, and pales
    void EndGlow();
    void Clean() { SetParticles(false); }
    void Reset() { SetParticles(true); }
    void DeactivateBox();
    void RemoveClickTarget() { boxRaycastTarget->SetRaycastTarget(false); }
    void EnableAdMode();              // a video opens it, instead of gold
    void SetRotationDistanceOfReward(float distance) { ownRewardCollection->SetRotationDistance(distance); }

    const Engine::Handle<Engine::CanvasGroup>& GetCanvasGroup() const { return canvasGroup; }
    const Engine::Handle<Engine::Button>& GetButton() const { return button; }
    const Engine::Handle<Engine::Button>& GetGoldButton() const { return goldButton; }
    const Engine::Handle<Engine::Text>& GetGoldPriceText() const { return goldPriceText; }
    const std::vector<Engine::Handle<InterfaceReward>>& GetRewardsItems() const { return rewardsItems; }
    Engine::Handle<InterfaceReward> FindCounter(GoodType good) const;   // of what lies there now
    std::vector<Engine::Handle<InterfaceReward>> GetKeepsakes() const;  // that lie there: souvenirs, tickets, tiles, pictures

    bool disableShineScale = false;

    // The amounts in which a count flies, the largest first.
    static std::vector<int> SplitCount(int count);
    static std::vector<int> SplitGold(int count);
    static IconType GetGateTicketIcon();   // of the gate that is closed in the player's city

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    using CommandDelegate = CommandLibrary::CommandDelegate;

    const GiftSprites* FindLook(GiftType type) const;
    void ChangeTo(GiftBoxImages& target, GiftType type);
    CommandLibrary::CommandEnumerator GrowInto(GiftType type);
    CommandLibrary::CommandEnumerator Idle();
    void SetParticles(bool areOn);

    void CreateSouvenirs();
    void CreateGoods();
    void CreateTileSets();
    void CreateItems(const std::vector<int>& amounts, IconType type);
    InterfaceReward& CreateRewardItem(IconType type, int amount, int index = 0);
    void CreateSpecialReward(GoodType type, int amount);

    void ShowRewards();   // called by its animation
    CommandDelegate Fly(int number, double start);
    CommandDelegate RaiseSpecialReward();
    void CountIn(InterfaceReward& item, InterfaceReward& counter);
    CommandDelegate MoveCollectables();
    CommandDelegate MoveSouvenir(Engine::Handle<InterfaceReward> souvenir, int number);
    CommandDelegate CloseRanks();

    Engine::Handle<Engine::Animator> animator, flareAnimator;
    Engine::Handle<Engine::SceneObject> innerGlow;
    Engine::Handle<Engine::Image> glowUpper;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;
    std::vector<Engine::Handle<Engine::ParticleEmitter>> particleRenderers;
    std::string adAnimation;                                       // of a box that a video opens
    Engine::Handle<Engine::Button> button, goldButton;
    Engine::Handle<Engine::Text> goldPriceText;
    Engine::Handle<InterfaceReward> iconTemplate, specialTemplate;
    Engine::Handle<Engine::Graphic> boxRaycastTarget;
    std::vector<Engine::Handle<Engine::SceneObject>> objectsToDisableForLevelGifts;
    Engine::Handle<RewardCollection> ownRewardCollection, ownRewardCollectionLevelGift;
    Engine::Handle<Engine::SceneObject> buyObj, freeObj;
    GiftBoxImages mainBox, animHelperBox, rgbBox;                  // what is seen, what grows out of it, and its gleam
    std::vector<GiftSprites> giftSpritesList;

    GiftType giftType = GiftType::None;
    bool isOpen = false, isAdGift = false, isCalm = false;
    Bundle goods;
    Showing showing;
    std::function<void()> callback;
    Engine::Handle<RewardCollection> rewardCollection;             // the one that is used
    std::vector<Engine::Handle<InterfaceReward>> rewardsItems;     // that fly
    std::vector<Engine::Handle<InterfaceReward>> collectionItems;  // where each of them lands
    Engine::Handle<InterfaceReward> specialReward;
};

}  // namespace Corvex
