#pragma once

#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/play/LevelTest.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

// The menu with its map, played by taps on the screen. Every error that is logged fails the test.
class MapTest : public Zuzivaz::LevelTest {
protected:
    static UserProgress& GetProgress() { return GetPlayer().GetProgress(); }
    static void Reach(WorldLevelIndex level);   // all before it has been won
    static void TakeDailyGift();                // so that it doesn't open
    using Line = Play::Line;

    void OpenMap(Line line = Line::current());                            // until the player may tap
    void WaitForMap(double atMost = 30, Line line = Line::current());

    static void TapOn(const Engine::Component& thing) { Play::Tap(thing.GetTransform()); }
    void TapLevel(int index, Line line = Line::current());                // scrolled into view; and played
    void PlayFromPopup(Line line = Line::current());                      // until its board is there
    void WinLevel(Line line = Line::current());                           // and back on the map; any moves may lose it first
    int GetAvatarPlace() const;                                           // the level of his figure, or -1 - gate
    int GetShownGold() const;                                             // in the bar above the map

    Engine::Handle<LevelMapBehaviour> map;
};

}  // namespace Corvex
