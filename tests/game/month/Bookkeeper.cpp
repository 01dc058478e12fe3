#include "game/month/Bookkeeper.h"

#include <algorithm>
#include <ranges>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/input/Input.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/Lives.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventButton.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapHighlights.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/menu/BottomUi.h"
#include "game/menu/ClubPageZuzivaz.h"
#include "game/menu/MenuUI.h"
#include "game/month/Onlooker.h"
#include "game/play/hud/PowerUpBase.h"
#include "game/play/hud/PowerUpLook.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/social/tabs/ClubTabs.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/lives/InterfaceHearts.h"
#include "game/store/page/ShopItemView.h"
#include "game/store/purchases/IStore.h"
#include "game/tournaments/RunningScore.h"
#include "game/widgets/input/FastForward.h"
#include "game/words/StandardCity.h"
#include "services/backend/BackendState.h"
#include "services/store/SimulatedStore.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Engine::World;

namespace {

// All times are in seconds.
constexpr double maxSavingTime = 0.6;   // a killed game may lose changes that are younger than this
constexpr double maxSyncTime = 21;      // the backend's copy of the saved game may be this old
constexpr double lookInterval = 0.25;   // between two checks of the screen
constexpr double maxDisplayDelay = 8;   // after this time, the screen must show the saved values
constexpr double minQuietTime = 2;      // the map is only checked after this time without animations

int GetAmount(const AnalyticsItemReceivedData& record, std::string_view key) {
    const AnalyticsValue* value = record.GetDataDict().Find(fmt::format("itemReceived.{}", key));
    return value ? value->Get<int>().value_or(0) : 0;
}

// Applies a report to the goods. Debits come before credits, as in the game.
void Apply(const AnalyticsItemReceivedData& record, UserConsumables::Goods& goods) {
    const UserConsumables& player = GetPlayer().GetConsumables();
    for (const bool isCredit : {false, true}) {
        for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) {
            const int amount = GetAmount(record, Extension::StringExtensions::ToCamelCase(name) + (isCredit ? "Credit" : "Debit"));
            if (amount == 0) continue;
            // These goods refill all hearts.
            if (type == GoodType::ExtraHeart || type == GoodType::UnlimitedHeart) goods[GoodType::Heart] = player.GetMaxHearts();
            if (const auto good = goods.find(type); good != goods.end()) good->second += isCredit ? amount : -amount;
        }
        int& hearts = goods[GoodType::Heart];
        hearts = std::clamp(hearts, 0, player.GetMaxHearts());
        int& saved = goods[GoodType::PiggyGold];
        saved = std::min(saved, DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank.maxGoldPurchase);
    }
}

std::string DescribeDifference(const UserConsumables::Goods& has, const UserConsumables::Goods& expected) {
    std::string text;
    for (const auto& [type, count] : has) {
        if (const int other = expected.at(type); other != count) {
            text += fmt::format(" {} {}, not {};", Engine::ToName(type), count, other);
        }
    }
    return text;
}

// Returns all texts below `thing`, by the paths of their objects.
std::map<std::string, std::string> Read(const Engine::Component& thing) {
    std::map<std::string, std::string> all;
    for (const auto& text : thing.GetComponentsInChildren<Engine::Text>()) {
        all[text->GetObject().GetPath()] += text->GetText() + ' ';
    }
    return all;
}

// Returns all visible texts of a page, by the paths of their objects. Leaves out the tabs of clubs, which show messages of other
// players, and what the player has typed, selected or sorted.
std::map<std::string, std::string> ReadPage(const UIPageBase& page) {
    std::map<std::string, std::string> all;
    const auto isRead = [&](const Engine::SceneObject* at) {
        for (; at != &page.GetObject(); at = at->GetParent()) {
            const auto group = at->GetComponent<Engine::CanvasGroup>();
            if ((group && group->alpha == 0) || at->GetComponent<Zuzivaz::ClubTab>()) return false;
        }
        return true;
    };
    for (const auto& text : page.GetComponentsInChildren<Engine::Text>()) {
        const bool isSeen = text->GetAlpha() > 0;   // hidden badges keep their last number
        if (isSeen && isRead(&text->GetObject())) all[text->GetObject().GetPath()] += text->GetText() + ' ';
    }
    return all;
}

// Opens the copy of the club page in the same state as the visible page: inside or outside the player's club, with the same tab.
void OpenLike(const UIPageBase& page, ClubPageZuzivaz& clubs) {
    clubs.OnScreenScrolledIn();
    const bool isInside = page.GetComponentInChildren<Zuzivaz::ClubPage>()->GetComponent<Engine::CanvasGroup>()->alpha > 0;
    if (isInside) clubs.OnGoToClubsButtonClicked();
    const auto chosen = page.GetComponentsInChildren<Engine::Toggle>(true),
               same = clubs.GetComponentsInChildren<Engine::Toggle>(true);
    for (std::size_t i = 0; i < chosen.size(); ++i) {
        if (chosen[i]->IsOn()) same[i]->SetOn(true);
    }
    GetPlayer().GetSettings().GetClubSettings().clubInfoUpdated();   // both pages update who is online
}

std::string ReadText(const Engine::Component& thing, std::string_view path) {
    const auto object = thing.GetObject().Find(path);
    const auto text = object ? object->GetComponent<Engine::Text>() : nullptr;
    return text ? text->GetText() : "";
}

// Returns all texts of the screen that the touched object belongs to.
std::string ReadScreen(const Engine::SceneObject& touched) {
    const Engine::SceneObject* root = &touched;
    while (root->GetParent()) root = root->GetParent();
    return fmt::format("{}", fmt::join(Read(root->GetTransform()) | std::views::values, " | "));
}

bool HasNumber(const std::string& text, const std::string& number) {
    const auto isDigit = [&](std::size_t place) {
        return place < text.size() && std::isdigit(static_cast<unsigned char>(text[place]));
    };
    for (std::size_t at = text.find(number); at != text.npos; at = text.find(number, at + 1)) {
        if (!isDigit(at - 1) && !isDigit(at + number.size())) return true;
    }
    return false;
}

// Counts everything that players never lose.
std::map<std::string, int> CountLasting(UserProgress& progress) {
    std::map<std::string, int> has = {
        // Don't use GetAbsoluteLevelIndex(), which changes if a wrong date hides a city.
        {"the level", progress.GetMaxWorld() * StandardCity::levels + progress.GetMaxLevel()},
        {"pictures", static_cast<int>(progress.GetBoughtPictures().size())},
        {"frames", static_cast<int>(progress.GetBoughtFrames().size())},
        {"tile sets", static_cast<int>(progress.GetOwnedTileSets().size())},
        {"tutorials", static_cast<int>(progress.GetPlayedFTUEs().size())},
    };
    for (WorldSetting& city : progress.GetWorlds()) {
        const std::string name = fmt::format(" of city {}", city.GetWorldId());
        const auto isClaimed = [](const auto& landmark) { return landmark.GetClaimed(); };
        const auto& gates = city.GetCollection();
        has["stars" + name] = city.GetWorldStarCount();
        has["souvenirs" + name] = city.GetCollectablesCount();
        has["landmarks" + name] = static_cast<int>(std::ranges::count_if(city.GetLandmarks(), isClaimed));
        has["gates" + name] = gates.GetFirstGateClaimed() + gates.GetSecondGateClaimed() + gates.GetNextWorldClaimed();
    }
    return has;
}

// Returns the entries that were valid at `moment` or later. Each entry is a pair of its start time and a value.
auto GetSince(double moment, auto& history) {
    const auto next = std::ranges::upper_bound(history, moment, {}, [](const auto& each) { return each.first; });
    return std::ranges::subrange(next == history.begin() ? next : next - 1, history.end());
}

int CountActive(const std::vector<Engine::Handle<Engine::SceneObject>>& objects) {
    return static_cast<int>(std::ranges::count_if(objects, [](const auto& each) { return each->IsActiveSelf(); }));
}

}  // namespace

void Bookkeeper::Accept() {
    isReplaced = isAnswerDue = true;
    lasting.clear();
}

void Bookkeeper::Look(double passed) {
    now += passed;
    const double difference = static_cast<double>(Engine::Clock::GetUnixMilliseconds()) / 1000 - now;
    // Some texts are only updated once a second, so they need time after the clock was changed.
    if (std::abs(std::exchange(clockAhead, difference) - difference) > 1) quietSince = now;
    for (const Engine::Touch& touch : Engine::Input::GetTouches()) {
        const auto touched = touch.id == 0 && touch.phase == Engine::TouchPhase::Began ? Engine::Input::GetPressed() : nullptr;
        if (touched) seenBefore = std::exchange(seen, ReadScreen(*touched));
    }
    if (!Follow()) return;
    ComplainOfSight("the board (here) looks different than before (there)", boards.Look(passed));
    const bool isFirstLook = isStarting;
    CheckGoods();
    if (now < nextLook && !isFirstLook) return;
    nextLook = now + lookInterval;
    CheckLasting(isFirstLook);
    CheckScreen();
}

bool Bookkeeper::Follow() {
    if (DataFramework::IsNull()) return false;
    const auto running = DataFramework::Find<AnalyticsDataDispatcher>();
    if (!running) return false;
    if (running.Get() != analytics.Get()) {
        analytics = running;
        running->onItemReceived.Add<&Bookkeeper::OnItemReceived>(this);
        running->onPurchaseCurrencyAttempting.Add<&Bookkeeper::OnPurchaseCurrencyAttempting>(this);
        running->onServerProgressSelected.Add<&Bookkeeper::OnServerProgressSelected>(this);
        GetPlayer().GetCloudSync().syncSuccess.Add(this, &Bookkeeper::OnSynced);
        isStarting = true;
        startedAt = now;
        differences.clear();
    }
    return GetPlayer().IsInitialized();
}

void Bookkeeper::OnItemReceived(const ItemArgs& e) {
    if (latest.empty()) return;
    const AnalyticsItemReceivedData& record = *e.eventData;
    lastReason = record.GetReason() ? Engine::ToName(*record.GetReason()) : "no reason";
    goldByReasons[lastReason] += GetAmount(record, "goldCredit") - GetAmount(record, "goldDebit");
    if (!isStarting) latest.emplace_back(now, latest.back().second);
    for (auto each = isStarting ? latest.begin() : latest.end() - 1; each != latest.end(); ++each) Apply(record, each->second);
    CheckPrice(record);
    if (const std::string transaction = record.GetTransactionId().value_or(""); !transaction.empty()) {
        const auto [known, isNew] = deliveries[record.GetProductId().value_or("")].emplace(transaction, now);
        const bool wasSaved = known->second >= startedAt || known->second < startedAt - maxSavingTime;
        if (!isNew && wasSaved && !isReplaced) complain("a purchase was delivered twice: " + transaction);
        known->second = now;
    }
}

// Each paid purchase must have been delivered, unless the store still has open purchases.
void Bookkeeper::CheckPayments() {
    const auto* store = dynamic_cast<const Services::SimulatedStore*>(IStore::instance.get());
    if (!store || store->GetOpenCount() > 0) return;
    for (const auto& [product, count] : store->GetPaidCounts()) {
        const int delivered = static_cast<int>(deliveries[product].size());
        if (count != delivered) {
            complain(fmt::format("{} payments for {}, but {} deliveries", count, product, delivered));
        }
    }
}

void Bookkeeper::OnPurchaseCurrencyAttempting(const PaymentArgs& e) {
    const std::string product = e.eventData->GetProductId().value_or("");
    const IStore::Product* sold = IStore::instance->Find(product);
    const std::string price = sold ? fmt::format("{:.2f}", sold->metadata.localizedPrice) : "nothing";
    if (!HasSeen(price)) complain(fmt::format("the price {} of {} was never shown: {}", price, product, seen));
}

// Checks the state that another device would load from the backend. Skips the check if another device was the last to save there.
// Also skips the first sync after Accept(), because events of the loaded game may end right away and change the goods.
void Bookkeeper::OnSynced() {
    if (std::exchange(isAnswerDue, false)) return;
    Services::BackendStore store;
    const std::string phone = DataFramework::Get<PlayerIdHelper>()->GetPlayerId();
    const Services::Account& account = store.state.accounts.at(store.state.devices.at(phone));
    if (latest.empty() || lasting.empty() || account.lastIdentity != phone) return;
    UserProgress progress;
    UserConsumables consumables(progress);
    progress.SetFromJsonData(account.userData);
    consumables.SetFromJsonData(account.userData);

    Goods goods = consumables.GetCounts();
    const auto had = [&](const auto& each) {
        goods[GoodType::Heart] = each.second.at(GoodType::Heart);   // hearts aren't sent to the backend
        return each.second == goods;
    };
    if (std::ranges::none_of(GetSince(now - maxSyncTime, latest), had)) {
        complain(fmt::format("the backend has{} last report: {}", DescribeDifference(goods, latest.back().second),
                             lastReason));
    }
    Lasting kept = CountLasting(progress), has = CountLasting(GetPlayer().GetProgress());
    for (const auto& [name, count] : GetSince(now - maxSyncTime, lasting).front().second) {
        if (kept[name] >= count && kept[name] <= has[name]) continue;
        complain(fmt::format("{} are {} at the backend, and {} here", name, kept[name], has[name]));
    }
}

// Returns true if the player has seen the number. It may have been on the previous screen, because a payment can come late.
bool Bookkeeper::HasSeen(const std::string& number) const { return HasNumber(seen, number) || HasNumber(seenBefore, number); }

void Bookkeeper::CheckPrice(const AnalyticsItemReceivedData& record) {
    const int price = GetAmount(record, "goldDebit");
    if (price <= 0) return;
    if (!HasSeen(fmt::to_string(price)) && !HasSeen(Extension::StringExtensions::AsGoldString(price))) {
        complain(fmt::format("{} gold was paid for {}, but the screen never showed that price: {}", price, lastReason, seen));
    }
    for (const auto& [key, value] : record.GetDataDict()) {
        const bool isNothing = key.ends_with("Credit") && value.Get<int>() == 0;
        if (isNothing) complain(fmt::format("{} gold was paid for {}, but nothing was received: {}", price, lastReason, key));
    }
}

void Bookkeeper::CheckGoods() {
    const Goods has = GetPlayer().GetConsumables().GetCounts();
    const bool isAtStake = GetPlayer().GetConsumables().GetTempHeartToRemove();
    // When a level ends, the player may lose a heart without an analytics report.
    if (std::exchange(isHeartAtStake, isAtStake) && !isAtStake && !latest.empty()) {
        int& hearts = latest.back().second.at(GoodType::Heart);
        if (hearts == has.at(GoodType::Heart) + 1) --hearts;
    }
    if (!std::exchange(isReplaced, false)) {
        const auto isSame = [&](const auto& each) { return each.second == has; };
        const bool isKnown = isStarting && std::ranges::any_of(GetSince(startedAt - maxSavingTime, latest), isSame);
        if (!isKnown && !isSame(latest.back())) {
            complain(fmt::format("{}the player has{} last report: {}", isStarting ? "after a start " : "",
                                 DescribeDifference(has, latest.back().second), lastReason));
        }
    }
    isStarting = false;
    if (latest.empty() || latest.back().second != has) latest.emplace_back(now, has);
    if (const auto debt = std::ranges::find_if(has, [](const auto& each) { return each.second < 0; }); debt != has.end()) {
        complain(fmt::format("the player has {} {}; last report: {}", debt->second, Engine::ToName(debt->first), lastReason));
    }
    latest.erase(latest.begin(), GetSince(now - maxSyncTime, latest).begin());
}

void Bookkeeper::CheckLasting(bool isAfterStart) {
    Lasting has = CountLasting(GetPlayer().GetProgress());
    if (!lasting.empty()) {
        for (const auto& [name, count] :
             isAfterStart ? GetSince(startedAt - maxSavingTime, lasting).front().second : lasting.back().second) {
            if (has[name] < count) complain(fmt::format("{} were {}, and are {} now", name, count, has[name]));
        }
    }
    lasting.emplace_back(now, std::move(has));
    lasting.erase(lasting.begin(), GetSince(now - maxSyncTime, lasting).begin());
}

void Bookkeeper::CheckScreen() {
    const auto& popups = Popup::PopupManager::GetInstance();
    const UserConsumables& goods = GetPlayer().GetConsumables();
    std::erase_if(differences, [this](const auto& each) { return each.second.seen < now - 2 * lookInterval; });
    if (GoodsFlight::IsUnderWay() || Onlooker::IsAdSeen()) {
        quietSince = now;
        return;
    }

    for (const auto& bar : World::Get().FindComponents<InterfaceCurrency>()) {
        const auto* count = GetPlayer().GetConsumables().GetGoodSetting(bar->GetGoodType());
        // Goods may still be flying to the bar.
        const bool isOnItsWay = bar->GetOnHold() > 0 || bar->GetComponentInParent<Zuzivaz::PopupRewardsFly>();
        if (!count || isOnItsWay) continue;
        Compare(bar->GetObject().GetPath(), ReadText(*bar, "Bar/Amount"), fmt::to_string(count->GetValue()));
    }
    for (const auto& bar : World::Get().FindComponents<Zuzivaz::InterfaceHearts>()) {
        if (bar->GetOnHold(GoodType::Heart) > 0 || bar->GetOnHold(GoodType::UnlimitedHeart) > 0) continue;
        Compare(bar->GetObject().GetPath(), ReadText(*bar, "Bar/Heart/Amount"),
                goods.GetUnlimitedHeartsActive() ? "∞" : fmt::to_string(goods.GetHearts()));
    }
    for (const auto& powerUp : World::Get().FindComponents<Zuzivaz::PowerUpBase>()) {
        const auto& text = powerUp->GetComponent<Zuzivaz::PowerUpLook>()->amountText;
        const bool isSeen = text->GetObject().IsActive() && text->IsEnabled() && !popups.IsCovered();
        if (!isSeen || goods.GetHiddenAmount(powerUp->GetGoodType()) > 0) continue;
        Compare(powerUp->GetObject().GetPath(), text->GetText().substr(0, text->GetText().find('/')),
                Extension::StringExtensions::LimitAmountText(powerUp->GetAmount(), 99));
    }

    const auto map = World::Get().FindComponent<LevelMapBehaviour>();
    const auto& menu = BottomUi::GetInstance();
    const bool isMenu = map && menu && menu->GetObject().IsActive() && map->IsLevelMapReady() && !map->IsLocked() &&
                        !map->GetComponent<MapHighlights>()->IsHighlighting();   // highlighted levels hide the controls of the map
    // After a level of the tile-set event, the events page shows the result for a while.
    const bool isLevelEndShown = GetPlayer().GetProgress().GetTileSetEvent().IsInLevel();
    if (!isMenu || !popups.IsIdle() || FastForward::IsOffered() || isLevelEndShown) {
        quietSince = now;
        if (builtPage) builtPage->GetObject().Destroy();
        return;
    }
    for (const auto& level : map->GetLevelButtons()) {
        if (!level->GetData()) continue;
        LevelSetting& saved = level->GetLevelSetting();
        const std::string name = "level " + level->GetData()->worldLevelIndex.ToString();
        Compare(name, fmt::format("{} stars{}", CountActive(level->GetStarImages()), level->IsUnlocked() ? "" : ", locked"),
                fmt::format("{} stars{}", saved.GetStarCount(), saved.GetUnlocked() ? "" : ", locked"));
        const auto blueStars = level->GetBlueStarImages();
        if (!blueStars.empty()) {
            Compare(name + " in blue", fmt::to_string(CountActive(blueStars)),
                    fmt::to_string(std::min(3, GetScoreInCurrentTournament(saved, TournamentTypes::UserBlueStar))));
        }
    }
    if (!builtPage) BuildPage();
    if (now - quietSince < minQuietTime) return;
    quietSince = now;
    CheckPayments();
    ComparePage();
    CompareAnew(*map->GetMenuUi(), [&] {
        GetPlayer().ProgressChanged()({});
        GetPlayer().GetSettings().GetClubSettings().clubInfoUpdated();
        DataFramework::Get<Zuzivaz::FreeGoldAdManager>()->freeGoldAdStateChanged();
        for (const auto& button : World::Get().FindComponents<EventButton>(true)) button->UpdateUI();
        if (map->GetQuickStartButton()->IsShown()) map->UpdateQuickPlayButton();
    });
}

// The screen may be a little late. So this only reports differences that last longer than `maxDisplayDelay`.
void Bookkeeper::Compare(const std::string& place, const std::string& shown, const std::string& saved) {
    if (shown == saved) return;
    const std::string difference = shown + saved;
    Difference& known = differences[place];
    if (known.what != difference) known = {difference, now};
    known.seen = now;
    if (now - known.since < maxDisplayDelay) return;
    Complain(place, shown, saved);
    known.since = 1e9;
}

// Refreshes `thing`, and reports all texts that change, because they should have changed by themselves.
void Bookkeeper::CompareAnew(const Engine::Component& thing, const std::function<void()>& refresh) {
    const std::string page = BottomUi::GetInstance()->GetSelectedPage()->GetObject().GetPath();
    auto shown = Read(thing);
    refresh();
    auto saved = Read(thing);
    for (const auto& place : {shown, saved}) {
        for (const auto& [path, text] : place) {
            const bool isBesideScreen = path.find("/Pages/") != path.npos && !path.starts_with(page);
            // These texts may change at any time: the shop rebuilds its cards one by one, and the other pages show other players.
            constexpr std::string_view ignored[] = {"/Pages/Store/", "/Pages/Club/", "/Pages/Ranking/"};
            if (isBesideScreen || std::ranges::any_of(ignored, [&](auto each) { return path.find(each) != path.npos; })) continue;
            if (shown[path] != saved[path]) Complain(path, shown[path], saved[path]);
            shown[path] = saved[path];
        }
    }
}

// Builds a hidden copy of the visible page. ComparePage() uses the copy to find texts that the visible page hasn't updated.
void Bookkeeper::BuildPage() {
    const auto page = BottomUi::GetInstance()->GetSelectedPage();
    const auto original = Engine::Templates::Get("MainMenu").Find("Pages/" + page->GetName());
    constexpr std::string_view ignored[] = {"Map", "Ranking"};   // the map is too large, and the ranking shows other players
    if (std::ranges::count(ignored, page->GetName()) > 0) return;
    auto& built = Engine::SceneObject::Instantiate(*original, page->GetTransform().GetParent());
    built.GetTransform().SetSiblingIndex(0);
    built.GetComponent<Engine::CanvasGroup>()->blocksRaycasts = false;
    builtPage = built.GetComponent<UIPageBase>();
    builtPage->SetShown(false);
    quietSince = now;   // delays ComparePage() until the copy has loaded its data
}

void Bookkeeper::ComparePage() {
    const auto page = BottomUi::GetInstance()->GetSelectedPage();
    if (builtPage && builtPage->GetName() == page->GetName()) {
        const auto more = builtPage->GetComponentInChildren<Purchasable::ExpandButton>();
        if (more && !page->GetComponentInChildren<Purchasable::ExpandButton>()) {
            more->GetComponentInChildren<Engine::Button>()->clicked();
        }
        if (const auto clubs = builtPage->GetComponent<ClubPageZuzivaz>()) OpenLike(*page, *clubs);
        auto shown = ReadPage(*page), anew = ReadPage(*builtPage);
        for (const auto& [path, text] : anew) shown.try_emplace(path);
        for (const auto& [path, text] : shown) {
            const bool isLegalText = path.find("/ShopLegal") != path.npos;   // its place depends on whether the list is expanded
            if (text != anew[path] && !isLegalText) Complain(path, text, anew[path]);
        }
    }
    if (builtPage) builtPage->GetObject().Destroy();
}

// Takes three tours through the game: two before a restart, and one after it. The last two must show the same. The first tour only
// removes the badges of new things, and opens each popup once, because popups may look different the first time.
void Bookkeeper::CompareWithFreshGame(const std::function<void()>& start, const Tour::Choose& choose) {
    using namespace std::chrono_literals;
    if (builtPage) builtPage->GetObject().Destroy();
    if (!Tour::CloseNews()) return;
    Tour{choose};
    const SavedGame game;
    const Engine::UtcTime begin = Engine::Clock::GetUtc();
    const auto getSecondsUntil = [](Engine::UtcTime time) {
        return std::chrono::duration<double>(time - Engine::Clock::GetUtc()).count();
    };
    const auto walk = [&] {
        Tour::PutAway(getSecondsUntil(begin + 3min));
        Tour::CloseNews();   // while the game was put away, a new configuration may have arrived and opened popups
        Engine::Clock::Advance(getSecondsUntil(begin + 5min));   // so that both games show the same times
        return Tour(choose);
    };
    const Tour longRunningGame = walk();
    EndGame();
    game.Restore();
    Engine::Clock::Stop(begin);
    Accept();
    start();
    if (!Tour::CloseNews()) return;
    const Tour restartedGame = walk();
    ComplainOfSight("the game (here) looks different after a restart (there)", longRunningGame.Compare(restartedGame));
    Accept();
}

void Bookkeeper::Complain(const std::string& place, const std::string& shown, const std::string& saved) {
    complain(fmt::format("{} shows \"{}\" instead of \"{}\"", place, shown, saved));
}

void Bookkeeper::ComplainOfSight(const char* what, const std::vector<std::string>& differences) {
    if (!differences.empty()) complain(fmt::format("{}:\n{}\n", what, fmt::join(differences, "\n")));
}

}  // namespace Corvex
