#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/records/Product.h"
#include "game/play/popups/LosingContent.h"
#include "game/popups/framework/PopupBase.h"
#include "game/store/purchases/GoldOffer.h"
#include "game/words/TileTypes.h"
#include "sdk/analytics/EventTypes.h"

namespace Corvex::Offers {
class BaseOfferGroup;
}

namespace Corvex::AnalyticsDataDispatching {
struct AnalyticsContinueData;
}

namespace Corvex::Zuzivaz {

class GameController;
class HardLook;
class LosingContentArea;
class LostHeart;
class OfferPages;
class OOMBoostersLayoutContainer;
class PowerUpBase;
class PowerUpManager;

struct ContinuePUData : PopupDataBase, LosingContent {
    Engine::Handle<GameController> gameController;
    Engine::Handle<PowerUpManager> powerUpManager;
    SpecialType specialType = SpecialType::None;
    int continueUsedCount = 0, continueShownCount = 0;
    int tilesLeft = 0, watermarksInLevel = 0;
    vn::analytics::event::UUID roundId;

    std::vector<Engine::Handle<Offers::BaseOfferGroup>> immediateOfferGroups;

    int matchGoalTilesLeft = 0, teddyGoalTilesLeft = 0, goldGoalTilesLeft = 0, trunksLeft = 0, matchesDone = 0;
};

// Offers a power-up to continue a lost level. Players can use one that they have, or buy one for gold. The first shuffle is
// free. The level waits for the player's decision, which this popup reports exactly once.
class PopupContinue : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.7f; }
    void ClosePopup() override { OnDeclined(); }
    void OnLeaving() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

    void TriggerPowerUp(bool isBought);
    virtual bool ShowFinalWarning() { return false; }   // returns true if the player is asked once more before giving up
    virtual bool IsBusy() const { return false; }   // while this returns true, the player can't decide, and the countdown stops
    // Some popups have two screens. They report on which of them the player has decided to continue.
    virtual void ReportScreen(AnalyticsDataDispatching::AnalyticsContinueData& record) const {}
    const ContinuePUData& GetData() const { return *data; }

    Engine::Handle<Engine::Text> descriptionText;
    Engine::Handle<LosingContentArea> losingContentArea;
    Engine::Handle<HardLook> look;   // changes the popup's pictures in hard levels
    Engine::Handle<OOMBoostersLayoutContainer> oomBoosters;   // boosters that the player gets if they buy a shuffle

private:
    int GetStock() const;
    Engine::Handle<PowerUpBase> GetPowerUp() const;   // the button in the bar of power-ups; null for extra time
    std::optional<Bundle> FindBundle() const;
    std::optional<Bundle> FindTimeBundle() const;
    std::optional<GoldOffer> GetOffer() const;   // empty if the configuration has no offer; continuing is then free
    bool HasToBuy() const { return !isFreeInTutorial && GetStock() < 1; }
    int GetPrice(const Bundle& bundle, const Product& product) const;
    int GetPriceWithExtraBoosters() const;   // 0 if there are none, or if the usual price applies
    bool ComesWithBoosters() const;
    void ShowPowerUp();
    void ShowGoals();
    bool StartFTUE();
    bool ShowOffer();   // returns true if the offer has changed
    AnalyticsDataDispatching::AnalyticsContinueData MakeRecord() const;
    void OnPowerUpButtonPressed();
    void TakeFromStock(bool isBought);
    int CountUse();
    void Buy();
    void OnDeclined();
    void GiveUp();

    Engine::Handle<Engine::Text> headerText, continueText, timeText;
    Engine::Handle<Engine::Text> tilesLeftText, goldLeftText, teddiesLeftText, trunksLeftText;   // each is in the row of its goal
    Engine::Handle<Engine::Text> amountText, soldText;   // how many the player has, and how many they would buy
    Engine::Handle<Engine::Image> offerImage;
    Engine::Handle<Engine::Button> continueButton, declineButton;
    Engine::Handle<Engine::SceneObject> countdownGO;

    std::shared_ptr<ContinuePUData> data;
    // The report about the displayed offer. It is sent when the popup opens, and again with the player's decision.
    std::shared_ptr<AnalyticsDataDispatching::AnalyticsContinueData> offerRecord;
    bool closing = false;   // set during a purchase, and after the player's decision
    std::function<void()> onLeaving;   // called when the popup starts to close; tells the level what the player has decided
    std::optional<GoldOffer> shownOffer;   // empty if the player doesn't have to buy anything
    bool isFreeInTutorial = false;   // true while a tutorial gives the player the power-up
    double remainingTime = 0;        // seconds until the popup closes by itself; 0 if it doesn't
};

// For players who have no shuffle and need to buy one. Below the usual offer, the popup shows other offers that include a shuffle.
// If the player declines, the popup shows what else they would lose, and asks again.
class PopupContinueNoShuffle : public PopupContinue {
public:
    void CounsumePowerUp() { TriggerPowerUp(true); }   // called after the player has bought a shuffle with one of the offers

    void Describe(Engine::Fields& fields) override;

protected:
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;
    bool ShowFinalWarning() override;
    void ReportScreen(AnalyticsDataDispatching::AnalyticsContinueData& record) const override;
    bool IsBusy() const override;

private:
    CommandLibrary::CommandEnumerator ReplaceOffersWithStakes();

    Engine::Handle<LostHeart> heart;
    Engine::Handle<OfferPages> offers;
    bool isSecondScreen = false;      // the player has tried to give up, and sees what they would lose
    Engine::RunningRoutine warning;   // changes to the second screen
};

}  // namespace Corvex::Zuzivaz
