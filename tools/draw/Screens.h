#pragma once

#include <filesystem>
#include <string>

#include "game/state/storage/UserDataBehaviour.h"

// These functions bring the game to any of its screens, without playing until it gets there.

// A new player with a temporary folder. So nothing here uses or changes the saved game on this computer.
class TemporaryPlayer {
public:
    TemporaryPlayer();
    ~TemporaryPlayer();

private:
    const std::filesystem::path folder;
};

Corvex::UserDataBehaviour& LoadPlayer();   // waits until the player's data can be changed

// Accepts the terms. Otherwise, the title screen would ask the player to do so.
void AcceptTerms();

// Makes the player reach a level: all levels before it are won, and tutorials that they have seen by then don't start again. If a
// gate comes directly after the level, it is still closed.
void Reach(int levelNumber);

// Shows a scene, a level, a popup, a screen of a partner, or another template. In a level, the player has `stock` of each power-up.
// MenuScene is the map after all popups were closed. Returns false if the game doesn't get there.
bool Show(const std::string& name, int stock = 3);
