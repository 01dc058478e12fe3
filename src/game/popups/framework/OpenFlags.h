#pragma once

namespace Corvex::Popup {

enum class OpenFlags {
    None = 0,
    ClearStack = 2,      // closes all other popups first
    IsAutoPu = 8,        // opened automatically, not by the player
    IsUnclearable = 16,  // blocks the game: no other popup can open as long as this one is open
    ShowBGRays = 32,
};

constexpr OpenFlags operator|(OpenFlags a, OpenFlags b) {
    return static_cast<OpenFlags>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Has(OpenFlags flags, OpenFlags flag) { return static_cast<int>(flags) & static_cast<int>(flag); }

}  // namespace Corvex::Popup
