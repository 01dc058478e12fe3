#pragma once

namespace Corvex::Popup {

// Why the menu's pages can't be dragged.
enum class UiBlocker {
    Main,
    Popup,
    Spinner,
    LevelMapBlockingQueue,
    Screen,
    Ftue,
    GameNotEntered,
    Ad,
    PartnerScreen,
};

}  // namespace Corvex::Popup
