#pragma once

// What happens outside of a player's phone while he plays.
namespace Corvex::Outside {

void Open();                  // once the services are there
void PublishContent();        // a newer catalog, with a change for the city he is in
void PlayOnAnotherPhone();    // with the same account
void FoundClub();             // his own

}  // namespace Corvex::Outside
