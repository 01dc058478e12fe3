#pragma once

#include <avro.h>

#include "sdk/analytics/AnalyticsSerializer.h"
#include "sdk/analytics/events/AdProcess.h"
#include "sdk/analytics/events/Ads.h"
#include "sdk/analytics/events/App.h"
#include "sdk/analytics/events/Collector.h"
#include "sdk/analytics/events/Crm.h"
#include "sdk/analytics/events/DeepLinks.h"
#include "sdk/analytics/events/Diagnostics.h"
#include "sdk/analytics/events/Identity.h"
#include "sdk/analytics/events/MessageBox.h"
#include "sdk/analytics/events/Progress.h"
#include "sdk/analytics/events/Pvp.h"
#include "sdk/analytics/events/Rounds.h"
#include "sdk/analytics/events/Social.h"
#include "sdk/analytics/events/Transactions.h"
#include "sdk/analytics/events/UniqueItems.h"

namespace Vantor::AnalyticsSdk {

// Calls `use` with a default instance of each record that has a schema ID.
template <class F>
void ForEachEvent(const F& use) {
    using namespace vn::analytics::event;
    const auto useAll = [&]<class... Record>() { (use(Record()), ...); };
    useAll.template operator()<
        AbTestGroup, AdClick, AdImpression, AdProcess, AdjustEvent, AgeGateResult, AnalyticsClientError, AppAd,
        AppBackgrounded, AppError, AppForegroundedAndInit, AppInit, AppPopup, AppSettings, AppleAdTrackingTransparency,
        AppleSkAdNetwork, AppleSubscriptionNotification, ChatSession, ClubGiftRequestLifecycle, ClubLifecycle,
        Compliance, ConsentManagement, CrmActionComplete, CrmActionStart, CrmTriggerCheck, DeepLink, GameCustom,
        GameInteraction, GameLogin, GameLowPerformance, GameProgress, GameRate, GameTutorial, GoogleSubscription,
        GroupsAssigned, Inbox, Install, ItemAction, MessageBox, NetworkProbe, OpenPush, PlayerAuthentication,
        PvpFinalResult, PvpJoinGroup, PvpMigrate, PvpReward, PvpUpdateScore, RoundEnd, RoundStart, SendPush,
        SocialConnect, TestEvent, Transaction, UniversalDecoder, UpiGameplayEpisode, UpiInventory, UpiManage,
        UpiPvpPlayer, VnidFlow, Webhook>();
}

// Decodes Avro data with nothing but its schema.
class AvroValue {
public:
    AvroValue(const std::string& schemaText, const std::string& bytes);
    ~AvroValue();
    AvroValue(const AvroValue&) = delete;
    AvroValue& operator=(const AvroValue&) = delete;

    Engine::Json ToJson() const;

    avro_value_t value = {};
    std::string error;

private:
    avro_schema_t schema = nullptr;
    avro_value_iface_t* values = nullptr;
};

struct CollectedEvent {
    std::string name;      // for example "RoundEnd"
    Engine::Json fields;
};

// Decode one event, or all events of a message box.
CollectedEvent ReadEvent(int schemaId, const std::string& bytes);
std::vector<CollectedEvent> ReadBox(const std::string& bytes);

}  // namespace Vantor::AnalyticsSdk
