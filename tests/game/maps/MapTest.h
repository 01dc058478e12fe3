#pragma once

#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/play/LevelTest.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

// Opens the menu with its map, and plays by taps on the screen. Every logged error fails the test.
class MapTest : public Zuzivaz::LevelTest {
protected:
    static UserProgress& GetProgress() { return GetPlayer().GetProgress(); }
    // Sets the progress as if all levels before `level` were won. The endless levels (endOfContentWorld) come after the last city.
    static void Reach(WorldLevelIndex level);
    static void LoseSouvenir(int index);        // the player needs this souvenir of the first city again
    static void TakeDailyGift();                // takes today's gift, so that its popup doesn't open
    using Line = Play::Line;

    void OpenMap(Line line = Line::current());                            // opens the map, and waits until the player can tap
    void WaitForMap(double atMost = 30, Line line = Line::current());

    static void TapOn(const Engine::Component& thing) { Play::Tap(thing.GetTransform()); }
    void TapLevel(int index, Line line = Line::current());                // scrolls to the level and starts it
    void PlayFromPopup(Line line = Line::current());                      // starts the open popup's level, and waits for the board
    void WinLevel(Line line = Line::current());                           // retries until the level is won, and returns to the map
    int GetAvatarPlace() const;                                           // a level's index, or -1 minus a gate's index
    int GetShownGold() const;                                             // the amount in the bar above the map

    Engine::Handle<LevelMapBehaviour> map;
};

}  // namespace Corvex
