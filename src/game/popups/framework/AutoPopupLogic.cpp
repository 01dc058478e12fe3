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
constexpr const char* neverOffered = "FBInvite";

std::string GetConfirmedIdentifier(const std::string& popupName) { return popupName + "-Confirmed"; }

// Parses a status from the configuration. If the word is unknown, logs a warning and returns false.
// LoadConfiguration() then skips the popup.
template <class Status>
bool ReadStatus(const std::string& word, const std::string& popup, Status& status) {
    const auto known = Engine::FromName<Status>(word);
    if (known) {
        status = *known;
    } else {
        Engine::Log::Warning("popup {} has the unknown status \"{}\"", popup, word);
    }
    return known.has_value();
}

}  // namespace

void AutoPopupLogic::OnStart() {
    LoadConfiguration();
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &AutoPopupLogic::LoadConfiguration);
}

void AutoPopupLogic::LoadConfiguration() {
    groups.clear();
    const auto& configuration = GetConfiguration().popupConfiguration;
    if (!configuration) return;
    for (const auto& authored : configuration->groups) {
        Group& group = groups.emplace_back();
        for (const auto& wrapper : authored.popups) {
            Popup popup{wrapper, authored.name};
            const bool isKnown = ReadStatus(wrapper.fbConnectStatus, wrapper.name, popup.facebook) &&
                                 ReadStatus(wrapper.fbFriendsRequired, wrapper.name, popup.friends) &&
                                 ReadStatus(wrapper.piggyBankStatus, wrapper.name, popup.piggyBank);
            if (isKnown) group.push_back(std::move(popup));
        }
    }
}

std::vector<AutoPopupLogic::Popup> AutoPopupLogic::GetAutoPopups(AutoPopupStartCondition condition) const {
    std::vector<Popup> chosen;
    for (const Group& group : groups) {
        std::vector<Popup> due;
        std::ranges::copy_if(group, std::back_inserter(due),
                             [&](const Popup& popup) { return IsDue(popup, condition); });
        if (due.empty()) continue;
        const int highest = std::ranges::max(due, {}, &Popup::priority).priority;
        std::erase_if(due, [=](const Popup& popup) { return popup.priority < highest; });
        chosen.push_back(Extension::GenericEnumerableExtensions::Random(due));
    }
    return chosen;
}

bool AutoPopupLogic::IsDue(const Popup& popup, AutoPopupStartCondition condition) const {
    using enum AutoPopupStartCondition;
    const bool isMoment = (condition == AfterAppStart && popup.showOnStartup) ||
                          (condition == AfterWin && popup.showAfterWin) ||
                          (condition == AfterFail && popup.showAfterFail);
    UserDataBehaviour& player = GetPlayer();
    const int level = player.GetProgress().GetCurrentLevelNumber();
    if (!isMoment || popup.name == neverOffered || level < popup.minimumLevel) return false;

    const bool isConnected = DataFramework::Get<FBHandler>()->IsSignedIn();
    if (popup.facebook != FBConnectStatus::Irrelevant &&
        isConnected != (popup.facebook == FBConnectStatus::Connected)) {
        return false;
    }
    const bool hasFriends = DataFramework::Get<FBHandler>()->GetFriendsCount() > 0;
    if (popup.friends != FBFriendsRequired::Irrelevant && hasFriends != (popup.friends == FBFriendsRequired::Playing)) return false;

    const auto& piggyBank = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank;
    const int saved = player.GetConsumables().GetPiggyBankGold();
    const bool isFull = saved >= piggyBank.maxGoldPurchase;
    if (popup.piggyBank == PiggyBankStatus::Full && !isFull) return false;
    if (popup.piggyBank == PiggyBankStatus::Buyable && (isFull || saved < piggyBank.minGoldPurchase)) return false;

    if (popup.cooldownLevels != 0 && level < Preferences::GetNumber(popup.GetCooldownLevelsIdentifier())) return false;
    const Deadline pause(DateTimeExtension::FromTicks(Preferences::GetText(popup.GetCooldownMinutesIdentifier())),
                         std::chrono::minutes(popup.cooldownMinutes));
    if (popup.cooldownMinutes != 0 && !pause.HasPassed()) return false;
    if (popup.ignoreIfConfirmed && IsConfirmed(popup)) return false;
    return !popup.onlyShowAfterInterstitials || interstitialOpenedCount > 0;
}

void AutoPopupLogic::IncreasePopupCooldown(const std::string& popupName) {
    bool isKnown = false;
    for (const Group& group : groups) {
        for (const Popup& popup : group) {
            if (popup.name != popupName) continue;
            isKnown = true;
            // GetCurrentLevelIndex() starts at 0, but IsDue() compares the stored value with the level's number, which starts at 1.
            // So a cooldown of n levels only lasts n - 1 levels.
            const int level = GetPlayer().GetProgress().GetCurrentLevelIndex();
            if (popup.cooldownLevels != 0) {
                Preferences::SetNumber(popup.GetCooldownLevelsIdentifier(), level + popup.cooldownLevels);
            }
            if (popup.cooldownMinutes != 0) {
                Preferences::SetText(
                    popup.GetCooldownMinutesIdentifier(),
                    DateTimeExtension::ToTicks(Engine::Clock::GetUtc() + std::chrono::minutes(popup.cooldownMinutes)));
            }
        }
    }
    Assert::IsTrue(isKnown, "popups.IsNullOrEmpty()");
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
