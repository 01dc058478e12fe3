#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/text/Text.h"
#include "game/foundation/commands/Holders.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/popups/rewards/GiftData.h"
#include "game/words/GoodType.h"

namespace Corvex::Zuzivaz {

struct GiftEffectData : PopupDataBase {
    GiftData gift;
    std::function<void(std::function<void()> close)> preCloseAction;   // comes between the player's tap and the close
    bool disableShineScale = false;
    std::string message;                                               // once everything lies there

    void Hold();                                                       // its goods, until they have flown to their counters
    void Count();                                                      // or now: the box that comes later counts nothing twice
    std::map<GoodType, CommandLibrary::Token> onHold;                  // without a token: it is counted
};

// Shows what the player has just been given: a box drops in, opens by itself, and once its goods are counted a tap
// anywhere closes it.
//
//     GiftEffectData data;
//     data.gift = {.goods = bundle, .giftType = GiftType::IAP};
//     PopupManager::GetInstance().ShowPU<GiftEffect>(OpenFlags::None, data);
class GiftEffect : public PopupBase {
public:
    // For what comes by itself, wherever he is: the box opens once the map is free, at its place in the show if there is more to
    // it. He sees his goods come there; but as soon as he looks at something else, he needs them, and they are counted.
    static void ShowOnMap(const PopupData& gift, CommandLibrary::CommandEnumerator show);
    static void ShowOnMap(const PopupData& gift);

    ErrorType CheckOpenConditions(const PopupData& data) override;
    void ClosePU() override;
    void OnLeaving() override;
    void Hide() override;
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual CommandLibrary::CommandEnumerator Present();   // the box drops in and opens
    void InstantiateGiftBox();
    CommandLibrary::CommandDelegate DropGiftBox();
    void ShowGiftEffect();
    void MakePuClosable();
    CommandLibrary::CommandDelegate WaitUntilClosable();
    void CheckTileSetsProgressPanel();

    std::shared_ptr<GiftEffectData> effectData;
    Engine::Handle<GiftBox> giftBox;

private:
    void OnEffectOver();
    void RemoveGiftBox();
    void SendGoods();

    Engine::Handle<GiftBox> giftBoxTemplate;
    Engine::Handle<Engine::Transform> giftBoxPlace;
    Engine::Handle<Engine::Button> closeButton;
    Engine::Handle<Engine::Text> touchMe, message;
    Engine::Handle<Engine::SceneObject> tileSetsProgressPanel;   // may be missing
};

// The same as a part of another popup, whose owner says when the box opens.
class GiftEffectManual : public GiftEffect {
public:
    void SetupBox(const GiftEffectData& data);
    void TriggerGiftBox();

protected:
    void OnEnable() override {}
};

}  // namespace Corvex::Zuzivaz
