#pragma once

#include <functional>

#include "engine/core/Clock.h"
#include "engine/core/Json.h"

// What happens outside of a player's phone while he plays.
namespace Corvex::Outside {

void Open();                  // once the services are there
void PublishContent();        // a newer catalog, with a change for the city he is in
void PublishConfiguration();  // with other prices, landmarks, clubs and events
void HoldBackLastCity(Engine::UtcTime release);
void Misprint(std::function<void(Engine::Json& game)> change);   // in each configuration, until it is none
void PlayOnAnotherPhone();    // with the same account
void FoundClub();             // his own

// How long services take to answer: 0.3 s, or 3 s and in any order. Nothing else goes wrong with them.
enum class Line { Good, Slow };
void SetLine(Line line);

}  // namespace Corvex::Outside
