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
    // Called when the player taps to close the popup. The popup closes when this function calls `close`.
    std::function<void(std::function<void()> close)> preCloseAction;
    bool disableShineScale = false;
    std::string message;                                               // shown when all items have landed above the box

    // The player already owns the goods. These functions only change what the counters on the screen show.
    void HideFromCounters();   // until the goods fly out of the box and arrive
    void ShowInCounters();    // at once; a later HideFromCounters() has no effect
    std::map<GoodType, CommandLibrary::Token> hiddenGoods;   // a null token means that the counter already includes the good
};

// Shows a gift that the player has just received. A box drops in and opens by itself. When all items have landed above
// the box, a tap anywhere closes the popup.
//
//     GiftEffectData data;
//     data.gift = {.goods = bundle, .giftType = GiftType::IAP};
//     PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
class GiftEffect : public PopupBase {
public:
    // Shows a gift that the player hasn't requested, as soon as they aren't busy on the map. Until then, the counters on the
    // map leave out the goods, so that the player sees them arrive. If the player opens another screen first, the counters
    // include the goods immediately.
    //
    // Pass `show` if the box is only one part of a longer sequence. `show` must open the GiftEffect popup with the data in `gift`.
    static void ShowOnMap(const PopupData& gift, CommandLibrary::CommandEnumerator show);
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
