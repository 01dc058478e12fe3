#pragma once

#include <string>
#include <vector>

#include "game/popups/framework/PopupData.h"

// Returns sample data for a popup, so that the popup can be drawn. To add a sample, add a line to the list in Samples.cpp.
Corvex::Zuzivaz::PopupData GetSample(const std::string& popup);
// Returns the names of all popups and of all samples. For example, "PopupFail.tileSet" shows the popup PopupFail in a certain
// situation.
std::vector<std::string> GetPopupNames();

void BeginStorm();   // starts the storm event

// Returns a function that opens a screen which isn't part of the game itself, such as an ad or a web page. Returns null if there is
// no such screen with this name.
void (*GetPartnerScreen(const std::string& name))();
