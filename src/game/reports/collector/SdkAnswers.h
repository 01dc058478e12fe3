#pragma once

#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/analytics/events/PlayerState.h"

namespace Corvex::AnalyticsDataDispatching {

// What the maker's SDK asks the game while it makes an event.
Vantor::AnalyticsSdk::AnalyticsCallbacks GetSdkAnswers();

vn::analytics::event::PlayerState GetPlayerState();   // where he is, and how far he has come
std::string GetLinkedId();                            // joins his logins; empty until the backend has told it

}  // namespace Corvex::AnalyticsDataDispatching
