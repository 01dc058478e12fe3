#pragma once

#include <string>

// Saves the correct date that Clock::SetPhoneAhead() has received. At the next start, the game then knows the date even
// without a network, and even if the player has changed the phone's clock. This works until the phone is switched off.
namespace Engine::KnownDate {

bool IsThere();                       // whether the correct date is known
std::string Write();                  // returns an empty text if the correct date isn't known or can't be saved on this system
void Read(const std::string& text);   // ignores the text if the phone was switched off since Write()

}  // namespace Engine::KnownDate
