#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// Watches the screen and the player's touches in each frame. It doesn't ask the game why something opens. Reports two problems:
//
// 1. Something opens without a tap, over a board, over another popup, or over any page except the map. Each tap on a control may
//    open one thing, within some seconds or when a spinner ends. After a transition or on another page, the tap no longer counts.
//    Onlooker.cpp lists the popups that may open by themselves.
//
// 2. The map ignores taps for two seconds: neither "Play", nor a level, nor the button that ends the highlighting of levels can be
//    tapped. This doesn't count while the player can see that they must wait, for example for a popup, a tutorial, a flying gift, a
//    spinner, a download, an ad or a transition. If an animation can be skipped, or "Play" is hidden, the two seconds only begin
//    with the player's next tap.
class Onlooker {
public:
    std::function<void(const std::string& what)> complain;   // called once for each problem
    std::function<void(const std::string& what)> tell;       // called for everything that opens

    void Look(double passed);   // call after each frame
    void Forget();              // call when the game restarts

    const std::string& GetLastTap() const { return tapped; }   // for example "PopupPlay/Panel/Play"
    static bool IsAskedWhetherToQuit();                        // true if the popup on top asks whether to quit the game
    static bool IsAdSeen();                                    // true if an ad covers the game

private:
    void FollowTouches();
    void Follow(std::string tap, bool isOnControl);
    void FollowScreen();
    void FollowPopups();
    void OnOpened(const std::string& popup, const std::string& below);
    void FollowMap(double passed, bool isAd);
    std::string DescribeTap() const;
    void Complain(const std::string& what, const std::string& details);

    double now = 0;
    std::string tapped = "nothing";
    double tappedAt = 0, loggedInAt = -1e9;
    std::vector<double> pendingTaps;   // times of taps on controls that haven't opened anything yet
    std::string scene;                 // the page or board below all popups; empty for the map
    bool isBackFromLevel = false;      // true on the first page after a level, where popups may open by themselves
    bool wasCovered = false;           // a transition covered the screen in the last frame
    bool isLevelStarting = false;      // the last tap was on "Play" in the popup of a level
    std::vector<const void*> popups;   // from bottom to top
    const void* onTop = nullptr;
    std::string inView;                // the last visible popup
    double inViewAt = -1e9, inViewTime = -1e9;   // when `inView` was last visible, by the test's clock and by the game's clock
    double nextLook = 0, unresponsive = 0, withoutPlayButton = 0;
    static constexpr double never = 1e9;
    double unresponsiveSince = never, touchedAt = 0;
    std::set<std::string> reported;    // each problem is only reported once
};

}  // namespace Corvex
