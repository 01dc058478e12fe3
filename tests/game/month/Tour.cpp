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
#include "game/widgets/input/FastForward.h"

namespace Corvex {

using Engine::World;
using Popup::PopupManager;

namespace {

constexpr double maxNewsTime = 120, minRestTime = 2, stepInterval = 1, maxAnswerTime = 10;   // seconds
constexpr int maxSteps = 5;   // if the map isn't reached after this many steps back, something must be waiting for an answer

Engine::Handle<LevelMapBehaviour> FindMap() { return World::Get().FindComponent<LevelMapBehaviour>(); }

// Returns true if the player is on the map of their city, and nothing else is open or about to open.
bool IsAtHome() {
    if (PopupManager::IsNull() || DataFramework::IsNull() || !BottomUi::GetInstance()) return false;
    if (!Attention::IfPlayerIsFree() || WorldMapMenu::IsActive() || FastForward::IsOffered() ||
        !BottomUi::GetInstance()->IsSelected<PageMaps>()) {
        return false;
    }
    const auto map = FindMap();
    return map && map->IsLevelMapReady() && map->IsActivated() && !map->IsLocked() && map->IsCurrentWorld() &&
           !map->GetComponent<MapVisits>()->IsVisited() && !map->GetComponent<MapHighlights>()->IsHighlighting();
}

void TapPage(int index) { Play::Tap(BottomUi::GetInstance()->GetElements()[index]->GetButton()->GetTransform()); }

// Goes one step back towards the map. Returns false if that isn't possible.
bool GoBack() {
    const auto& bar = BottomUi::GetInstance();
    if (PopupManager::IsNull() || !bar || PopupManager::IsAnimating() || FTUEManager::GetInstance()->IsRunning()) return false;
    const auto map = FindMap();
    const bool isHighlighting = map && map->GetComponent<MapHighlights>()->IsHighlighting();
    if (!PopupManager::GetInstance().IsClear() || isHighlighting) return Engine::Input::PressBack(), true;
    if (!bar->GetObject().IsActive() || !PopupManager::GetInstance().IsIdle()) return false;
    if (!bar->IsSelected<PageMaps>()) return TapPage(bar->GetIndex<PageMaps>()), true;
    const auto sign =
        WorldMapMenu::IsActive()
            ? WorldMapMenu::GetInstance()->GetCitySign(GetPlayer().GetProgress().GetCurrentWorld().GetWorldId())
            : nullptr;
    const auto world = !sign && map && !map->IsCurrentWorld()
                           ? Play::Find("MainMenu/Pages/Map/LevelMap/Controls/Left/World/Look")
                           : nullptr;
    if (sign) Play::Tap(sign->GetTransform());
    if (world) Play::Tap(world->GetTransform());
    return sign || world;
}

// Returns to the map. Closes everything that opens on the way, and declines it if possible.
bool GoHome() {
    Player player([] {});
    player.tell = [](const std::string&) {};
    player.startsLevels = false;
    player.playsOn = [] { return false; };
    double home = 0, nextStep = 0;
    int steps = 0;
    for (double time = 0; time < maxNewsTime && home < minRestTime; time += Play::frame) {
        Play::Step();
        home = IsAtHome() ? home + Play::frame : 0;
        if (home > 0 || time > nextStep + maxAnswerTime) steps = 0;
        if (home > 0 || time < nextStep) continue;
        if (steps < maxSteps && GoBack()) {
            ++steps;
            nextStep = time + stepInterval;
        } else {
            player.Update();
        }
    }
    Engine::Random::Seed(1);   // so that popups draw the same random contents in both games
    return home >= minRestTime;
}

// Returns the saved state, except for values that tell when or how often something was shown.
std::map<std::string, std::string> ReadSaved() {
    constexpr std::string_view endings[] = {"At", "Timestamp", "impressionId", "Seen", "ShowsAmount"};
    std::map<std::string, std::string> saved;
    const Engine::Json all = Setting<>::MergeSettingsToJsonDataLocally(GetPlayer().GetSavedTrees()).flatten();
    for (const auto& [key, value] : all.items()) {
        const bool isTime = std::ranges::any_of(endings, [&](std::string_view ending) { return key.ends_with(ending); });
        if (!value.is_null() && !isTime) saved[key] = value.dump();
    }
    // Use the language that is visible. A newly selected language isn't visible before the next start.
    saved["language"] = DataFramework::Get<LocalizationInitializer>()->GetCurrentLanguageCode();
    return saved;
}

// Returns true for things that may differ between two games with the same state: random contents of popups, activity in the club,
// selected boosters, and data about other players that is only requested at startup.
bool IsByChance(const std::string& difference) {
    constexpr std::string_view places[] = {"/Boosters/Video",      "/Boosters/Slots/", "/Floor/Lit", "/Tower/Clouds/",
                                           "/Elements/Club/Count", "/Chat/View/Feed/", "/InboxRow/",
                                           "/InterfaceFBItem/"};
    return std::ranges::any_of(places, [&](std::string_view place) { return difference.find(place) != difference.npos; });
}

}  // namespace

// Some popups only open when the game resumes. So this leaves and resumes the game until nothing opens any more.
bool Tour::CloseNews() {
    int opened = 0;
    const auto token = PopupManager::firstPopupOpening.Add([&] { ++opened; });
    bool isHome = GoHome();
    // Opens a new city pass now. The game itself only does that after a level and at the start, so only the restarted game would
    // show it.
    const auto pass = DataFramework::Find<BattlePassManager>();
    if (isHome) CommandLibrary::Commands::RunOn(pass->CheckNewBattlePass(), PopupManager::GetInstance());
    for (int rounds = 0; isHome && rounds < 10; ++rounds) {
        opened = 0;
        PutAway(0);
        isHome = GoHome();
        if (opened == 0) break;
    }
    PopupManager::firstPopupOpening.Remove(token);
    return isHome;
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
    if (const auto menu = map->GetMenuUi()) menu->GetSettings()->CloseOptions();
    for (const auto& friends : World::Get().FindComponents<MaxFriendsComponent>()) friends->FoldInstantly();
    const int furthestLevel = std::max(0, GetPlayer().GetProgress().GetMaxLevel());
    if (!map->IsLanternFestival()) map->GetComponent<MapScroll>()->FocusViewInstantly(furthestLevel);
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

// Reports all differences if both games have the same saved state. Otherwise, a popup has opened in only one of the games, and many
// differences are expected. Then this only reports things that the first game shows on the map and the restarted game doesn't.
std::vector<std::string> Tour::Compare(const Tour& restarted) const {
    // If a purchase arrived during the restart, only one of the games shows ads. Then there is no point in comparing them.
    if (saved.contains("/isPayer") != restarted.saved.contains("/isPayer")) return {};
    const bool isSame = saved == restarted.saved;
    std::vector<std::string> differences;
    for (std::size_t i = 0; i < std::min(stops.size(), restarted.stops.size()); ++i) {
        const Stop &here = stops[i], &there = restarted.stops[i];
        if (here.name != there.name || here.popups != there.popups) {
            if (isSame) {
                differences.push_back(fmt::format("{} has the popups [{}] here; {} has [{}] there", here.name, here.popups,
                                                  there.name, there.popups));
            }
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
