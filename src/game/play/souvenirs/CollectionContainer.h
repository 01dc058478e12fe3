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

// Shows how near the player is to the next ticket.
class ITicketUi {
public:
    virtual ~ITicketUi() = default;
    virtual void OnProgessChanged() = 0;
};

// The souvenirs that the next gate of the selected city asks for. What is missing can be bought.
class CollectionContainer : public Engine::Component {
public:
    int GetMissingSouvenirsCount() const;
    int GetPriceForMissingSouvenirs() const;   // gold

    Engine::Event<> bought;   // all that was missing: the collection can close

    void Describe(Engine::Fields& fields) override;

protected:
    using City = ContentContainer::City;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual void UpdateSlots();
    virtual void UpdateSlot(SouvenirSlot& slot, int collectableIndex);
    void RefreshTicket();

    static const City* GetCurrentCity();       // that is selected; none behind the last one
    static CollectionSetting& GetCollection();

    std::vector<int> collectables;             // that are shown
    std::vector<Engine::Handle<SouvenirSlot>> souvenirSlots;

private:
    static int GetRequired(int collectableIndex);   // 0: its city was postponed while it is shown
    int GetMissing(int collectableIndex) const;
    GoldOffer MakeOffer() const;
    bool ShowOffer();                               // whether it has changed
    void OnBuyButtonPressed();
    Engine::Routine PlayCurrencyBarIntroAnimation();

    std::vector<Engine::Handle<Engine::SceneObject>> slotsAnchors;   // one for each three slots
    GoldOffer offer;

    // Not everywhere
    Engine::Handle<ITicketUi> ticketUI;
    Engine::Handle<Engine::Text> priceText;
    Engine::Handle<Engine::SceneObject> buySection;
    Engine::Handle<Engine::Button> buyButton;
    Engine::Handle<InterfaceCurrency> currencyBar;
};

}  // namespace Corvex
