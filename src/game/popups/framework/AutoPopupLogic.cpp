#include "game/popups/framework/AutoPopupLogic.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/logins/FBHandler.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Preferences;
using Extension::DateTimeExtension;

REGISTER_COMPONENT(AutoPopupLogic)

namespace {

constexpr const char* notConfirmed = "False";
constexpr const char* neverOpensByItself = "FBInvite";   // this popup doesn't open by itself, even if the configuration contains it

std::string GetConfirmedIdentifier(const std::string& popupName) { return popupName + "-Confirmed"; }

// Some popups are only for players who are logged in with Facebook, or who have friends there who play the game, or the opposite.
bool FitsFacebookAccount(const AutoPopupLogic::Popup& popup) {
    using enum AutoPopupLogic::FBConnectStatus;
    using FriendsStatus = AutoPopupLogic::FBFriendsRequired;
    const auto facebook = DataFramework::Get<FBHandler>();
    const auto connection = facebook->IsSignedIn() ? Connected : NotConnected;
    if (popup.facebook != Irrelevant && popup.facebook != connection) return false;
    const auto friends = facebook->GetFriendsCount() > 0 ? FriendsStatus::Playing : FriendsStatus::NonPlaying;
    return popup.friends == FriendsStatus::Irrelevant || popup.friends == friends;
}

// The piggy bank collects gold that the player can buy. There is one popup for a full piggy bank, and another for one that isn't
// full, but already contains enough gold to be bought.
bool FitsPiggyBank(const AutoPopupLogic::Popup& popup) {
    const auto& piggyBank = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank;
    const int savedGold = GetPlayer().GetConsumables().GetPiggyBankGold();
    const bool isFull = savedGold >= piggyBank.maxGoldPurchase;
    switch (popup.piggyBank) {
        case AutoPopupLogic::PiggyBankStatus::Full: return isFull;
        case AutoPopupLogic::PiggyBankStatus::Buyable: return !isFull && savedGold >= piggyBank.minGoldPurchase;
        default: return true;
    }
}

// After the player has seen a popup, it doesn't open by itself again for some levels or minutes. Returns true during this time.
bool IsCoolingDown(const AutoPopupLogic::Popup& popup, int levelNumber) {
    if (popup.cooldownLevels != 0) {   // 0 means that the popup needn't wait
        const int firstLevelAfterCooldown = Preferences::GetNumber(popup.GetCooldownLevelsIdentifier());
        if (levelNumber < firstLevelAfterCooldown) return true;
    }
    if (popup.cooldownMinutes != 0) {
        const Engine::UtcTime end = DateTimeExtension::FromTicks(Preferences::GetText(popup.GetCooldownMinutesIdentifier()));
        // If the phone's clock was wrong when `end` was saved, the popup could wait for years. To avoid this, the deadline also
        // counts as passed if more than `maxDuration` is left.
        const std::chrono::minutes maxDuration(popup.cooldownMinutes);
        if (!Deadline(end, maxDuration).HasPassed()) return true;
    }
    return false;
}

// Called when the player has seen a popup that opens by itself. It won't do that again for some levels or minutes: see
// IsCoolingDown().
void StartCooldown(const AutoPopupLogic::Popup& popup) {
    if (popup.cooldownLevels != 0) {
        // The saved level counts from 0, but IsCoolingDown() compares it with a level that counts from 1. So a cooldown of 3 levels
        // only lasts 2 levels. Don't change that: all configured cooldowns would become longer.
        const int levelIndex = GetPlayer().GetProgress().GetCurrentLevelIndex();
        Preferences::SetNumber(popup.GetCooldownLevelsIdentifier(), levelIndex + popup.cooldownLevels);
    }
    if (popup.cooldownMinutes != 0) {
        const Engine::UtcTime end = Engine::Clock::GetUtc() + std::chrono::minutes(popup.cooldownMinutes);
        Preferences::SetText(popup.GetCooldownMinutesIdentifier(), DateTimeExtension::ToTicks(end));
    }
}

// Converts a word from the configuration, for example "Connected", and stores the result in `status`. If the word is unknown, logs
// a warning and returns false.
template <class Status>
bool ParseStatus(const std::string& word, Status& status, const std::string& popupName) {
    const auto known = Engine::FromName<Status>(word);
    if (known) {
        status = *known;
    } else {
        Engine::Log::Warning("popup {} has the unknown status \"{}\"", popupName, word);
    }
    return known.has_value();
}

}  // namespace

void AutoPopupLogic::OnStart() {
    LoadConfiguration();
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &AutoPopupLogic::LoadConfiguration);
}

// Reads which popups open by themselves, and when. Leaves out a popup if this version of the game doesn't know one of its
// conditions.
void AutoPopupLogic::LoadConfiguration() {
    groups.clear();
    const auto& configuration = GetConfiguration().popupConfiguration;
    if (!configuration) return;
    for (const auto& configuredGroup : configuration->groups) {
        Group& group = groups.emplace_back();
        for (const auto& configured : configuredGroup.popups) {
            Popup popup{configured, configuredGroup.name};
            const bool areConditionsKnown = ParseStatus(configured.fbConnectStatus, popup.facebook, configured.name) &&
                                            ParseStatus(configured.fbFriendsRequired, popup.friends, configured.name) &&
                                            ParseStatus(configured.piggyBankStatus, popup.piggyBank, configured.name);
            if (areConditionsKnown) group.push_back(std::move(popup));
        }
    }
}

// Chooses the popups that open by themselves on this occasion, for example after a win: from each group in the configuration, one
// of the due popups with the highest priority.
std::vector<AutoPopupLogic::Popup> AutoPopupLogic::GetAutoPopups(AutoPopupStartCondition occasion) const {
    std::vector<Popup> chosen;
    for (const Group& group : groups) {
        std::vector<Popup> candidates;
        std::ranges::copy_if(group, std::back_inserter(candidates),
                             [&](const Popup& popup) { return IsDue(popup, occasion); });
        if (candidates.empty()) continue;
        const int highestPriority = std::ranges::max(candidates, {}, &Popup::priority).priority;
        std::erase_if(candidates, [=](const Popup& popup) { return popup.priority < highestPriority; });
        chosen.push_back(Extension::GenericEnumerableExtensions::Random(candidates));
    }
    return chosen;
}

// Some popups open by themselves, for example after a won level, and ask the player to rate the game or to buy something. Returns
// true if the configuration allows that for `popup` now.
bool AutoPopupLogic::IsDue(const Popup& popup, AutoPopupStartCondition occasion) const {
    using enum AutoPopupStartCondition;
    const bool isRightOccasion = (occasion == AfterAppStart && popup.showOnStartup) ||
                                 (occasion == AfterWin && popup.showAfterWin) ||
                                 (occasion == AfterFail && popup.showAfterFail);
    if (!isRightOccasion || popup.name == neverOpensByItself) return false;
    const int levelNumber = GetPlayer().GetProgress().GetCurrentLevelNumber();
    if (levelNumber < popup.minimumLevel) return false;
    if (!FitsFacebookAccount(popup) || !FitsPiggyBank(popup)) return false;   // some popups are only for certain players
    if (IsCoolingDown(popup, levelNumber)) return false;                      // the player has just seen this popup
    if (popup.ignoreIfConfirmed && IsConfirmed(popup)) return false;   // the player has already done what the popup asks for
    const bool hasSeenAdvertisement = interstitialOpenedCount > 0;     // since the latest level began
    return hasSeenAdvertisement || !popup.onlyShowAfterInterstitials;
}

// Starts the cooldown of a popup that the player has just seen, so that it doesn't open by itself again too soon.
void AutoPopupLogic::IncreasePopupCooldown(const std::string& popupName) {
    std::vector<Popup> popups;   // several groups can contain the same popup
    for (const Group& group : groups) {
        std::ranges::copy_if(group, std::back_inserter(popups), [&](const Popup& popup) { return popup.name == popupName; });
    }
    Assert::IsTrue(!popups.empty(), "popups.IsNullOrEmpty()");
    for (const Popup& popup : popups) StartCooldown(popup);
}

void AutoPopupLogic::SetPopupConfirmation(const std::string& popupName, const std::string& version, bool confirmed) {
    Preferences::SetText(GetConfirmedIdentifier(popupName), confirmed ? version : notConfirmed);
}

std::string AutoPopupLogic::GetPopupConfirmation(const std::string& popupName) const {
    return Preferences::GetText(GetConfirmedIdentifier(popupName), notConfirmed);
}

bool AutoPopupLogic::IsConfirmed(const Popup& popup) const {
    const std::string version = GetPopupConfirmation(popup.name);
    return popup.reactivateOnNewVersion ? version == DataFramework::GetAppVersion() : version != notConfirmed;
}

}  // namespace Corvex
