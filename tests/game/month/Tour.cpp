#include "game/month/Tour.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "game/Play.h"
#include "game/Player.h"
#include "game/device/LocalizationInitializer.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapHighlights.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapVisits.h"
#include "game/maps/friends/MaxFriendsComponent.h"
#include "game/maps/world/GenericSign.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/Haste.h"

namespace Corvex {

using Engine::World;
using Popup::PopupManager;

namespace {

constexpr double longestNews = 120, shortestRest = 2, betweenSteps = 1, longestAnswer = 10;   // seconds
constexpr int mostSteps = 5;   // back out of one thing; then it wants an answer

Engine::Handle<LevelMapBehaviour> FindMap() { return World::Get().FindComponent<LevelMapBehaviour>(); }

// On the map of his city, and nothing wants him.
bool IsAtHome() {
    if (PopupManager::IsNull() || DataFramework::IsNull() || !BottomUi::GetInstance()) return false;
    if (!Attention::Ask() || WorldMapMenu::IsActive() || Haste::IsOffered() || !BottomUi::GetInstance()->IsSelected<PageMaps>()) return false;
    const auto map = FindMap();
    return map && map->IsLevelMapReady() && map->IsActivated() && !map->IsLocked() && map->IsCurrentWorld() &&
           !map->GetComponent<MapVisits>()->IsVisited() && !map->GetComponent<MapHighlights>()->IsHighlighting();
}

void TapPage(int index) { Play::Tap(BottomUi::GetInstance()->GetElements()[index]->GetButton()->GetTransform()); }

// One step back from what he has opened, if there is one.
bool GoBack() {
    const auto& bar = BottomUi::GetInstance();
    if (PopupManager::IsNull() || !bar || PopupManager::IsAnimating() || FTUEManager::GetInstance()->IsRunning()) return false;
    const auto map = FindMap();
    const bool isMarked = map && map->GetComponent<MapHighlights>()->IsHighlighting();
    if (!PopupManager::GetInstance().IsClear() || isMarked) return Engine::Input::PressBack(), true;
    if (!bar->GetObject().IsActive() || !PopupManager::GetInstance().IsQuiet()) return false;
    if (!bar->IsSelected<PageMaps>()) return TapPage(bar->GetIndex<PageMaps>()), true;
    const auto sign = WorldMapMenu::IsActive() ? WorldMapMenu::GetInstance()->GetCitySign(GetPlayer().GetProgress().GetCurrentWorld().GetWorldId()) : nullptr;
    const auto world = !sign && map && !map->IsCurrentWorld() ? Play::Find("MainMenu/Pages/Map/LevelMap/Controls/Left/World/Look") : nullptr;
    if (sign) Play::Tap(sign->GetTransform());
    if (world) Play::Tap(world->GetTransform());
    return sign || world;
}

// He goes there, reads what comes on the way, and says no to it if he can.
bool GoHome() {
    Player player([] {});
    player.tell = [](const std::string&) {};
    player.startsLevels = false;
    player.playsOn = [] { return false; };
    double home = 0, nextStep = 0;
    int steps = 0;
    for (double time = 0; time < longestNews && home < shortestRest; time += Play::frame) {
        Play::Step();
        home = IsAtHome() ? home + Play::frame : 0;
        if (home > 0 || time > nextStep + longestAnswer) steps = 0;
        if (home > 0 || time < nextStep) continue;
        if (steps < mostSteps && GoBack()) {
            ++steps;
            nextStep = time + betweenSteps;
        } else {
            player.Update();
        }
    }
    Engine::Random::Seed(1);   // for what he opens now
    return home >= shortestRest;
}

// Without what says when or how often he saw something.
std::map<std::string, std::string> ReadSaved() {
    constexpr std::string_view endings[] = {"At", "Timestamp", "impressionId", "Seen", "ShowsAmount"};
    std::map<std::string, std::string> saved;
    const Engine::Json all = Setting<>::MergeSettingsToJsonDataLocally(GetPlayer().GetSavedTrees()).flatten();
    for (const auto& [key, value] : all.items()) {
        const bool isTime = std::ranges::any_of(endings, [&](std::string_view ending) { return key.ends_with(ending); });
        if (!value.is_null() && !isTime) saved[key] = value.dump();
    }
    saved["language"] = DataFramework::Get<LocalizationInitializer>()->GetCurrentLanguageCode();   // another one comes with the next start
    return saved;
}

// What is drawn by lot each time when he opens the popup; what his club does meanwhile; boosters that he has chosen. Letters stay as
// they came, until the next start asks for them anew: friends have names by then, or none any more, and late points have brought a
// better prize. Nor are strangers asked again how they did in a level.
bool IsByChance(const std::string& difference) {
    constexpr std::string_view places[] = {"/Boosters/Video",      "/Boosters/Slots/", "/Floor/Lit", "/Tower/Clouds/",
                                           "/Elements/Club/Count", "/Chat/View/Feed/", "/InboxRow/",
                                           "/InterfaceFBItem/"};
    return std::ranges::any_of(places, [&](std::string_view place) { return difference.find(place) != difference.npos; });
}

}  // namespace

// Some news comes only when he is back in the game.
bool Tour::Rest() {
    int opened = 0;
    const auto token = PopupManager::firstPopupOpening.Add([&] { ++opened; });
    bool rests = GoHome();
    const auto pass = DataFramework::Find<BattlePassManager>();   // a new one would wait for his next level
    if (rests) CommandLibrary::Commands::RunOn(pass->CheckNewBattlePass(), PopupManager::GetInstance());
    for (int rounds = 0; rests && rounds < 10; ++rounds) {
        opened = 0;
        PutAway(0);
        rests = GoHome();
        if (opened == 0) break;
    }
    PopupManager::firstPopupOpening.Remove(token);
    return rests;
}

void Tour::PutAway(double seconds) {
    World::Get().SetFocus(false);
    World::Get().SetPaused(true);
    Engine::Clock::Advance(seconds);
    World::Get().SetPaused(false);
    World::Get().SetFocus(true);
}

Tour::Tour(const Choose& choose) {
    if (!GoHome()) return;
    saved = ReadSaved();
    const auto map = FindMap();
    if (const auto menu = map->GetMenuUi()) menu->GetSettings()->SetSettingsVisibilityNoSound(false);
    for (const auto& friends : World::Get().FindComponents<MaxFriendsComponent>()) friends->InstantFoldIn();
    if (!map->IsEOC()) map->GetComponent<MapScroll>()->FocusViewInstantly(std::max(0, GetPlayer().GetProgress().GetMaxLevel()));
    See("the map", 1);
    SeePages(choose);
    SeePopups(choose);
}

void Tour::See(std::string name, double pause) {
    Play::For(pause);
    Stop stop{std::move(name), PopupManager::GetInstance().GetStackedPopupNames(), {}};
    for (int i = 0; i < 40; ++i) {
        Play::For(3 * Play::frame);
        stop.sight.Look();
    }
    stops.push_back(std::move(stop));
}

void Tour::SeePages(const Choose& choose) {
    const auto& bar = BottomUi::GetInstance();
    for (int i = 0; i < static_cast<int>(bar->GetElements().size()); ++i) {
        if (i == bar->GetIndex<PageMaps>() || !choose(bar->GetElements()[i]->GetName())) continue;
        TapPage(i);
        const std::string name(bar->GetSelectedPage()->GetTypeName());
        See(name, 5);
        auto lists = bar->GetSelectedPage()->GetComponentsInChildren<Engine::ScrollView>();
        std::erase_if(lists, [](const auto& list) { return !list->isVertical || !list->content; });
        for (const auto& list : lists) list->SetNormalizedPosition({0, 0});
        See("the end of " + name, 1);
        for (const auto& list : lists) {
            if (list) list->SetNormalizedPosition({0, 1});
        }
        if (!GoHome()) return;
    }
}

void Tour::SeePopups(const Choose& choose) {
    std::vector<std::string> paths;
    for (const auto& each : World::Get().FindComponents<Engine::Button>()) {
        const std::string path = each->GetObject().GetPath();
        const auto has = [&](std::string_view part) { return path.find(part) != path.npos; };
        const bool isOnMap = has("LevelMap/Controls/") || has("MainMenu/Controls/Top");
        const bool leadsAway = has("Video") || has("Connect") || has("Friends"), isGift = has("Landmark");
        if (isOnMap && !leadsAway && !isGift && choose(path) && Play::FindTouchPoint(*each)) paths.push_back(path);
    }
    std::ranges::sort(paths);
    for (const std::string& path : paths) {
        const auto button = World::Get().Find(path);
        const auto place = button && button->IsActive() ? Play::FindTouchPoint(button->GetTransform()) : std::nullopt;
        if (!place) continue;
        Engine::Input::Tap(*place);
        See("after a tap on " + path, 4);
        if (!GoHome()) return;
    }
}

// Where the other game has had news, much stands elsewhere: then only what is left over on the map counts.
std::vector<std::string> Tour::Compare(const Tour& anew) const {
    if (saved.contains("/isPayer") != anew.saved.contains("/isPayer")) return {};   // his purchase came with the start, and there are no ads
    const bool isSame = saved == anew.saved;
    std::vector<std::string> differences;
    for (std::size_t i = 0; i < std::min(stops.size(), anew.stops.size()); ++i) {
        const Stop &here = stops[i], &there = anew.stops[i];
        if (here.name != there.name || here.popups != there.popups) {
            if (isSame) differences.push_back(fmt::format("{} shows [{}], anew {} [{}]", here.name, here.popups, there.name, there.popups));
            break;
        }
        for (const std::string& each : here.sight.Compare(there.sight)) {
            const bool isLeftover = i == 0 && each.starts_with("only here");
            if ((isSame || isLeftover) && !IsByChance(each)) differences.push_back(here.name + ": " + each);
        }
    }
    return differences;
}

}  // namespace Corvex
