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

// Returns the gold that the player gets for allowing tracking, or 0.
int GetPromisedGold(const IdfaConfiguration& configuration) {
    if (configuration.platformContentState != PlatformContentStates::FullyAllowed) return 0;
    if (GetPlayer().GetSettings().GetIdfa().GetRewardCollected()) return 0;
    const auto bundle =
        GetConfiguration().GetBundleById(configuration.incentivizedBundleId);
    return bundle ? bundle->GetGoldValue(1) : 0;
}

}  // namespace

void PopupIdfa::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, bullet1Text, bullet2Text, bannerText, acceptButton, denyButton);
}

void PopupIdfa::OnCreate() {
    PopupBase::OnCreate();
    const auto answer = [this](Actions action) {
        ATTHelper::FireIdfaAction(Popups::InGame, action);
        if (action == Actions::Allowed) ATTHelper::RequestIDFA();
        ClosePU();
    };
    acceptButton->clicked.Add(*this, [answer] { answer(Actions::Allowed); });
    denyButton->clicked.Add(*this, [answer] { answer(Actions::Denied); });
}

ErrorType PopupIdfa::CheckOpenConditions(const PopupData& data) {
    const auto idfa = data.As<IdfaData>();
    const bool mayOpen =
        ATTHelper::SupportsATT() && ITrackingPrompt::instance->GetStatus() == ITrackingPrompt::TrackingStatus::NotDetermined &&
        GetPlayer().GetProgress().GetMaxEngagedLevel() >= GetPlayer().GetSettings().GetIdfa().GetNextReminderAtLevel() &&
        idfa && idfa->configuration.platformContentState != PlatformContentStates::NotAllowed;
    return mayOpen ? ErrorType::None : ErrorType::Silent;
}

void PopupIdfa::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<IdfaData>(newData);
    if (!data) return;
    const int gold = GetPromisedGold(data->configuration);
    ShowTexts(gold > 0 ? "incentivized" : "lite", gold);

    IdfaSetting& idfa = GetPlayer().GetSettings().GetIdfa();
    idfa.SetReminderCount(idfa.GetReminderCount() + 1);
    idfa.SetNextReminderAtLevel(GetPlayer().GetProgress().GetMaxEngagedLevel() + data->configuration.cooldown.levels);
    if (gold > 0) idfa.SetRewardBundleId(data->configuration.incentivizedBundleId);
    idfa.SetTempPlacement(Engine::ToName(data->placement));
    ATTHelper::FireIdfaAction(Popups::InGame, Actions::Prompted);
}

void PopupIdfa::ShowTexts(const std::string& variant, int gold) {
    const std::string key = "pu_idfa_" + variant;
    bullet1Text->SetText(Translate(key + "_bullet_1"));
    bullet2Text->SetText(Translate(key + "_bullet_2"));
    bannerText->SetText(Translate(key + "_banner", gold));
}

}  // namespace Corvex::Zuzivaz
