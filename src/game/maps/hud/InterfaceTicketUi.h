#pragma once

#include "engine/core/Event.h"
#include "game/maps/hud/MapWidget.h"
#include "game/play/souvenirs/CollectionContainer.h"

namespace Corvex {

// The ticket for the city's next gate, which counts the player's souvenirs. If it is complete, and the player has reached the
// gate, a tap opens the gate. Before that, a tap shows where to find the missing souvenirs.
class InterfaceTicketUi : public MapWidget, public ITicketUi {
public:
    static const Engine::Handle<InterfaceTicketUi>& GetInstance() { return instance; }   // null before the map is created

    int GetCurrentTicketIndex() const { return currentTicketIndex; }   // index of the next closed gate, or -1
    bool IsTicketOpenable() const { return isTicketOpenable; }
    bool MustWinMoreLevels() const;                 // before the player can complete or use the ticket

    void Refresh() override;
    void OnProgessChanged() override { Refresh(); }
    void AddSouvenir(CommandLibrary::Token tokenOfSouvenir);
    void LandTicket();                              // ends the animation in which the ticket flies to its gate

    const Engine::Handle<Engine::Image>& GetTicket() const { return ticket; }
    void OnButtonPressed() override;
    static inline Engine::Event<> souvenirsWanted;  // the player wants to see levels with missing souvenirs

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnArrival() override { souvenirsToAdd.clear(); }   // counts all new souvenirs at once

private:
    static inline Engine::Handle<InterfaceTicketUi> instance;

    void FindNextGate();
    void ShowTicket();
    void ShowSouvenirCountWithout(int souvenirsOnTheWay);
    void UpdateValues();
    void ShowOpenable(bool isOpenable);
    bool Claim();

    Engine::Handle<Engine::Image> ticket;
    std::vector<Engine::SpriteRef> ticketSprites;       // indexed by gate
    Engine::Handle<Engine::Text> footer;
    Engine::Handle<Engine::SceneObject> openButton, checkmark;

    int currentTicketIndex = -1;
    int amount = 0, goal = 0;
    std::vector<CommandLibrary::Token> souvenirsToAdd;   // while these tokens exist, the ticket doesn't count the new souvenirs
    bool ticketComplete = false, isTicketOpenable = false;
    bool ticketAnimationInProgress = false;             // the ticket is flying to its gate
    Engine::Vector3 usualPlace = {0, 0, 0};             // the ticket's usual place, to which it returns from the gate
};

}  // namespace Corvex
