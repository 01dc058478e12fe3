#pragma once

#include <string>
#include <vector>

namespace Corvex {

// Popups that can open by themselves, for example after a level. On each occasion, at most one popup of each group opens.
struct AutoPopupConfigurationWrapper {
    struct PopupWrapper {
        std::string name;
        int priority = 0;   // of all popups in the group that could open now, one with the highest priority is used
        int weight = 0;
        int minimumLevel = 0;
        std::string fbConnectStatus, piggyBankStatus;
        int cooldownLevels = 0, cooldownMinutes = 0;   // 0 means no cooldown
        bool showOnStartup = false, showAfterWin = false, showAfterFail = false;
        bool ignoreIfConfirmed = false;
        bool reactivateOnNewVersion = false;
        bool onlyShowAfterInterstitials = false;
        std::string fbFriendsRequired;
        std::string data;
    };

    struct GroupWrapper {
        std::string name;
        int order = 0;
        std::vector<PopupWrapper> popups;
    };

    std::vector<GroupWrapper> groups;
};

}  // namespace Corvex
