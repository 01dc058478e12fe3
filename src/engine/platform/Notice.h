#pragma once

#include <string>

namespace Engine {

// Shows a message in a small window, and waits until the player closes it. Only call this if the program has no other
// window. The system's message box isn't used, because it can't show Chinese and Japanese.
void ShowNotice(const std::string& title, const std::string& text);

}  // namespace Engine
