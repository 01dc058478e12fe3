#pragma once

namespace Corvex {

// The types of listeners for the device's back button. There can be one listener of each type.
enum class BackButtonListener {
    AdmobInterstitial, AdmobRewarded, Popupmanager, GameController, MapHighlights, LevelMap, WorldMap, TitleScreen
};

class IBackButtonListener {
public:
    virtual ~IBackButtonListener() = default;
    // Returns false if the listener has handled the press. Returns true to pass the press on to the next listener.
    virtual bool OnGoogleBackButtonPressed() = 0;
};

}  // namespace Corvex
