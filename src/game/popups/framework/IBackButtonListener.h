#pragma once

namespace Corvex {

// Who may be asked what the phone's back button does.
enum class BackButtonListener {
    AdmobInterstitial, AdmobRewarded, Popupmanager, GameController, MapHighlights, LevelMap, WorldMap, TitleScreen
};

class IBackButtonListener {
public:
    virtual ~IBackButtonListener() = default;
    virtual bool OnGoogleBackButtonPressed() = 0;   // false: the press is used up; true: somebody else may have it
};

}  // namespace Corvex
