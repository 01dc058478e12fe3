#include "game/accounts/links/DeeplinkHelper.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsDeeplinkData;
using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(DeeplinkHelper)

namespace {

constexpr int longestWait = 30;   // frames
constexpr double longestStart = 10;   // seconds

std::string GetBaseDeeplinkUrl() {
    return "https://" + DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().linkHost + '/';
}

// Of links of this game; others have none.
std::string FindGiftId(const std::string& url) {
    const auto question = url.find('?');
    if (!url.starts_with(GetBaseDeeplinkUrl()) || question == url.npos) return {};
    const std::string query = Engine::UnescapeUrl(url.substr(question, url.find('#') - question));
    const auto parameters = Extension::StringExtensions::ParseUriQuery(query);
    const auto giftId = parameters.find("giftId");
    return giftId != parameters.end() ? Engine::UnescapeUrl(giftId->second) : std::string();
}

void Tell(const std::string& key) {   // "deeplink_expired"
    Zuzivaz::ShowNotice(Translate(key + "_message"), {}, Translate(key + "_title"));
}

// What is granted and what marks it as granted are saved together, before anything is shown.
void Grant(const std::string& url, const std::string& giftId, Bundle bundle) {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    player->GetConsumables().UpdateVirtualGoods(
        AnalyticsItemReceivedData(ItemAction::Bonus, ItemReceivedReason::Deeplink, ItemReceivedReasonGroup::DeepLink), &bundle);
    player->GetProgress().GetDeeplink().GetClaimedGiftIds()[giftId].SetValue(true);
    player->BeginSaving();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDeepLinkReceived(
        AnalyticsDeeplinkData().SetUrl(url).SetGiftId(giftId).SetBundleId(bundle.id));

    Zuzivaz::GiftEffectData effect;
    effect.gift = {.goods = bundle, .giftType = GiftType::Deeplink};
    Commands::RunOn(PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(effect), PopupManager::GetInstance());
}

}  // namespace

void DeeplinkHelper::OnStart() {
    if (const std::string url = Engine::Platform::GetLaunchUrl(); !url.empty()) StartRoutine(OpenLaunchUrl(url));
}

// The game has just begun to ask for its configuration, which may take longer than a link waits.
Engine::Routine DeeplinkHelper::OpenLaunchUrl(std::string url) {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    const double deadline = Engine::Clock::GetUnscaledTime() + longestStart;
    co_await Engine::Until{[=] {
        return loader->GetServerConfigurationsReceived() || Engine::Clock::GetUnscaledTime() >= deadline;
    }};
    OpenDeeplinkURL(url);
}

void DeeplinkHelper::OpenDeeplinkURL(const std::string& url) {
    if (finishedDeeplinks.contains(url) || !processingDeeplinks.insert(url).second) return;
    const std::string giftId = FindGiftId(url);
    if (giftId.empty()) return Finish(url);
    Commands::RunOn(Process(url, giftId), *this);
}

CommandLibrary::CommandEnumerator DeeplinkHelper::Process(std::string url, std::string giftId) {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    co_yield Commands::WaitWhile([loader] { return !loader->GetServerConfigurationsReceived(); }, longestWait);
    if (loader->GetServerConfigurationsReceived()) {
        Answer(url, giftId);
        Finish(url);
    } else {
        processingDeeplinks.erase(url);   // it may come again
        PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::configurationNotRecieved);
    }
}

void DeeplinkHelper::Answer(const std::string& url, const std::string& giftId) {
    const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    const auto link = std::ranges::find(configuration->deeplinkConfig, giftId, &Deeplink::id);
    const auto bundle = link != configuration->deeplinkConfig.end() ? configuration->GetBundleById(link->bundleId) : std::nullopt;
    auto& claimed = GetPlayer().GetProgress().GetDeeplink().GetClaimedGiftIds();
    if (!bundle) {
        Tell("deeplink_invalid");
    } else if (link->expireTimestamp && *link->expireTimestamp < Engine::Clock::GetUnixMilliseconds()) {
        Tell("deeplink_expired");
    } else if (claimed.Has(giftId) && claimed[giftId].GetValue()) {
        Tell("deeplink_alreadyClaimed");
    } else {
        Grant(url, giftId, *bundle);
    }
}

void DeeplinkHelper::Finish(const std::string& url) {
    finishedDeeplinks.insert(url);
    processingDeeplinks.erase(url);
}

}  // namespace Corvex
