#include "game/accounts/popups/PopupIdfa.h"

#include "engine/core/Enum.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/ads/consent/ATTHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Popups = ATTHelper::IdfaData::Popups;
using Actions = ATTHelper::IdfaData::Actions;

REGISTER_COMPONENT(PopupIdfa)

namespace {

// Returns the gold that the player gets for allowing tracking. Returns 0 if such rewards aren't allowed on this platform, or if the
// player has already received the gold.
int GetPromisedGold(const IdfaConfiguration& configuration) {
    if (configuration.platformContentState != PlatformContentStates::FullyAllowed) return 0;
    if (GetPlayer().GetSettings().GetIdfa().GetRewardCollected()) return 0;
    const auto bundle = GetConfiguration().GetBundleById(configuration.incentivizedBundleId);
    return bundle ? (*bundle)[GoodType::Gold] : 0;
}

}  // namespace

void PopupIdfa::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, bullet1Text, bullet2Text, bannerText, acceptButton, denyButton);
}

// This popup only prepares the player for the system's question about tracking. If they accept here, the system asks them.
void PopupIdfa::OnCreate() {
    PopupBase::OnCreate();
    const auto answer = [this](Actions action) {
        ATTHelper::FireIdfaAction(Popups::InGame, action);
        if (action == Actions::Allowed) ATTHelper::RequestIDFA();
        ClosePopup();
    };
    acceptButton->clicked.Add(*this, [answer] { answer(Actions::Allowed); });
    denyButton->clicked.Add(*this, [answer] { answer(Actions::Denied); });
}

// Some phones ask the player whether the game may track them. This popup opens before that, and explains why the game needs it.
// Returns an error if the popup shouldn't open now.
ErrorType PopupIdfa::CheckOpenConditions(const PopupData& data) {
    // Phones only ask once. After that, there is nothing to explain any more.
    const bool canPhoneAsk =
        ATTHelper::SupportsATT() && ITrackingPrompt::instance->GetStatus() == ITrackingPrompt::TrackingStatus::NotDetermined;
    // If the player refuses in this popup, the phone doesn't ask them. The popup opens again when they have reached a later level.
    const int nextLevel = GetPlayer().GetSettings().GetIdfa().GetNextReminderAtLevel();
    const bool isDue = GetPlayer().GetProgress().GetMaxEngagedLevel() >= nextLevel;
    // The game's configuration says whether this popup is allowed on this platform.
    const auto idfa = data.As<IdfaData>();
    const bool isAllowed = idfa && idfa->configuration.platformContentState != PlatformContentStates::NotAllowed;
    return canPhoneAsk && isDue && isAllowed ? ErrorType::None : ErrorType::Silent;   // the player sees no error message
}

// Shows why the player should allow tracking, and what they get for it. Also notes when to ask again, and which gift was promised,
// because the gift is granted later, after the system's question.
void PopupIdfa::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<IdfaData>(newData);
    if (!data) return;
    const int gold = GetPromisedGold(data->configuration);
    ShowTexts(gold > 0 ? "incentivized" : "lite", gold);

    IdfaSetting& idfa = GetPlayer().GetSettings().GetIdfa();
    idfa.SetReminderCount(idfa.GetReminderCount() + 1);
    idfa.SetNextReminderAtLevel(GetPlayer().GetProgress().GetMaxEngagedLevel() + data->configuration.cooldown.levels);
    if (gold > 0) idfa.SetRewardBundleId(data->configuration.incentivizedBundleId);
    idfa.SetTempPlacement(Engine::ToName(data->placement));   // FireIdfaAction() reports it with the player's answer
    ATTHelper::FireIdfaAction(Popups::InGame, Actions::Prompted);
}

// There are two variants of the texts: "incentivized" promises gold for allowing tracking, and "lite" doesn't.
void PopupIdfa::ShowTexts(const std::string& variant, int gold) {
    const std::string key = "pu_idfa_" + variant;
    bullet1Text->SetText(Translate(key + "_bullet_1"));
    bullet2Text->SetText(Translate(key + "_bullet_2"));
    bannerText->SetText(Translate(key + "_banner", gold));
}

}  // namespace Corvex::Zuzivaz
