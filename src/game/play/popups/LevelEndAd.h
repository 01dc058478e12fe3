#pragma once

#include <functional>
#include <string>

namespace Corvex::Zuzivaz {

// Shows the ad at the end of a level, if there is one, and then calls `andThen`. After an ad, an offer may
// appear on the map.
void ShowLevelEndAd(const std::string& placement, std::function<void()> andThen);

}  // namespace Corvex::Zuzivaz
