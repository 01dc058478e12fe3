#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/config/records/AutoPopupConfiguration.h"

namespace Corvex {

// Decides which popups open automatically on a given occasion, such as "Do you like the game?" after a win. It chooses at most one
// popup from each group. Call IncreasePopupCooldown() when the player has seen a popup, so that it doesn't reappear too soon.
class AutoPopupLogic : public Engine::Component {
public:
    enum class AutoPopupStartCondition { DontStart, AfterAppStart, AfterWin, AfterFail, Focus };
    enum class FBConnectStatus { NotConnected, Connected, Irrelevant };
    enum class PiggyBankStatus { Buyable, Full, Irrelevant };
    enum class FBFriendsRequired { NonPlaying, Playing, Irrelevant };

    struct Popup : AutoPopupConfigurationWrapper::PopupWrapper {
        std::string groupName;
        FBConnectStatus facebook = FBConnectStatus::Irrelevant;
        PiggyBankStatus piggyBank = PiggyBankStatus::Irrelevant;
        FBFriendsRequired friends = FBFriendsRequired::Irrelevant;

        std::string GetIdentifier() const { return groupName + "-" + name; }
        std::string GetCooldownLevelsIdentifier() const { return GetIdentifier() + "-CooldownLevels"; }
        std::string GetCooldownMinutesIdentifier() const { return GetIdentifier() + "-CooldownMinutes"; }
    };
    std::vector<Popup> GetAutoPopups(AutoPopupStartCondition occasion) const;
    void IncreasePopupCooldown(const std::string& popupName);   // starts the popup's cooldown in all groups

    // Stores whether the player has agreed to the popup's question, and in which version of the game.
    void SetPopupConfirmation(const std::string& popupName, const std::string& version, bool confirmed);
    std::string GetPopupConfirmation(const std::string& popupName) const;   // the version, or "False" if the player hasn't agreed

    int interstitialOpenedCount = 0;   // number of interstitial ads since the latest level began

protected:
    void OnStart() override;

private:
    using Group = std::vector<Popup>;

    void LoadConfiguration();
    bool IsDue(const Popup& popup, AutoPopupStartCondition occasion) const;
    bool IsConfirmed(const Popup& popup) const;

    std::vector<Group> groups;
};

}  // namespace Corvex
