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

// Three gift boxes after a won level. The first one is free, and the others cost gold. The second box that the
// player opens has better content than the first, and the third has the best, no matter in which order they are opened.
//
// The player receives the content and pays for it before the box opens. Both happen in the same frame, so that they are
// saved together.
class WinPUGiftSection : public Engine::Component {
public:
    struct GiftsData {
        int giftCount = 3;
        std::shared_ptr<WinPuData> winPUData;
        AnalyticsDataDispatching::ItemReceivedReason giftReason;
        GiftType giftType;   // look of closed boxes
    };
    void InjectData(GiftsData data, PopupBase& popup, Engine::Handle<Engine::Canvas> particleReferenceCanvas);

    void Begin();   // lets the boxes fall in
    void Clean();   // removes the particles of the boxes
    void RemoveGiftGlows();
    void EndOffers();   // prevents anything new from appearing while the popup closes, or stays open behind an ad

    // --- For VideoGifts, which replaces open boxes with new ones
    int GetOpenedCount() const;
    int GetLevelNumberOnMap() const;   // INT_MAX for levels that aren't on the map
    bool IsBusy() const { return fastForward != nullptr; }   // true while a box opens
    const Engine::Handle<GiftBox>& GetFirstOpened() const { return firstOpened; }
    GiftBox& AddBox(Engine::Vector2 place);   // the new box is still hidden
    GiftData GrantVideoGift(const std::string& bundleId);
    void ShowGifts(GiftBox& box, GiftData gift);   // the player must already have received `gift`
    void SetButtonsInteractable(bool areInteractable);

    // Raised when a box gives the player gold. The level map later lets this gold fly to the currency bar.
    static inline Engine::Event<int> goldWon;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    bool CanBuy() const;
    std::optional<GoldOffer> FindNextOffer() const;
    GiftType GetNextLook() const;

    GiftBox& MakeBox(Engine::Vector2 place);
    void CreateBoxes();
    CommandLibrary::CommandDelegate DropBoxes();
    void UpdateBoxes();
    CommandLibrary::CommandEnumerator ShowPrices(GoldOffer offer);
    void ForbidPurchases();   // until ShowPrices() has run
    void ShowPlayersGold();
    void ShowSouvenirs();
    void ShowTileSet();

    void OnGiftClicked(int index);
    void OnBuyButtonClicked(int index);
    void TriggerGift(int index);
    CommandLibrary::CommandEnumerator OpenBox(Engine::Handle<GiftBox> box, Bundle content);

    void GrantGifts(GiftData& content);

    Engine::Handle<WinPUCollectionContainer> souvenirs;
    Engine::Handle<Engine::SceneObject> tileSetsProgressPanel;   // replaces the souvenirs in levels of the tile set event
    Engine::Handle<Engine::CanvasGroup> collectionCanvasGroup;
    Engine::Handle<GiftBox> giftTemplate;
    Engine::Handle<Engine::Transform> giftsAnchor;
    Engine::Handle<Engine::Text> selectText, buyText;
    Engine::Handle<Engine::Button> contButton;
    Engine::Handle<InterfaceCurrency> currencyBar;
    Engine::Handle<VideoGifts> videoGifts;
    Engine::Handle<PiggyBankGiftFill> piggyBank;

    GiftsData parameters;
    WonGifts wonGifts;   // decides what the boxes contain
    Engine::Handle<PopupBase> basePU;
    Engine::Handle<Engine::Canvas> particleReferenceCanvas;
    std::vector<Engine::Handle<GiftBox>> giftBoxes;
    std::vector<bool> giftIndexOpened;
    std::optional<GoldOffer> nextBoxOffer;   // the same for all closed boxes; empty while they show no price
    Engine::RunningRoutine priceDelay;   // until the boxes show their price
    std::vector<Engine::Handle<GiftBox>> videoBoxes;
    Engine::Handle<GiftBox> firstOpened;
    CommandLibrary::Token fastForward;   // held while a box opens
    Engine::RunningRoutine currencyBarDelay;
    Engine::RunningRoutine invitation;   // fades in the text that asks the player to choose a box
};

}  // namespace Corvex::Zuzivaz
