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
#include "game/widgets/input/Haste.h"
#include "game/words/UsualCity.h"
#include "services/backend/BackendState.h"
#include "services/store/StoreWithin.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Engine::World;

namespace {

constexpr double longestSaving = 0.6;   // seconds: what a kill may lose
constexpr double longestSync = 21;      // since the state was sent that the backend has taken
constexpr double betweenLooks = 0.25;   // at the screen
constexpr double patience = 8;          // until the screen says what is saved
constexpr double shortestQuiet = 2;     // of the map: then nothing is on its way

int GetAmount(const AnalyticsItemReceivedData& record, std::string_view key) {
    const AnalyticsValue* value = record.GetDataDict().Find(fmt::format("itemReceived.{}", key));
    return value ? value->Get<int>().value_or(0) : 0;
}

// What the record says, in the order in which the player's goods were changed.
void Apply(const AnalyticsItemReceivedData& record, UserConsumables::Goods& goods) {
    const UserConsumables& player = GetPlayer().GetConsumables();
    for (const bool isCredit : {false, true}) {
        for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) {
            const int amount = GetAmount(record, Extension::StringExtensions::ToCamelCase(name) + (isCredit ? "Credit" : "Debit"));
            if (amount == 0) continue;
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

// All that can be read there, by its place.
std::map<std::string, std::string> Read(const Engine::Component& thing) {
    std::map<std::string, std::string> all;
    for (const auto& text : thing.GetComponentsInChildren<Engine::Text>()) {
        all[text->GetObject().GetPath()] += text->GetText() + ' ';
    }
    return all;
}

// But for what is hidden, and the tabs of clubs: what others say there, and what he has chosen, sorted and typed.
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
        const bool isSeen = text->GetAlpha() > 0;   // a badge keeps its last number
        if (isSeen && isRead(&text->GetObject())) all[text->GetObject().GetPath()] += text->GetText() + ' ';
    }
    return all;
}

// Clubs are shown to a visitor: here as he has them, inside or not, with the tab that he has chosen.
void OpenLike(const UIPageBase& page, ClubPageZuzivaz& clubs) {
    clubs.OnScreenScrolledIn();
    const bool isInside = page.GetComponentInChildren<Zuzivaz::ClubPage>()->GetComponent<Engine::CanvasGroup>()->alpha > 0;
    if (isInside) clubs.OnGoToClubsButtonClicked();
    const auto chosen = page.GetComponentsInChildren<Engine::Toggle>(true),
               same = clubs.GetComponentsInChildren<Engine::Toggle>(true);
    for (std::size_t i = 0; i < chosen.size(); ++i) {
        if (chosen[i]->IsOn()) same[i]->SetOn(true);
    }
    GetPlayer().GetSettings().GetClubSettings().clubInfoUpdated();   // both tell who is online now
}

std::string ReadText(const Engine::Component& thing, std::string_view path) {
    const auto object = thing.GetObject().Find(path);
    const auto text = object ? object->GetComponent<Engine::Text>() : nullptr;
    return text ? text->GetText() : "";
}

// All that he sees beside what he touches.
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

// What never gets less.
std::map<std::string, int> CountLasting(UserProgress& progress) {
    std::map<std::string, int> has = {
        {"the level", progress.GetMaxWorld() * UsualCity::levels + progress.GetMaxLevel()},   // also while a clock hides its city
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

// What has held since then, if there is anything.
auto Since(double moment, auto& history) {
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
    // Some things look at the clock once a second.
    if (std::abs(std::exchange(clockAhead, difference) - difference) > 1) quietSince = now;
    for (const Engine::Touch& touch : Engine::Input::GetTouches()) {
        const auto touched = touch.id == 0 && touch.phase == Engine::TouchPhase::Began ? Engine::Input::GetPressed() : nullptr;
        if (touched) seenBefore = std::exchange(seen, ReadScreen(*touched));
    }
    if (!Follow()) return;
    ComplainOfSight("the board isn't as it was", boards.Look(passed));
    const bool isFirstLook = isStarting;
    CheckGoods();
    if (now < nextLook && !isFirstLook) return;
    nextLook = now + betweenLooks;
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
    told = record.GetReason() ? Engine::ToName(*record.GetReason()) : "no reason";
    goldByReasons[told] += GetAmount(record, "goldCredit") - GetAmount(record, "goldDebit");
    if (!isStarting) latest.emplace_back(now, latest.back().second);
    for (auto each = isStarting ? latest.begin() : latest.end() - 1; each != latest.end(); ++each) Apply(record, each->second);
    CheckPrice(record);
    if (const std::string transaction = record.GetTransactionId().value_or(""); !transaction.empty()) {
        const auto [known, isNew] = deliveries[record.GetProductId().value_or("")].emplace(transaction, now);
        const bool wasSaved = known->second >= startedAt || known->second < startedAt - longestSaving;
        if (!isNew && wasSaved && !isReplaced) complain("he gets what he has paid for a second time: " + transaction);
        known->second = now;
    }
}

// What the store has been paid, he has; unless it has something to tell yet.
void Bookkeeper::CheckPayments() {
    const auto* store = dynamic_cast<const Services::StoreWithin*>(IStore::instance.get());
    if (!store || store->GetOpenCount() > 0) return;
    for (const auto& [product, count] : store->GetPaidCounts()) {
        const int delivered = static_cast<int>(deliveries[product].size());
        if (count != delivered) {
            complain(fmt::format("he has paid {} times for {}, and got it {} times", count, product, delivered));
        }
    }
}

void Bookkeeper::OnPurchaseCurrencyAttempting(const PaymentArgs& e) {
    const std::string product = e.eventData->GetProductId().value_or("");
    const IStore::Product* sold = IStore::instance->Find(product);
    const std::string price = sold ? fmt::format("{:.2f}", sold->metadata.localizedPrice) : "nothing";
    if (!HasSeen(price)) complain(fmt::format("the store takes {} for {}, and he saw no such price: {}", price, product, seen));
}

// What he would find on his next phone. Another one may have written since. What ends at once in the game that he has
// chosen is told after his choice.
void Bookkeeper::OnSynced() {
    if (std::exchange(isAnswerDue, false)) return;
    Services::BackendStore store;
    const auto turn = store.Open();
    const std::string phone = DataFramework::Get<PlayerIdHelper>()->GetPlayerId();
    const Services::Account& account = store.state.accounts.at(store.state.devices.at(phone));
    if (latest.empty() || lasting.empty() || account.lastIdentity != phone) return;
    UserProgress progress;
    UserConsumables consumables(progress);
    progress.SetFromJsonData(account.userData);
    consumables.SetFromJsonData(account.userData);

    Goods goods = consumables.GetCounts();
    const auto had = [&](const auto& each) {
        goods[GoodType::Heart] = each.second.at(GoodType::Heart);   // lives stay on the phone
        return each.second == goods;
    };
    if (std::ranges::none_of(Since(now - longestSync, latest), had)) {
        complain(fmt::format("the backend has{} the latest report was of {}", DescribeDifference(goods, latest.back().second),
                             told));
    }
    Lasting kept = CountLasting(progress), has = CountLasting(GetPlayer().GetProgress());
    for (const auto& [name, count] : Since(now - longestSync, lasting).front().second) {
        if (kept[name] >= count && kept[name] <= has[name]) continue;
        complain(fmt::format("{} are {} at the backend, and {} here", name, kept[name], has[name]));
    }
}

// He may have gone on before he pays.
bool Bookkeeper::HasSeen(const std::string& number) const { return HasNumber(seen, number) || HasNumber(seenBefore, number); }

void Bookkeeper::CheckPrice(const AnalyticsItemReceivedData& record) {
    const int price = GetAmount(record, "goldDebit");
    if (price <= 0) return;
    if (!HasSeen(fmt::to_string(price)) && !HasSeen(Extension::StringExtensions::AsGoldString(price))) {
        complain(fmt::format("he pays {} gold for {}, and saw no such price: {}", price, told, seen));
    }
    for (const auto& [key, value] : record.GetDataDict()) {
        const bool isNothing = key.ends_with("Credit") && value.Get<int>() == 0;
        if (isNothing) complain(fmt::format("he pays {} gold for {}, and gets nothing: {}", price, told, key));
    }
}

void Bookkeeper::CheckGoods() {
    const Goods has = GetPlayer().GetConsumables().GetCounts();
    const bool isAtStake = GetPlayer().GetConsumables().GetTempHeartToRemove();
    if (std::exchange(isHeartAtStake, isAtStake) && !isAtStake && !latest.empty()) {   // the level's end tells whether it is lost
        int& hearts = latest.back().second.at(GoodType::Heart);
        if (hearts == has.at(GoodType::Heart) + 1) --hearts;
    }
    if (!std::exchange(isReplaced, false)) {
        const auto isSame = [&](const auto& each) { return each.second == has; };
        const bool isKnown = isStarting && std::ranges::any_of(Since(startedAt - longestSaving, latest), isSame);
        if (!isKnown && !isSame(latest.back())) {
            complain(fmt::format("{}he has{} the latest report was of {}", isStarting ? "after a start " : "",
                                 DescribeDifference(has, latest.back().second), told));
        }
    }
    isStarting = false;
    if (latest.empty() || latest.back().second != has) latest.emplace_back(now, has);
    if (const auto debt = std::ranges::find_if(has, [](const auto& each) { return each.second < 0; }); debt != has.end()) {
        complain(fmt::format("he has {} {}; the latest report was of {}", debt->second, Engine::ToName(debt->first), told));
    }
    latest.erase(latest.begin(), Since(now - longestSync, latest).begin());
}

void Bookkeeper::CheckLasting(bool isAfterStart) {
    Lasting has = CountLasting(GetPlayer().GetProgress());
    if (!lasting.empty()) {
        for (const auto& [name, count] :
             isAfterStart ? Since(startedAt - longestSaving, lasting).front().second : lasting.back().second) {
            if (has[name] < count) complain(fmt::format("{} were {}, and are {} now", name, count, has[name]));
        }
    }
    lasting.emplace_back(now, std::move(has));
    lasting.erase(lasting.begin(), Since(now - longestSync, lasting).begin());
}

void Bookkeeper::CheckScreen() {
    const auto& popups = Popup::PopupManager::GetInstance();
    const UserConsumables& goods = GetPlayer().GetConsumables();
    std::erase_if(differences, [this](const auto& each) { return each.second.seen < now - 2 * betweenLooks; });
    if (GoodsFlight::IsUnderWay() || Onlooker::IsAdSeen()) {
        quietSince = now;
        return;
    }

    for (const auto& bar : World::Get().FindComponents<InterfaceCurrency>()) {
        const auto* count = GetPlayer().GetConsumables().GetGoodSetting(bar->GetGoodType());
        const bool isOnItsWay = bar->GetOnHold() > 0 || bar->GetComponentInParent<Zuzivaz::PopupRewardsFly>();   // of the icons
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
        if (!isSeen || goods.GetGoodOnHold(powerUp->GetGoodType()) > 0) continue;
        Compare(powerUp->GetObject().GetPath(), text->GetText().substr(0, text->GetText().find('/')),
                Extension::StringExtensions::LimitAmountText(powerUp->GetAmount(), 99));
    }

    const auto map = World::Get().FindComponent<LevelMapBehaviour>();
    const auto& menu = BottomUi::GetInstance();
    const bool isMenu = map && menu && menu->GetObject().IsActive() && map->IsLevelMapReady() && !map->IsLocked() &&
                        !map->GetComponent<MapHighlights>()->IsHighlighting();   // its controls are away then
    const bool isLevelEndShown = GetPlayer().GetProgress().GetTileSetEvent().IsInLevel();   // by its event, whose page waits for it
    if (!isMenu || !popups.IsQuiet() || Haste::IsOffered() || isLevelEndShown) {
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
                    fmt::to_string(std::min(3, GetRunningScore(saved, TournamentTypes::UserBlueStar))));
        }
    }
    if (!builtPage) BuildPage();
    if (now - quietSince < shortestQuiet) return;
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

// It may say so a little later.
void Bookkeeper::Compare(const std::string& place, const std::string& shown, const std::string& saved) {
    if (shown == saved) return;
    const std::string difference = shown + saved;
    Difference& known = differences[place];
    if (known.what != difference) known = {difference, now};
    known.seen = now;
    if (now - known.since < patience) return;
    Complain(place, shown, saved);
    known.since = 1e9;
}

// It has to say so by itself, not only when it is told to look again.
void Bookkeeper::CompareAnew(const Engine::Component& thing, const std::function<void()>& refresh) {
    const std::string page = BottomUi::GetInstance()->GetSelectedPage()->GetObject().GetPath();
    auto shown = Read(thing);
    refresh();
    auto saved = Read(thing);
    for (const auto& place : {shown, saved}) {
        for (const auto& [path, text] : place) {
            const bool isBesideScreen = path.find("/Pages/") != path.npos && !path.starts_with(page);
            // The shop lays itself out anew, card by card; clubs and rankings tell of others, whose time goes on.
            constexpr std::string_view ownTime[] = {"/Pages/Store/", "/Pages/Club/", "/Pages/Ranking/"};
            if (isBesideScreen || std::ranges::any_of(ownTime, [&](auto each) { return path.find(each) != path.npos; })) continue;
            if (shown[path] != saved[path]) Complain(path, shown[path], saved[path]);
            shown[path] = saved[path];
        }
    }
}

// What has changed since the page in view was built, it may not have heard.
void Bookkeeper::BuildPage() {
    const auto page = BottomUi::GetInstance()->GetSelectedPage();
    const auto original = Engine::Templates::Get("MainMenu").Find("Pages/" + page->GetName());
    constexpr std::string_view ownTime[] = {"Map", "Ranking"};   // the one is a whole city, the other tells of others
    if (std::ranges::count(ownTime, page->GetName()) > 0) return;
    auto& built = Engine::SceneObject::Instantiate(*original, page->GetTransform().GetParent());
    built.GetTransform().SetSiblingIndex(0);
    built.GetComponent<Engine::CanvasGroup>()->blocksRaycasts = false;
    builtPage = built.GetComponent<UIPageBase>();
    builtPage->SetShown(false);
    quietSince = now;   // it begins in the next frame, and asks for what it shows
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
            const bool isLegalText = path.find("/ShopLegal") != path.npos;   // which stands where he has opened the list
            if (text != anew[path] && !isLegalText) Complain(path, text, anew[path]);
        }
    }
    if (builtPage) builtPage->GetObject().Destroy();
}

// He has been everywhere before: what is new is marked until then, and a popup may have kept something of the first time.
void Bookkeeper::CompareWithFreshGame(const std::function<void()>& start, const Tour::Choose& choose) {
    using namespace std::chrono_literals;
    if (builtPage) builtPage->GetObject().Destroy();
    if (!Tour::Rest()) return;
    Tour{choose};
    const SavedGame game;
    const Engine::UtcTime begin = Engine::Clock::GetUtc();
    const auto getSecondsUntil = [](Engine::UtcTime time) { return std::chrono::duration<double>(time - Engine::Clock::GetUtc()).count(); };
    const auto walk = [&] {
        Tour::PutAway(getSecondsUntil(begin + 3min));
        Tour::Rest();   // a new configuration may have come
        Engine::Clock::Advance(getSecondsUntil(begin + 5min));   // all clocks show the same
        return Tour(choose);
    };
    const Tour his = walk();
    EndGame();
    game.Restore();
    Engine::Clock::Stop(begin);
    Accept();
    start();
    if (!Tour::Rest()) return;
    ComplainOfSight("a fresh game looks different", his.Compare(walk()));
    Accept();
}

void Bookkeeper::Complain(const std::string& place, const std::string& shown, const std::string& saved) {
    complain(fmt::format("{} shows \"{}\", and it is \"{}\"", place, shown, saved));
}

void Bookkeeper::ComplainOfSight(const char* what, const std::vector<std::string>& differences) {
    if (!differences.empty()) complain(fmt::format("{}:\n{}\n", what, fmt::join(differences, "\n")));
}

}  // namespace Corvex
