#pragma once

namespace Corvex::Popup {

// Why the menu's pages can't be dragged.
enum class UiBlocker {
    Main,
    Popup,
    Spinner,
    LevelMapBlockingQueue,
    TilesetPageBlockingQueue,
    Screen,
    UiBlockingCommands,
    Ftue,
    MapHighlightLayer,
    WorldMap,
    GameNotEntered,
    WatermarkReward,
    PartnerScreen,
};

}  // namespace Corvex::Popup
