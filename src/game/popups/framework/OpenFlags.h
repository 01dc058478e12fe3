#pragma once

namespace Corvex::Popup {

enum class OpenFlags {
    None = 0,
    ClearStack = 2,      // closes all others first
    IsAutoPu = 8,        // the game opened it by itself
    IsUnclearable = 16,  // the game can't go on: no other popup opens after it
    ShowBGRays = 32,
};

constexpr OpenFlags operator|(OpenFlags a, OpenFlags b) {
    return static_cast<OpenFlags>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Has(OpenFlags flags, OpenFlags flag) { return static_cast<int>(flags) & static_cast<int>(flag); }

}  // namespace Corvex::Popup
