#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/popups/rewards/GiftData.h"

namespace Corvex::Zuzivaz {

struct GiftEffectData : PopupDataBase {
    GiftData gift;
    // Called when the player taps to close the popup. The popup closes when this function calls `close`.
    std::function<void(std::function<void()> close)> preCloseAction;
    bool disableShineScale = false;
    std::string message;                                               // shown when all items have landed above the box
};

// Shows a gift that the player has just received. A box drops in and opens by itself. When all items have landed above
// the box, a tap anywhere closes the popup.
//
//     GiftEffectData data;
//     data.gift = {.goods = bundle, .giftType = GiftType::IAP};
//     PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
class GiftEffect : public PopupBase {
public:
    // Shows a gift that the player hasn't requested, as soon as they aren't busy on the map.
    static void ShowOnMap(const PopupData& gift);

    ErrorType CheckOpenConditions(const PopupData& data) override;
    void ClosePopup() override;
    void OnLeaving() override;
    void ReturnToPool() override;
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual CommandLibrary::CommandEnumerator Present();   // drops and opens the box
    void InstantiateGiftBox();
    CommandLibrary::CommandDelegate DropGiftBox();
    void ShowGiftEffect();
    void MakePuClosable();
    CommandLibrary::CommandDelegate WaitUntilClosable();
    void ShowProgressInTileSets();
    // Lets the goods that float above an open box fly to their counters on the screen below.
    static void SendGoods(const GiftBox& box, const Bundle& goods);

    std::shared_ptr<GiftEffectData> effectData;
    Engine::Handle<GiftBox> giftBox;

private:
    void OnEffectOver();
    void RemoveGiftBox();

    Engine::Handle<GiftBox> giftBoxTemplate;
    Engine::Handle<Engine::Transform> giftBoxPlace;
    Engine::Handle<Engine::Button> closeButton;
    Engine::Handle<Engine::Text> touchMe, message;
    Engine::Handle<Engine::SceneObject> tileSetsProgressPanel;   // may be null
};

// A gift box inside another popup. The code of that popup decides when the box opens.
class GiftEffectManual : public GiftEffect {
public:
    void SetupBox(const GiftEffectData& data);
    void TriggerGiftBox();

protected:
    void OnEnable() override {}
};

}  // namespace Corvex::Zuzivaz
