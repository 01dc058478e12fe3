#pragma once

#include <functional>

namespace Corvex::Popup {

// For a tap on what needs the backend. Who has just come back to the game may be quicker than its first answer: then he waits
// for it, with a spinner. Whoever acts looks whether it has come.
void OnceServerAnswers(std::function<void()> act);

}  // namespace Corvex::Popup
