#pragma once

#include "engine/core/Event.h"
#include "game/maps/hud/MapWidget.h"
#include "game/play/souvenirs/CollectionContainer.h"

namespace Corvex {

// The ticket for the city's next gate, which fills up with souvenirs. A complete one is used by a tap; before that a tap
// shows what is missing.
class InterfaceTicketUi : public MapWidget, public ITicketUi {
public:
    static const Engine::Handle<InterfaceTicketUi>& GetInstance() { return instance; }   // none without a map

    int GetCurrentTicketIndex() const { return currentTicketIndex; }   // the gate; -1 when all are open
    bool IsTicketOpenable() const { return isTicketOpenable; }
    bool TicketNeedsLevels() const;                 // there is nothing to do for it but to go on

    void Refresh() override;
    void OnProgessChanged() override { Refresh(); }
    void AddSouvenire(CommandLibrary::Token onHold);
    void LandTicket();                              // at its gate, also if nobody saw it fly

    const Engine::Handle<Engine::Image>& GetTicket() const { return ticket; }
    void OnButtonPressed() override;
    static inline Engine::Event<> souvenirsWanted;  // to be shown levels that have them

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnArrival() override { souvenirsToAdd.clear(); }   // a jump for each of them would hide how many there were

private:
    static inline Engine::Handle<InterfaceTicketUi> instance;

    void SetReducedSouvenireAmount(int countToReduce);
    void UpdateValues();
    void ShowOpenable(bool isOpenable);
    bool Claim();

    Engine::Handle<Engine::Image> ticket;
    std::vector<Engine::SpriteRef> ticketSprites;       // by gate
    Engine::Handle<Engine::Text> footer;
    Engine::Handle<Engine::SceneObject> openButton, checkmark;

    int currentTicketIndex = -1;
    int amount = 0, goal = 0;
    std::vector<CommandLibrary::Token> souvenirsToAdd;   // on hold until they are seen to arrive
    bool ticketComplete = false, isTicketOpenable = false;
    bool ticketAnimationInProgress = false;             // it isn't where it belongs:
    Engine::Vector3 ticketPlace = {0, 0, 0};
};

}  // namespace Corvex
