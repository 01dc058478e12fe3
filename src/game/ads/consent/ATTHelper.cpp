#include "game/ads/consent/ATTHelper.h"

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using enum Vantor::AppleAdNetworkSdk::TrackingStatus;

// Shows the system's question whether the game may track the player.
void ATTHelper::RequestIDFA() {
    if (!SupportsATT()) return;
    ITrackingPrompt::instance->Ask([](ITrackingPrompt::TrackingStatus status) {
        GetPlayer().GetSettings().GetIdfa().SetTrackingStatus(static_cast<int>(status));
        if (status != NotDetermined) {
            FireIdfaAction(IdfaData::Popups::System, status == Authorized ? IdfaData::Actions::Allowed : IdfaData::Actions::Denied);
        }
        GrantTrackingGiftIfDue();
    });
}

// Tells analytics that the player was asked whether the game may track them, or what they have answered.
void ATTHelper::FireIdfaAction(IdfaData::Popups popup, IdfaData::Actions action) {
    if (!SupportsATT()) return;
    const IdfaSetting& idfa = GetPlayer().GetSettings().GetIdfa();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireIdfaAction(IdfaData()
                                                                      .SetPopup(popup)
                                                                      .SetAction(action)
                                                                      .SetReminderCount(idfa.GetReminderCount())
                                                                      .SetPlacement(idfa.GetTempPlacement()));
}

// The player can allow or forbid tracking in the phone's settings while the game is in the background. Called when they return, to
// save and report the change.
void ATTHelper::FireIdfaChanged() {
    if (!SupportsATT()) return;
    IdfaSetting& idfa = GetPlayer().GetSettings().GetIdfa();
    const auto oldStatus = static_cast<ITrackingPrompt::TrackingStatus>(idfa.GetTrackingStatus());
    const auto newStatus = ITrackingPrompt::instance->GetStatus();
    if (newStatus == oldStatus) return;
    idfa.SetTrackingStatus(static_cast<int>(newStatus));
    DataFramework::Get<AnalyticsDataDispatcher>()->FireIdfaChanged(IdfaData().SetOldState(oldStatus).SetNewState(newStatus));
    GrantTrackingGiftIfDue();
}

// Players who allow tracking get a gift, if PopupIdfa has promised one. Grants and shows it, but only once.
void ATTHelper::GrantTrackingGiftIfDue() {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    IdfaSetting& idfa = player->GetSettings().GetIdfa();
    const bool isTrackingAllowed = idfa.GetTrackingStatus() == static_cast<int>(Authorized);
    if (!isTrackingAllowed || idfa.GetRewardCollected()) return;
    auto bundle = GetConfiguration().GetBundleById(idfa.GetRewardBundleId());
    if (!bundle) return;

    const AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::IncentivizedIdfa,
                                           ItemReceivedReasonGroup::Idfa);
    player->GetConsumables().GrantUnseen(record, *bundle);
    idfa.SetRewardCollected(true);

    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = *bundle, .giftType = GiftType::Support, .specialGoodType = {}};   // `giftType` is how the box looks
    Zuzivaz::GiftEffect::ShowOnMap(data);
}

}  // namespace Corvex
