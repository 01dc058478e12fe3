#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/ui/InputField.h"

// Helpers for the forms about clubs. The Keep… functions correct the text of an input field while the player is typing, and
// deselect the field when they press Enter.
namespace Corvex::Zuzivaz {

void KeepFreeOfEmojis(Engine::InputField& field);
void SetUpLevelField(Engine::InputField& field, std::function<int()> getHighest);
std::optional<int> ReadLevel(const Engine::InputField& field);   // empty if the field contains no number

std::vector<std::string> GetRegionNames();   // in the order of ClubRegion

}  // namespace Corvex::Zuzivaz
