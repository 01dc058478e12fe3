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
    const auto queryStart = url.find('?');
    if (!url.starts_with(GetBaseDeeplinkUrl()) || queryStart == url.npos) return {};
    const auto queryEnd = url.find('#');
    // Unescape the whole query first, so that the link also works if a program has escaped it once more.
    const std::string query = Engine::UnescapeUrl(url.substr(queryStart, queryEnd - queryStart));
    const auto parameters = Extension::StringExtensions::ParseUriQuery(query);
    const auto giftId = parameters.find("giftId");
    return giftId != parameters.end() ? Engine::UnescapeUrl(giftId->second) : std::string();
}

// Returns the configuration of a gift that players get from a link, or null if it isn't (or not yet) configured.
const Deeplink* FindLink(const std::string& giftId) {
    const auto& links = GetConfiguration().deeplinkConfig;
    const auto link = std::ranges::find(links, giftId, &Deeplink::id);
    return link != links.end() ? &*link : nullptr;
}

void ShowMessage(const std::string& key) {   // `key` is, for example, "deeplink_expired"
    PopupManager::GetInstance().ShowOutsideLevels(
        [key] { Zuzivaz::ShowNotice(Translate(key + "_message"), {}, Translate(key + "_title")); });
}

// Grants the gift and marks it as claimed, saves both together, and then shows the gift.
void Grant(const std::string& url, const std::string& giftId, Bundle bundle) {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    // The counters only show the goods when the gift is shown.
    player->GetConsumables().GrantUnseen(
        AnalyticsItemReceivedData(ItemAction::Bonus, ItemReceivedReason::Deeplink, ItemReceivedReasonGroup::DeepLink), bundle);
    player->GetProgress().GetDeeplink().GetClaimedGiftIds()[giftId].SetValue(true);
    player->StartSaving();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDeepLinkReceived(
        AnalyticsDeeplinkData().SetUrl(url).SetGiftId(giftId).SetBundleId(bundle.id));

    Zuzivaz::GiftEffectData effect;
    effect.gift = {.goods = bundle, .giftType = GiftType::Deeplink};
    Zuzivaz::GiftEffect::ShowOnMap(effect);
}

}  // namespace

void DeeplinkHelper::OnStart() {
    if (const std::string url = Engine::Platform::GetLaunchUrl(); !url.empty()) OpenDeeplinkURL(url);
}

// Called when the player opens a link to the game, for example in a push message. Such a link can contain a gift.
void DeeplinkHelper::OpenDeeplinkURL(const std::string& url) {
    // The player may open the same link twice.
    if (finishedDeeplinks.contains(url) || processingDeeplinks.contains(url)) return;
    processingDeeplinks.insert(url);
    const std::string giftId = FindGiftId(url);
    if (giftId.empty()) return Finish(url);   // the link has only opened the game
    Commands::RunOn(OpenGift(url, giftId), *this);
}

// Called when the player has opened a link with a gift. All gifts are listed in the game's configuration, which comes from the
// server. If this gift isn't in the list, it may be new. Then the player waits up to 10 seconds for the latest configuration.
CommandLibrary::CommandEnumerator DeeplinkHelper::OpenGift(std::string url, std::string giftId) {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    const auto hasConfiguration = [=] { return loader->GetServerConfigurationsReceived(); };
    // If the link has just started the game, there is no configuration from the server yet. But the game requests it at each start.
    if (hasConfiguration() && !FindLink(giftId)) loader->TryToGetConfiguration();
    const double deadline = Engine::Clock::GetUnscaledTime() + timeoutSeconds;
    co_yield Commands::WaitWhile([=] {
        const bool isLoading = loader->IsGettingConfiguration() || !hasConfiguration();
        return isLoading && Engine::Clock::GetUnscaledTime() < deadline;
    });
    if (hasConfiguration()) {
        GrantOrExplain(url, giftId);
        Finish(url);
    } else {
        PopupManager& popups = PopupManager::GetInstance();
        popups.ShowOutsideLevels([&popups] { popups.ShowServerUnreachable(ErrorCodes::configurationNotReceived); });
        processingDeeplinks.erase(url);   // the player can open the link again
    }
}

// Grants the gift in a link that the player has opened, or tells them why they can't have it.
void DeeplinkHelper::GrantOrExplain(const std::string& url, const std::string& giftId) {
    const Deeplink* link = FindLink(giftId);
    const auto bundle = link ? GetConfiguration().GetBundleById(link->bundleId) : std::nullopt;   // the goods of the gift
    if (!bundle) return ShowMessage("deeplink_invalid");
    auto& claimedGifts = GetPlayer().GetProgress().GetDeeplink().GetClaimedGiftIds();   // contains "true" for claimed gifts
    const bool isExpired = link->expireTimestamp && *link->expireTimestamp < Engine::Clock::GetUnixMilliseconds();
    const bool isClaimed = claimedGifts.Has(giftId) && claimedGifts[giftId].GetValue();
    if (isExpired) {
        ShowMessage("deeplink_expired");
    } else if (isClaimed) {
        ShowMessage("deeplink_alreadyClaimed");
    } else {
        Grant(url, giftId, *bundle);
    }
}

// Ignores this link from now on, until the game restarts.
void DeeplinkHelper::Finish(const std::string& url) {
    finishedDeeplinks.insert(url);
    processingDeeplinks.erase(url);
}

}  // namespace Corvex
