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
constexpr const char* neverOffered = "FBInvite";   // popup that never opens by itself, even if the configuration contains it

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

// Runs at the start of the game, and again when the backend has sent another configuration.
void AutoPopupLogic::LoadConfiguration() {
    groups.clear();
    const auto& configuration = GetConfiguration().popupConfiguration;
    if (!configuration) return;
    for (const auto& configuredGroup : configuration->groups) {
        Group& group = groups.emplace_back();
        for (const auto& configured : configuredGroup.popups) {
            Popup popup{configured, configuredGroup.name};
            const bool isUsable = ReadStatus(configured.fbConnectStatus, configured.name, popup.facebook) &&
                                  ReadStatus(configured.fbFriendsRequired, configured.name, popup.friends) &&
                                  ReadStatus(configured.piggyBankStatus, configured.name, popup.piggyBank);
            if (isUsable) group.push_back(std::move(popup));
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

// Tells whether a popup may open by itself on this occasion. The configuration sets conditions for each popup, for example that the
// player has friends on Facebook or a full piggy bank, and a cooldown that starts when the player has seen the popup.
bool AutoPopupLogic::IsDue(const Popup& popup, AutoPopupStartCondition occasion) const {
    using enum AutoPopupStartCondition;
    const bool isRightOccasion = (occasion == AfterAppStart && popup.showOnStartup) ||
                                 (occasion == AfterWin && popup.showAfterWin) ||
                                 (occasion == AfterFail && popup.showAfterFail);
    UserDataBehaviour& player = GetPlayer();
    const int levelNumber = player.GetProgress().GetCurrentLevelNumber();
    if (!isRightOccasion || popup.name == neverOffered || levelNumber < popup.minimumLevel) return false;

    const auto facebook = DataFramework::Get<FBHandler>();
    const auto connection = facebook->IsSignedIn() ? FBConnectStatus::Connected : FBConnectStatus::NotConnected;
    if (popup.facebook != FBConnectStatus::Irrelevant && popup.facebook != connection) return false;
    const auto friends = facebook->GetFriendsCount() > 0 ? FBFriendsRequired::Playing : FBFriendsRequired::NonPlaying;
    if (popup.friends != FBFriendsRequired::Irrelevant && popup.friends != friends) return false;

    const auto& piggyBank = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank;
    const int savedGold = player.GetConsumables().GetPiggyBankGold();
    const bool isFull = savedGold >= piggyBank.maxGoldPurchase;
    const bool isPartlyFilled = !isFull && savedGold >= piggyBank.minGoldPurchase;   // and can already be bought
    if (popup.piggyBank == PiggyBankStatus::Full && !isFull) return false;
    // A full piggy bank can be bought, too, but it has a popup of its own, with the status Full.
    if (popup.piggyBank == PiggyBankStatus::Buyable && !isPartlyFilled) return false;

    if (popup.cooldownLevels != 0 && levelNumber < Preferences::GetNumber(popup.GetCooldownLevelsIdentifier())) return false;
    // If more than the configured time is left, the phone's clock was wrong when the cooldown started. Then the cooldown is over.
    const Deadline cooldown(DateTimeExtension::FromTicks(Preferences::GetText(popup.GetCooldownMinutesIdentifier())),
                            std::chrono::minutes(popup.cooldownMinutes));
    if (popup.cooldownMinutes != 0 && !cooldown.HasPassed()) return false;
    if (popup.ignoreIfConfirmed && IsConfirmed(popup)) return false;   // the player has already done what the popup asks for
    return !popup.onlyShowAfterInterstitials || interstitialOpenedCount > 0;
}

// Starts the cooldown of a popup that the player has just seen, so that it doesn't open by itself again too soon.
void AutoPopupLogic::IncreasePopupCooldown(const std::string& popupName) {
    bool isConfigured = false;
    for (const Group& group : groups) {
        for (const Popup& popup : group) {
            if (popup.name != popupName) continue;
            isConfigured = true;
            // The level's index starts at 0, but IsDue() compares the stored value with the level's number, which starts at 1. So
            // a cooldown of n levels only lasts n - 1 levels. A change would make all configured cooldowns longer.
            const int levelIndex = GetPlayer().GetProgress().GetCurrentLevelIndex();
            if (popup.cooldownLevels != 0) {
                Preferences::SetNumber(popup.GetCooldownLevelsIdentifier(), levelIndex + popup.cooldownLevels);
            }
            if (popup.cooldownMinutes != 0) {
                Preferences::SetText(
                    popup.GetCooldownMinutesIdentifier(),
                    DateTimeExtension::ToTicks(Engine::Clock::GetUtc() + std::chrono::minutes(popup.cooldownMinutes)));
            }
        }
    }
    Assert::IsTrue(isConfigured, "popups.IsNullOrEmpty()");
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
