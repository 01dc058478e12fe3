#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class CityAddressable;

// A city that changes while he plays: newer content of it, or a shorter form that he is given, is loaded once he agrees.
// What he has reached on another phone shows on the world map.
class CityRenewal : public Engine::Component {
public:
    void CheckContentAhead();                            // while the map has something to show
    CommandLibrary::CommandEnumerator TryReloadCity();    // asks, if there is a reason

protected:
    void OnCreate() override;

private:
    void FetchNewer(const CityAddressable& city);
    CommandLibrary::CommandEnumerator ShowHowFarHeIs(int openingsBefore);

    CommandLibrary::Holders checking;   // until he has answered
    bool isCheckedAhead = false;
};

}  // namespace Corvex
