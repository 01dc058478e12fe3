#pragma once

#include <functional>

#include "engine/core/Clock.h"
#include "engine/core/Json.h"

// Simulates what happens outside of the player's device, in the built-in services.
namespace Corvex::Outside {

void Install();               // call after Services::Install(), at each start of the game
void PublishContent();        // a newer catalog with a change in the current city
void PublishConfiguration();  // the backend changes prices, landmarks, clubs and events
void HoldBackLastCity(Engine::UtcTime release);

// Changes each configuration that the backend sends from now on. A null function ends that.
void ChangeConfiguration(std::function<void(Engine::Json& game)> change);

void PlayOnAnotherPhone();    // as if the same account was used on another device
void FoundClub();             // the player founds a club

// Good: the backend and logins answer after 0.3 seconds, and the store after a second. Slow: they all answer after 3 seconds, and
// some answers of the backend arrive at once. SetConnection() also ends all other simulated problems of these services.
enum class Connection { Good, Slow };
void SetConnection(Connection connection);

}  // namespace Corvex::Outside
