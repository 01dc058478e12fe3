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
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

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

constexpr double timeoutSeconds = 10;

std::string GetBaseDeeplinkUrl() {
    return "https://" + DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().linkHost + '/';
}

// Returns the gift ID in a link to this game, or an empty text for all other links.
std::string FindGiftId(const std::string& url) {
    const auto question = url.find('?');
    if (!url.starts_with(GetBaseDeeplinkUrl()) || question == url.npos) return {};
    const std::string query = Engine::UnescapeUrl(url.substr(question, url.find('#') - question));
    const auto parameters = Extension::StringExtensions::ParseUriQuery(query);
    const auto giftId = parameters.find("giftId");
    return giftId != parameters.end() ? Engine::UnescapeUrl(giftId->second) : std::string();
}

const Deeplink* FindLink(const std::string& giftId) {
    const auto& links = GetConfiguration().deeplinkConfig;
    const auto link = std::ranges::find(links, giftId, &Deeplink::id);
    return link != links.end() ? &*link : nullptr;
}

void ShowMessage(const std::string& key) {   // `key` is, for example, "deeplink_expired"
    Zuzivaz::ShowNotice(Translate(key + "_message"), {}, Translate(key + "_title"));
}

// Grants the gift and marks it as claimed, saves both together, and then shows the gift.
void Grant(const std::string& url, const std::string& giftId, Bundle bundle) {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    player->GetConsumables().GrantUnseen(
        AnalyticsItemReceivedData(ItemAction::Bonus, ItemReceivedReason::Deeplink, ItemReceivedReasonGroup::DeepLink), bundle);
    player->GetProgress().GetDeeplink().GetClaimedGiftIds()[giftId].SetValue(true);
    player->SaveInBackground();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDeepLinkReceived(
        AnalyticsDeeplinkData().SetUrl(url).SetGiftId(giftId).SetBundleId(bundle.id));

    Zuzivaz::GiftEffectData effect;
    effect.gift = {.goods = bundle, .giftType = GiftType::Deeplink};
    Commands::RunOn(PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(effect), PopupManager::GetInstance());
}

}  // namespace

void DeeplinkHelper::OnStart() {
    if (const std::string url = Engine::Platform::GetLaunchUrl(); !url.empty()) OpenDeeplinkURL(url);
}

void DeeplinkHelper::OpenDeeplinkURL(const std::string& url) {
    if (finishedDeeplinks.contains(url) || !processingDeeplinks.insert(url).second) return;
    const std::string giftId = FindGiftId(url);
    if (giftId.empty()) return Finish(url);
    Commands::RunOn(Process(url, giftId), *this);
}

// Waits for the latest configuration, because the gift may be newer than the loaded configuration. If the link has
// started the game, no configuration has been loaded yet.
CommandLibrary::CommandEnumerator DeeplinkHelper::Process(std::string url, std::string giftId) {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    if (loader->GetServerConfigurationsReceived() && !FindLink(giftId)) loader->TryToGetConfiguration();
    const double deadline = Engine::Clock::GetUnscaledTime() + timeoutSeconds;
    co_yield Commands::WaitWhile([=] {
        const bool isOnItsWay = loader->IsGettingConfiguration() || !loader->GetServerConfigurationsReceived();
        return isOnItsWay && Engine::Clock::GetUnscaledTime() < deadline;
    });
    const bool isLatest = !loader->IsGettingConfiguration() &&
                          loader->GetServerConfigurationErrorCode().errorType == LambdaErrorType::Unknown;
    if (loader->GetServerConfigurationsReceived() && (isLatest || FindLink(giftId))) {
        if (Answer(url, giftId)) Finish(url);
    } else {
        PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::configurationNotRecieved);
    }
    processingDeeplinks.erase(url);   // the player can open the same link again
}

bool DeeplinkHelper::Answer(const std::string& url, const std::string& giftId) {
    const Deeplink* link = FindLink(giftId);
    const auto bundle = link ? GetConfiguration().GetBundleById(link->bundleId) : std::nullopt;
    auto& claimed = GetPlayer().GetProgress().GetDeeplink().GetClaimedGiftIds();
    if (!bundle) {
        ShowMessage("deeplink_invalid");
    } else if (link->expireTimestamp && *link->expireTimestamp < Engine::Clock::GetUnixMilliseconds()) {
        ShowMessage("deeplink_expired");
    } else if (claimed.Has(giftId) && claimed[giftId].GetValue()) {
        ShowMessage("deeplink_alreadyClaimed");
    } else {
        Grant(url, giftId, *bundle);
    }
    return bundle.has_value();
}

void DeeplinkHelper::Finish(const std::string& url) {
    finishedDeeplinks.insert(url);
    processingDeeplinks.erase(url);
}

}  // namespace Corvex
