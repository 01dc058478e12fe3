#pragma once

namespace Corvex::UI {

// Buttons of one kind, which can go on working while all others are blocked.
enum class ButtonTag { Default, MenuBar, None };

}  // namespace Corvex::UI
