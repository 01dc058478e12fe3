#pragma once

#include <string>
#include <vector>

namespace Corvex {

// Popups that may open by themselves, in groups of which each shows one at most.
struct AutoPopupConfigurationWrapper {
    struct PopupWrapper {
        std::string name;
        int priority = 0;   // within a group only the highest takes part
        int weight = 0;
        int minimumLevel = 0;
        std::string fbConnectStatus, piggyBankStatus;
        int cooldownLevels = 0, cooldownMinutes = 0;   // 0: none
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
