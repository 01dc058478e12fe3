#pragma once

#include <string>

namespace Engine {

// Says something in a small window of its own, until he has read it, for a program that opens no other. The system's message
// box has no letters for Chinese or Japanese.
void ShowNotice(const std::string& title, const std::string& text);

}  // namespace Engine
