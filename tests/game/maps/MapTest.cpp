#include "game/maps/MapTest.h"

#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapVisits.h"
#include "game/maps/city/CityGate.h"
#include "game/maps/city/LevelButton.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/start/TitleTransition.h"
#include "game/state/events/WelcomeWeekSetting.h"

namespace Corvex {

using Engine::World;

namespace {

constexpr std::string_view news[] = {"PopupWelcome", "PopupTournamentStart", "PopupMicroEvent", "TicketEffect"};

}  // namespace

void MapTest::Reach(WorldLevelIndex level) {
    if (level.worldIndex == WorldLevelIndex::endOfContentWorld) level.worldIndex = GetConfiguration().GetLastCity(true)->cityId + 1;
    GetProgress().SetMaxWorld(level.worldIndex);
    GetProgress().SetMaxLevel(level.levelIndex);
    GetProgress().UnlockProgressUpToMaxLevel();
    GetProgress().GetLevel(level).SetMaxScore(-1);
    CollectionSetting& collection = GetProgress().GetWorld(level.worldIndex).GetCollection();
    if (level.levelIndex == 19) collection.SetFirstGateClaimed(false);   // the first gate comes after this level
    if (level.levelIndex == 39) collection.SetSecondGateClaimed(false);
    const auto* city = GetProgress().GetWorld(level.worldIndex).GetCity();   // null if there is no such city
    const int gate = city ? collection.GetCurrentGateIndex(*city) : -1;
    if (gate < 0) return;
    for (const int souvenir : city->GetCollectableIndicesForGate(gate)) collection.ClaimCollectable(souvenir, *city);
}

void MapTest::LoseSouvenir(int index) {
    CollectableSetting& souvenir = GetProgress().GetWorld(0).GetCollection().GetCollectables()[index];
    souvenir.SetAmount(0);
    souvenir.SetClaimed(false);
}

void MapTest::TakeDailyGift() {
    const auto calendar = DataFramework::Get<EventManager>();
    WelcomeWeekSetting& week = GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>();
    const auto record = calendar->GetEvent<WelcomeWeek>([](const WelcomeWeek&) { return true; });
    ASSERT_TRUE(record);
    calendar->ActivateEvent(week, *record, Placements::None, "", true);
    week.TakeGifts(false);
}

void MapTest::OpenMap(Line line) {
    const testing::ScopedTrace trace(line.file_name(), line.line(), "opening the map");
    World::Get().LoadScene("MenuScene");
    StepUntil([this] { return static_cast<bool>(map = World::Get().FindComponent<LevelMapBehaviour>(true)); });
    World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(GetProgress().GetCurrentWorld().GetWorldId());
    WaitForMap();
}

void MapTest::WaitForMap(double atMost, Line line) {
    const testing::ScopedTrace trace(line.file_name(), line.line(), "waiting for the map");
    const auto getPopup = [] { return std::string(Popup::PopupManager::GetInstance().GetCurrentPopupName()); };
    const auto isPopupOpen = [&] { return getPopup() == "PopupPlay"; };
    const auto isFree = [&] {
        // Takes daily gifts, and closes popups that only announce something.
        const bool isNews = std::ranges::any_of(news, [&](std::string_view name) { return getPopup().starts_with(name); });
        if (isNews && !Popup::PopupManager::IsAnimating()) Engine::Input::PressBack();
        return map->IsLevelMapReady() && map->IsActivated() && !map->IsLocked() && !map->GetComponent<MapVisits>()->IsVisited() &&
               (isPopupOpen() || !Popup::PopupManager::GetInstance().HasOpenPopup());
    };
    StepUntil(isFree, atMost);
    Step(1);
    if (!isPopupOpen()) return;
    TapPopup("Panel/CloseButton");   // the popup of the next level opens by itself
    StepUntil([] { return !Popup::PopupManager::GetInstance().HasOpenPopup(); });
    Step(0.5);
}

void MapTest::TapLevel(int index, Line line) {
    const testing::ScopedTrace trace(line.file_name(), line.line(), "tapping a level");
    map->GetComponent<MapScroll>()->FocusViewInstantly(index);
    Step();
    // Makes the level so easy that any moves can win it.
    GetProgress().GetLevel({map->GetCityId(), index}).SetRetries(50);
    map->GetButton(index)->GetData()->curveValue = 1;
    TapOn(*map->GetButton(index));
    PlayFromPopup();
}

void MapTest::PlayFromPopup(Line line) {
    const testing::ScopedTrace trace(line.file_name(), line.line(), "starting a level");
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    Step(1);
    TapPopup("Panel/Play");
    StepUntil([this] { return !Zuzivaz::ZuzivazSceneManager::IsNull() && !map->GetObject().IsActive(); });
    controller = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    StepUntil([this] { return !controller->GetBlockInput(); });
    std::erase(errors, "No seed for winChance found!");   // there is no measured seed for this level yet
}

void MapTest::WinLevel(Line line) {
    const testing::ScopedTrace trace(line.file_name(), line.line(), "winning a level");
    for (PlayToEnd(); GetModel().GetGameState() == Zuzivaz::GameState::Lost && !HasFailure(); PlayToEnd()) TryAgain();
    LeaveWonLevel();
    WaitForMap();
}

int MapTest::GetAvatarPlace() const {
    const auto isThere = [this](const auto& thing) {
        return glm::distance(thing->GetAvatarAnchor().GetPosition(), map->GetAvatar()->GetTransform().GetPosition()) < 0.05f;
    };
    for (int i = 0; i < static_cast<int>(map->GetGates().size()); ++i) {
        if (isThere(map->GetGates()[i])) return -1 - i;
    }
    const auto& buttons = map->GetLevelButtons();
    return static_cast<int>(std::ranges::find_if(buttons, isThere) - buttons.begin());
}

int MapTest::GetShownGold() const {
    const auto bar = map->GetMenuUi()->GetGoldCounter();
    return std::stoi(bar->GetObject().Find("Bar/Amount")->GetComponent<Engine::Text>()->GetText());
}

}  // namespace Corvex
