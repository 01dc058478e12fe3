#pragma once

#include "game/ads/consent/ITrackingPrompt.h"
#include "game/analytics/records/AppRecords.h"

namespace Corvex {

// Some systems ask the player whether an app may track them, which is called ATT there. If they agree, the app gets an ID of the
// device for ads, the IDFA. This class shows the system's question, and reports the answer. Players who allow tracking get a gift,
// but only once, even if they use several devices.
class ATTHelper {
public:
    using IdfaData = AnalyticsDataDispatching::AnalyticsIdfaData;

    static bool SupportsATT() { return ITrackingPrompt::instance != nullptr; }
    static void RequestIDFA();
    static void FireIdfaAction(IdfaData::Popups popup, IdfaData::Actions action);
    static void FireIdfaChanged();   // reports the change if the player has changed their answer in the phone's settings
    static void GrantTrackingGiftIfDue();
};

}  // namespace Corvex
