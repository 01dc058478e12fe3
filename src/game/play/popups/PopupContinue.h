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

// Offers a power-up with which a lost level goes on. It takes one that the player has, or sells it for gold; the first shuffle
// is free. The level stands still until it gets its one answer: goes on, or is lost.
class PopupContinue : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.7f; }
    void ClosePU() override { OnDeclined(); }
    void OnLeaving() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnFocus(bool hasFocus) override;
    void UpdatePopup(const PopupData& newData) override;

    virtual void ShowStakes();                      // what he loses if he gives up
    void TriggerPowerUp(bool isBought);
    virtual bool AsksAgain() { return false; }      // before the player gives up
    virtual bool HasToWait() const { return false; }
    virtual void AddUsage(AnalyticsDataDispatching::AnalyticsContinueData& record) const {}   // once it is used
    const ContinuePUData& GetData() const { return *data; }

    Engine::Handle<Engine::Text> descriptionText;
    Engine::Handle<LosingContentArea> losingContentArea;
    Engine::Handle<HardLook> look;   // of the panel

private:
    int GetStock() const;
    Engine::Handle<PowerUpBase> GetPowerUp() const;   // that of the bar; none for time
    std::optional<Bundle> FindBundle() const;
    std::optional<GoldOffer> GetOffer() const;        // none, and the way on is free: the configuration lacks it
    bool HasToBuy() const { return !isFtue && GetStock() < 1; }
    int GetPrice(const Bundle& bundle, const Product& product) const;
    int GetOwnPrice() const;                          // with the boosters that come along; 0: that of the bar
    bool ComesWithBoosters() const;
    void ShowGoals();
    void StartFTUE();
    bool ShowOffer();                                 // whether it has changed
    AnalyticsDataDispatching::AnalyticsContinueData MakeRecord() const;
    void OnPowerUpButtonPressed();
    void Buy();
    void OnDeclined();
    void CloseNoContinue();

    Engine::Handle<Engine::Text> headerText, continueText, timeText;
    Engine::Handle<Engine::Text> tilesLeftText, goldLeftText, teddiesLeftText, trunksLeftText;   // each on its row
    Engine::Handle<Engine::Text> amountText, soldText;   // how many he has, and what he pays for
    Engine::Handle<Engine::Image> offerImage;
    Engine::Handle<Engine::Button> continueButton, declineButton;
    Engine::Handle<Engine::SceneObject> countdownGO;
    Engine::Handle<OOMBoostersLayoutContainer> oomBoosters;

    std::shared_ptr<ContinuePUData> data;
    std::shared_ptr<AnalyticsDataDispatching::AnalyticsContinueData> offerRecord;   // the answer goes with it
    bool closing = false;        // it has its answer, or is just buying
    std::function<void()> answer;
    std::optional<GoldOffer> shown;   // what he would buy now
    bool isFtue = false;         // a tutorial gives the power-up for free
    double remainingTime = 0;    // seconds; 0: it waits for the player
};

// For a shuffle that the player has to buy first. Who leaves learns what else that would cost him, and is asked again. What
// more there is to buy comes with the offers.
class PopupContinueNoShuffle : public PopupContinue {
public:
    void CounsumePowerUp() { TriggerPowerUp(true); }   // an offer has sold him one

    void Describe(Engine::Fields& fields) override;

protected:
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;
    void ShowStakes() override;
    bool AsksAgain() override;
    void AddUsage(AnalyticsDataDispatching::AnalyticsContinueData& record) const override;
    bool HasToWait() const override;   // he pays for the offer

private:
    Engine::Handle<LostHeart> heart;
    Engine::Handle<OfferPages> offers;
    bool isSecondScreen = false;
};

}  // namespace Corvex::Zuzivaz
