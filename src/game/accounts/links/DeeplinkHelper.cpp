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

// Returns true if the last request for the configuration has succeeded. Then FindLink() knows all gifts.
bool IsConfigurationLatest(const GameConfigLoader& loader) {
    constexpr auto noError = LambdaErrorType::Unknown;   // what the loader stores after a success
    return !loader.IsGettingConfiguration() && loader.GetServerConfigurationErrorCode().errorType == noError;
}

void ShowMessage(const std::string& key) {   // `key` is, for example, "deeplink_expired"
    Zuzivaz::ShowNotice(Translate(key + "_message"), {}, Translate(key + "_title"));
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
    Commands::RunOn(PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(effect), PopupManager::GetInstance());
}

}  // namespace

void DeeplinkHelper::OnStart() {
    if (const std::string url = Engine::Platform::GetLaunchUrl(); !url.empty()) OpenDeeplinkURL(url);
}

// Called when the player opens a link to the game, for example in a push message. If the link contains a gift, the player gets it
// once. Ignores links that are already being opened, and links that have been dealt with since the start of the game.
void DeeplinkHelper::OpenDeeplinkURL(const std::string& url) {
    if (finishedDeeplinks.contains(url) || processingDeeplinks.contains(url)) return;
    processingDeeplinks.insert(url);
    const std::string giftId = FindGiftId(url);
    if (giftId.empty()) return Finish(url);
    Commands::RunOn(OpenGift(url, giftId), *this);
}

// Grants the gift in a link that the player has opened. The configuration lists all gifts. If it doesn't have this one yet, the
// player must wait up to 10 seconds for the latest configuration.
CommandLibrary::CommandEnumerator DeeplinkHelper::OpenGift(std::string url, std::string giftId) {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    // If the link has just started the game, there is no configuration yet, but the game is already requesting it.
    const auto hasConfiguration = [=] { return loader->GetServerConfigurationsReceived(); };
    if (hasConfiguration() && !FindLink(giftId)) loader->TryToGetConfiguration();
    const double deadline = Engine::Clock::GetUnscaledTime() + timeoutSeconds;
    co_yield Commands::WaitWhile([=] {
        const bool isLoading = loader->IsGettingConfiguration() || !hasConfiguration();
        return isLoading && Engine::Clock::GetUnscaledTime() < deadline;
    });
    // Only the latest configuration can tell that a gift doesn't exist.
    const bool canDecide = hasConfiguration() && (FindLink(giftId) || IsConfigurationLatest(*loader));
    if (canDecide) {
        const bool isGiftKnown = GrantOrExplain(url, giftId);
        if (isGiftKnown) Finish(url);
    } else {
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::configurationNotReceived);
    }
    processingDeeplinks.erase(url);   // the player can open the same link again, unless it is finished
}

// Grants the gift in a link, or tells the player why they can't have it. Returns false if the gift isn't configured. The player can
// then open the link again, because the gift may be configured later.
bool DeeplinkHelper::GrantOrExplain(const std::string& url, const std::string& giftId) {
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

// Ignores this link from now on, until the game restarts.
void DeeplinkHelper::Finish(const std::string& url) {
    finishedDeeplinks.insert(url);
    processingDeeplinks.erase(url);
}

}  // namespace Corvex
