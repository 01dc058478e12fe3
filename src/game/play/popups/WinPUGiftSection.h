#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Canvas.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/play/popups/WinPUCollectionContainer.h"
#include "game/play/popups/WonGifts.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex {
class PiggyBankGiftFill;
}

namespace Corvex::Zuzivaz {

class VideoGifts;
struct WinPuData;

// Three gift boxes after a won level: one is free, the others cost gold. Better goods come with each, whichever box it is.
//
// The player has what is inside, and has paid for it, before the box moves: all in one frame, so that it is saved together.
class WinPUGiftSection : public Engine::Component {
public:
    struct GiftsData {
        int giftCount = 3;
        std::shared_ptr<WinPuData> winPUData;
        AnalyticsDataDispatching::ItemReceivedReason giftReason;
        GiftType giftType;   // of closed boxes
    };
    void InjectData(GiftsData data, PopupBase& popup, Engine::Handle<Engine::Canvas> particleReferenceCanvas);

    void Begin();             // the boxes fall in
    void Clean();             // their particles go
    void RemoveGiftGlows();

    // For boxes that open for a video: they take the place of those that are open.
    int GetOpenedCount() const;
    int GetLevelNumberOnMap() const;                  // endlessly far beyond the map
    bool IsBusy() const { return isOpening; }
    const Engine::Handle<GiftBox>& GetFirstOpened() const { return firstOpened; }
    GiftBox& AddBox(Engine::Vector2 place);           // hidden
    GiftData GrantVideoGift(const std::string& bundleId);
    void ShowGifts(GiftBox& box, GiftData gift);      // that the player has
    void SetButtonsInteractable(bool areInteractable);

    static inline Engine::Event<int> goldWon;   // he is just given it, by a box; the level map lets it fly to its currency bar

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    bool CanBuy() const;
    GiftType GetNextLook() const;

    GiftBox& MakeBox(Engine::Vector2 place);
    CommandLibrary::CommandDelegate CreateGifts();
    void UpdateContent();
    void ShowCurrencyBar();

    void OnGiftClicked(int index);
    void OnBuyButtonClicked(int index);
    void TriggerGift(int index);
    void OpenBox(GiftBox& box, GiftData gift);
    void OnGiftOpened();

    void GrantGifts(GiftData& gift);
    void CountMissingSouvenirs(int ProgressStruct::*count);

    Engine::Handle<WinPUCollectionContainer> souvenirs;
    Engine::Handle<Engine::SceneObject> tileSetsProgressPanel;   // in their place, for a level of that event
    Engine::Handle<Engine::CanvasGroup> collectionCanvasGroup;
    Engine::Handle<GiftBox> giftTemplate;
    Engine::Handle<Engine::Transform> giftsAnchor;
    Engine::Handle<Engine::Text> selectText, buyText;
    Engine::Handle<Engine::Button> contButton;
    Engine::Handle<InterfaceCurrency> currencyBar;
    Engine::Handle<VideoGifts> videoGifts;
    Engine::Handle<PiggyBankGiftFill> piggyBank;

    GiftsData giftData;
    WonGifts gifts;
    Engine::Handle<PopupBase> basePU;
    Engine::Handle<Engine::Canvas> particleReferenceCanvas;
    std::vector<Engine::Handle<GiftBox>> giftBoxes;
    std::vector<bool> giftIndexOpened;
    std::optional<GoldOffer> nextBox;   // whichever he chooses
    std::vector<Engine::Handle<GiftBox>> videoBoxes;
    Engine::Handle<GiftBox> firstOpened;
    bool isOpening = false;
    Engine::RunningRoutine invitation;   // to choose one, while it comes in
};

}  // namespace Corvex::Zuzivaz
