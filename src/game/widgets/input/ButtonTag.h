#pragma once

namespace Corvex::UI {

// Groups of buttons. Code that blocks all buttons can exclude one group.
enum class ButtonTag { Default, MenuBar, None };

}  // namespace Corvex::UI
