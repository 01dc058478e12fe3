#pragma once

#include <functional>

namespace Corvex::Popup {

// Shows a spinner until the server has responded for the first time since the player came back to the game. Then calls
// `act`. If there is no response within 600 frames, or if the server can't be reached, calls `act` anyway. So `act` must
// check the data.
void RunWhenServerAnswers(std::function<void()> act);

}  // namespace Corvex::Popup
