#pragma once

namespace Corvex::Popup {

// Reasons why the player can't drag the menu's pages.
enum class UiBlocker {
    Main,
    Popup,
    Spinner,
    LevelMapBlockingQueue,
    Screen,
    Ftue,
    GameNotEntered,
    PartnerScreen,   // another app, or an ad
};

}  // namespace Corvex::Popup
