#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/ui/InputField.h"

// What the forms around clubs have in common: their fields mend what is typed as soon as it changes.
namespace Corvex::Zuzivaz {

void KeepFreeOfEmojis(Engine::InputField& field);
void KeepLevelWithin(Engine::InputField& field, std::function<int()> getHighest);
std::optional<int> ReadLevel(const Engine::InputField& field);   // none while it is blank

std::vector<std::string> GetRegionNames();   // in the order of ClubRegion

}  // namespace Corvex::Zuzivaz
