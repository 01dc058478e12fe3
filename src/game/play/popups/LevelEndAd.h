#pragma once

#include <functional>
#include <string>

namespace Corvex::Zuzivaz {

// The ad with which a level ends, if there is one. Who has seen it may find an offer on the map.
void ShowLevelEndAd(const std::string& placement, std::function<void()> andThen);

}  // namespace Corvex::Zuzivaz
