#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/records/ContentContainer.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/play/souvenirs/SouvenirSlot.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex {

class CollectionSetting;

// Shows the player's progress towards the next ticket.
class ITicketUi {
public:
    virtual ~ITicketUi() = default;
    virtual void OnProgessChanged() = 0;
};

// The souvenirs that are needed for the next gate of the selected city. Players can buy those that are missing.
class CollectionContainer : public Engine::Component {
public:
    int GetMissingSouvenirsCount() const;
    int GetPriceForMissingSouvenirs() const;   // in gold

    Engine::Event<> bought;   // raised after the player has bought all missing souvenirs

    void HideCurrencyBar();   // slides the gold counter away; call this when the panel starts to disappear

    void Describe(Engine::Fields& fields) override;

protected:
    using City = ContentContainer::City;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual void UpdateSlots();
    virtual void UpdateSlot(SouvenirSlot& slot, int collectableIndex);
    void RefreshTicket();

    static const City* GetCurrentCity();   // the selected city; null after the last city
    static CollectionSetting& GetCollection();

    std::vector<int> collectables;   // indices of the displayed souvenirs
    std::vector<Engine::Handle<SouvenirSlot>> souvenirSlots;

private:
    static int GetRequired(int collectableIndex);   // 0 if GetCurrentCity() is null
    int GetMissing(int collectableIndex) const;
    GoldOffer MakeOffer() const;
    bool ShowOffer();   // returns true if the offer has changed
    void OnBuyButtonPressed();
    CommandLibrary::CommandEnumerator ShowBought();
    CommandLibrary::CommandEnumerator OpenShop();
    Engine::Routine PlayCurrencyBarIntroAnimation();

    std::vector<Engine::Handle<Engine::SceneObject>> slotsAnchors;   // one for every three slots
    GoldOffer offer;

    // --- Optional parts, which may be null
    Engine::Handle<ITicketUi> ticketUI;
    Engine::Handle<Engine::Text> priceText;
    Engine::Handle<Engine::SceneObject> buySection;
    Engine::Handle<Engine::Button> buyButton;
    Engine::Handle<InterfaceCurrency> currencyBar;
};

}  // namespace Corvex
