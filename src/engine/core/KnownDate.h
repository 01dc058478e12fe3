#pragma once

#include <string>

// What Clock::SetAhead was told, for the next start of the game. It is true until the phone is switched off, whatever that shows
// meanwhile, with and without a network.
namespace Engine::KnownDate {

bool IsThere();                       // somebody has told, in this start or an earlier one
std::string Write();                  // nothing, if nobody has told, or the phone doesn't say when it was switched on
void Read(const std::string& text);   // nothing happens if that was before

}  // namespace Engine::KnownDate
