#pragma once

#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/analytics/events/PlayerState.h"

namespace Corvex::AnalyticsDataDispatching {

// Returns the functions with which the analytics SDK asks the game for data.
Vantor::AnalyticsSdk::AnalyticsCallbacks GetSdkCallbacks();

vn::analytics::event::PlayerState GetPlayerState();   // the player's level and progress
std::string GetLinkedId();                            // the backend's ID for the player, the same for all logins; empty until known

}  // namespace Corvex::AnalyticsDataDispatching
