#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// Sits beside the player and sees what he sees, frame by frame. It knows nothing of who opens what, or why: it goes by the screen
// and by his touches. Two things no player should meet:
//
// Something opens that no tap has asked for, over a board, over another popup or over another page than the map. A tap on a control
// asks for one thing, which comes within some seconds, or when a spinner ends. It asks for nothing more once the curtain has closed
// or another page has come. What belongs there without a tap is in a list.
//
// The map is deaf for two seconds. It is, when he sees nothing else, and neither "Play", nor a level, nor the way out of marked
// levels would take his tap. A popup, a lesson, a gift in flight, a spinner, a download, an ad or the curtain tell him to wait. So
// does the map as long as a tap hurries what it shows, or "Play" is away: then only the time after a tap counts.
class Onlooker {
public:
    std::function<void(const std::string& what)> complain;   // once for each thing
    std::function<void(const std::string& what)> tell;       // of all that opens

    void Look(double passed);   // after each frame
    void Forget();              // the game starts anew

    const std::string& GetLastTap() const { return tapped; }   // "PopupPlay/Panel/Play"
    static bool IsAskedWhetherToQuit();                        // by the popup on top, after the back button
    static bool IsAdSeen();                                    // and nothing of the game

private:
    void FollowTouches();
    void Follow(std::string tap, bool isWish);
    void FollowScreen();
    void FollowPopups();
    void OnOpened(const std::string& popup, const std::string& below);
    void FollowMap(double passed, bool isAd);
    std::string DescribeTap() const;
    void Complain(const std::string& what, const std::string& details);

    double now = 0;
    std::string tapped = "nothing";
    double tappedAt = 0, loggedInAt = -1e9;
    std::vector<double> wishes;        // when he has tapped on controls from which nothing has come yet
    std::string scene;                 // what lies under all popups, unless it is the map
    bool isHome = false, wasCovered = false;
    bool isSettingOff = false;         // he has tapped on "Play" before a level
    std::vector<const void*> popups;   // from the lowest
    const void* onTop = nullptr;
    std::string inView;                // the latest of them, and until when
    double inViewAt = -1e9, inViewTime = -1e9;   // by the game's own clock
    double nextLook = 0, deaf = 0, withoutPlayButton = 0;
    static constexpr double never = 1e9;
    double deafSince = never, touchedAt = 0;
    std::set<std::string> told;
};

}  // namespace Corvex
