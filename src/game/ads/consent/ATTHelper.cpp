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

void ATTHelper::RequestIDFA() {
    if (!SupportsATT()) return;
    ITrackingPrompt::instance->Ask([](ITrackingPrompt::TrackingStatus status) {
        GetPlayer().GetSettings().GetIdfa().SetTrackingStatus(static_cast<int>(status));
        if (status != NotDetermined) {
            FireIdfaAction(IdfaData::Popups::System, status == Authorized ? IdfaData::Actions::Allowed : IdfaData::Actions::Denied);
        }
        CheckRewardCollection();
    });
}

void ATTHelper::FireIdfaAction(IdfaData::Popups popup, IdfaData::Actions action) {
    if (!SupportsATT()) return;
    const IdfaSetting& idfa = GetPlayer().GetSettings().GetIdfa();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireIdfaAction(IdfaData()
                                                                      .SetPopup(popup)
                                                                      .SetAction(action)
                                                                      .SetReminderCount(idfa.GetReminderCount())
                                                                      .SetPlacement(idfa.GetTempPlacement()));
}

void ATTHelper::FireIdfaChanged() {
    if (!SupportsATT()) return;
    IdfaSetting& idfa = GetPlayer().GetSettings().GetIdfa();
    const auto before = static_cast<ITrackingPrompt::TrackingStatus>(idfa.GetTrackingStatus());
    const auto now = ITrackingPrompt::instance->GetStatus();
    if (now == before) return;
    idfa.SetTrackingStatus(static_cast<int>(now));
    DataFramework::Get<AnalyticsDataDispatcher>()->FireIdfaChanged(IdfaData().SetOldState(before).SetNewState(now));
    CheckRewardCollection();
}

void ATTHelper::CheckRewardCollection() {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    IdfaSetting& idfa = player->GetSettings().GetIdfa();
    if (idfa.GetTrackingStatus() != static_cast<int>(Authorized) || idfa.GetRewardCollected()) return;
    auto bundle = GetConfiguration().GetBundleById(idfa.GetRewardBundleId());
    if (!bundle) return;

    const AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::IncentivizedIdfa,
                                           ItemReceivedReasonGroup::Idfa);
    player->GetConsumables().GrantUnseen(record, *bundle);
    idfa.SetRewardCollected(true);

    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = *bundle, .giftType = GiftType::Support, .specialGoodType = {}};
    Zuzivaz::GiftEffect::ShowOnMap(data);
}

}  // namespace Corvex
