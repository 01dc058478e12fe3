#pragma once

#include <string>
#include <vector>

#include "game/popups/framework/PopupData.h"

// What a popup is opened with for its picture, where it needs more than nothing. A new one is a line in the source.
Corvex::Zuzivaz::PopupData GetSample(const std::string& popup);
std::vector<std::string> GetSampleNames();   // "PopupFail.tileSet": the popup, and its situation

void BeginStorm();   // as an event does

// What shows a screen of an ad, the desk or another program; none if the name is none of theirs.
void (*GetPartnerScreen(const std::string& name))();
