#pragma once

#include "game/ads/consent/ITrackingPrompt.h"
#include "game/analytics/records/AppRecords.h"

namespace Corvex {

// Some systems ask by themselves whether an app may track the player. Where they do, the game prepares him for the question;
// who has allowed it is thanked, on any of his devices, once.
class ATTHelper {
public:
    using IdfaData = AnalyticsDataDispatching::AnalyticsIdfaData;

    static bool SupportsATT() { return ITrackingPrompt::instance != nullptr; }
    static void RequestIDFA();
    static void FireIdfaAction(IdfaData::Popups popup, IdfaData::Actions action);
    static void FireIdfaChanged();   // if he has changed it in his phone's settings
    static void CheckRewardCollection();
};

}  // namespace Corvex
