#pragma once

namespace Corvex::Popup {

// Who has the screen, so that the menu's pages can't be dragged.
enum class UiBlocker {
    Main,
    Popup,
    Spinner,
    LevelMapBlockingQueue,
    Screen,
    Ftue,
    GameNotEntered,
    PartnerScreen,   // another program, or an ad
};

}  // namespace Corvex::Popup
