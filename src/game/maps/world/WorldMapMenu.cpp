#include "game/maps/world/WorldMapMenu.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/audio/AudioController.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/DownloadProgressBar.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/DueTutorials.h"
#include "game/maps/EndOfContentMap.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapVisits.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/world/CitySign.h"
#include "game/maps/world/LoadingCitySign.h"
#include "game/menu/BottomUi.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/input/DragDetector.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Popup::OpenFlags;
using Popup::PopupManager;
using Popup::UiBlocker;
using Zuzivaz::DragDetector;

REGISTER_COMPONENT(WorldMapMenu)

Handle<WorldMapMenu> WorldMapMenu::instance;

namespace {

constexpr int endOfContent = WorldLevelIndex::endOfContentWorld;
constexpr float firstSignOffset = 180, signSpacing = 750;
constexpr float speedToNextCity = 600;
constexpr int firstTimeout = 60, addedAfterFailure = 30;   // seconds
constexpr double minTimeout = 5;                           // seconds for loading a city from the device
constexpr double timeoutForLevels = 10;   // seconds for a new version of the levels, if an older one is on the device
constexpr double maxSignSeconds = 4;

UserNonPersistent& GetSelection() { return GetPlayer().GetNonPersistent(); }
void LogSign(const char* what, int cityId) {
    TimeLogger::Log(fmt::format("WorldMapMenu.UpdateButtons {} City {}", what, cityId));
}
template <class Sign>
void Remove(Handle<Sign>& sign) {
    if (sign) sign->GetObject().Destroy();
    sign = nullptr;
}
bool IsFestivalOnMap() { return DataFramework::Get<GameConfigBehaviour>()->GetUI().eocTournaments.show; }

// The Lantern Festival follows after the last city.
int GetIdAfterCity(int cityId) {
    const auto* nextCity = GetConfiguration().GetNextCity(cityId);
    return nextCity ? nextCity->cityId : endOfContent;
}

}  // namespace

void WorldMapMenu::Describe(Engine::Fields& fields) {
    AUTHORED(fields, scrollRect, backButton, loadingSignTemplate, comingSoonSignTemplate, endOfContentSignTemplate, seaTemplate);
}

LevelMapBehaviour& WorldMapMenu::GetLevelMap() const {
    return *GetObject().GetParent()->GetComponentInChildren<LevelMapBehaviour>(/*withInactive=*/true);
}

void WorldMapMenu::OnCreate() {
    instance = this;
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(this, BackButtonListener::WorldMap);
    backButton->clicked.Add(*this, [this] { OnGoogleBackButtonPressed(); });
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] {
        // With a newer configuration, cities can appear on the world map, and the selected city may have been withdrawn.
        if (!IsActive()) return;
        UpdateButtons();
        const bool isCityOpeningOrClosing = !isUsable;   // this updates the selection by itself
        if (isCityOpeningOrClosing) return;
        const bool hasNewSelection = SelectOpenCity();
        if (hasNewSelection) InstantFocus(GetSelection().GetSelectedWorldId());
    });
    Popup::SceneTransition::abandoned.Add(this, &WorldMapMenu::OnTransitionAbandoned);
    scrollRect->changed.Add(*this, [this](Engine::Vector2) {
        if (const auto menuUi = GetComponentInParent<MenuUI>()) menuUi->GetSettings()->CloseOptions();
    });
}

void WorldMapMenu::OnEnable() { DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this); }

void WorldMapMenu::OnDisable() {
    if (DataFramework::IsNotNull()) DataFramework::Get<AddressableManager>()->RemoveAddressesRegister(*this);
}

void WorldMapMenu::OnDestroy() { blocks.clear(); }

// Loads the signs of cities when they come into view.
void WorldMapMenu::OnUpdate() {
    if (!isUsable) return;   // a city is opening or closing behind a curtain
    for (const auto& [place, slot] : slots) {
        if (IsCloseToView(place)) LoadSignIfMissing(place);
    }
}

void WorldMapMenu::SetVisible(bool isVisible) { GetObject().SetActive(isVisible); }

// Lets the world map accept touches, or ignore them while a city opens or closes.
void WorldMapMenu::SetUsable(bool canPlayerUseIt) {
    isUsable = canPlayerUseIt;
    scrollRect->SetEnabled(isUsable);
    for (const auto& [place, slot] : slots) {
        if (slot.sign) slot.sign->SetActivated(isUsable);
        // The city may have been unlocked since the last call. The sign itself notices that, but its placeholder doesn't.
        slot.placeholder->UpdateLockedState(GetPlayer().GetProgress().GetWorld(slot.id).GetUnlocked());
    }
    if (festivalSign) festivalSign->SetActivated(isUsable);
    if (isUsable && comingSoonSign) comingSoonSign->CheckForRelease();
}

// Keeps the player from opening another page while a city opens or closes.
void WorldMapMenu::SetSwitchingMaps(bool isSwitching) {
    blocks.clear();
    if (!isSwitching) return;
    blocks.push_back(DragDetector::SetActiveBlock(UiBlocker::Screen));
    if (const auto menuUi = GetComponentInParent<MenuUI>()) blocks.push_back(menuUi->SetUIBlock());
}

// --- Signs

// Adds a sign to the world map for each city that was released since the last call.
void WorldMapMenu::UpdateButtons() {
    const TimedSection timed("WorldMapMenu.UpdateButtons");
    GetConfiguration().contentContainer->ClearCachedRunningCities();   // otherwise GetCities() would leave out new cities
    const auto cities = GetConfiguration().GetCities(/*releasedContentOnly=*/true);
    const bool wasCityWithdrawn = cities.size() < slots.size();
    if (wasCityWithdrawn) return;   // leave everything as it is until the next start of the game
    const int cityCount = static_cast<int>(cities.size());
    for (int place = 0; place < cityCount; ++place) {
        const int cityId = cities[place]->cityId;
        const bool hasSlot = slots.contains(place) && slots.at(place).id == cityId;
        if (!hasSlot) ShowCityAt(place, cityId);
    }
    // High enough to scroll to the last sign. Scroll offsets are negative.
    scrollRect->content->SetHeight(Engine::Canvas::referenceSize.y - GetScrollOffset(cityCount));
    AddEnd(/*place=*/cityCount);
}

// Adds a city to the world map, or replaces the city that has had this place before. `place` is the position, counted from the
// bottom. A placeholder stands there until the city's sign is loaded. Signs that the player is likely to need soon are loaded at
// once, all others when they come into view.
void WorldMapMenu::ShowCityAt(int place, int cityId) {
    LogSign("UpdateCityAndDownload Start", cityId);
    Slot& slot = slots[place];
    if (slot.sign) DataFramework::Get<AddressableManager>()->ReleaseInstance(slot.sign->GetObject());
    if (!slot.placeholder) {
        PlaceSea(Engine::SceneObject::Instantiate(*seaTemplate).GetTransform(), place);
        slot.placeholder = Engine::SceneObject::Instantiate(*loadingSignTemplate).GetComponent<LoadingCitySign>();
        Place(*slot.placeholder, place);
    }
    slot = {.id = cityId, .placeholder = slot.placeholder};
    slot.placeholder->Setup(GetConfiguration().GetCity(cityId)->GetLocalizedName(), [self = Handle(this), place] {
        if (!self) return;
        self->slots[place].isPlayerRetrying = true;   // the player has tapped the button to try again
        self->slots[place].failedLoading = false;
    });
    slot.placeholder->UpdateLockedState(GetPlayer().GetProgress().GetWorld(cityId).GetUnlocked());
    const int furthest = GetPlayer().GetProgress().GetMaxWorld();
    if (cityId == furthest || cityId == furthest + 1 || cityId == GetSelection().GetSelectedWorldId()) LoadSignIfMissing(place);
}

// Adds the sign behind the last city: the Lantern Festival, or the time until the next city is released.
void WorldMapMenu::AddEnd(int place) {
    if (!seaBehindEnd) seaBehindEnd = Engine::SceneObject::Instantiate(*seaTemplate).GetTransform();
    PlaceSea(*seaBehindEnd, place);
    if (IsFestivalOnMap()) {
        Remove(comingSoonSign);
        if (!festivalSign) {
            auto& sign = Engine::SceneObject::Instantiate(*endOfContentSignTemplate);
            festivalSign = sign.GetComponent<GenericSign>();
            festivalSign->GetCityButton()->clicked.Add(*this, [this] { if (!IsSwitchingMaps()) OpenCityMap(endOfContent); });
        }
        festivalSign->Init(endOfContent, place);   // ScrollTo() asks the sign for its place, which changes with each new city
        Place(*festivalSign, place);
        return;
    }
    Remove(festivalSign);
    if (!comingSoonSign) {
        comingSoonSign = Engine::SceneObject::Instantiate(*comingSoonSignTemplate).GetComponent<ComingSoonSign>();
        // The sign looks for new cities by itself from now on. It calls UpdateButtons() when there are more than these.
        const int releasedCityCount = place;
        comingSoonSign->Init(releasedCityCount, [self = Handle(this)] { if (self) self->UpdateButtons(); });
    }
    Place(*comingSoonSign, place);
}

// Loads the sign of a city before the player sees it. Does nothing if it is loaded already.
void WorldMapMenu::LoadCitySign(int cityId) {
    if (slots.empty()) UpdateButtons();   // the player hasn't seen the world map yet
    for (const auto& [place, slot] : slots) {
        if (slot.id == cityId) LoadSignIfMissing(place);
    }
}

// Loads the sign of a city on the world map, unless it is loaded already. Until then, a placeholder shows the progress. The place
// may belong to another city by the time the sign is loaded. isWanted() returns false then.
void WorldMapMenu::LoadSignIfMissing(int place) {
    Slot& slot = slots[place];
    if (slot.isLoading || slot.failedLoading || slot.sign) return;
    slot.isLoading = true;
    LogSign("Download Start", slot.id);
    slot.placeholder->GetObject().SetActive(true);
    const auto isWanted = [self = Handle(this), place, id = slot.id] { return self && self->slots[place].id == id; };
    const auto show = [=, this](Engine::SceneObject& object) {
        if (isWanted()) ShowSign(place, object);
    };
    const auto fail = [=, this] {
        if (!isWanted()) return;
        Slot& failed = slots[place];
        LogSign("Download Fail", failed.id);
        failed.isLoading = false;
        failed.failedLoading = true;
        const bool hasPlayerRetried = std::exchange(failed.isPlayerRetrying, false);
        failed.placeholder->FailedLoading(/*wasAskedFor=*/hasPlayerRetried);   // only shows an error popup if the player has asked
    };
    const auto showDownload = [=, this](const ContentHandle& handle) {
        if (isWanted()) slots[place].placeholder->ShowDownload(handle);
    };
    constexpr int retries = 3;
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(slot.id));
    // A download whose data was damaged twice is blocked for a day, unless the player asks for it.
    if (slot.isPlayerRetrying) DataFramework::Get<AddressableManager>()->AllowRetry(city.GetCitySignTemplateAddress());
    city.GetSignAsync(show, fail, retries, AddressableManager::DefaultTimeout, showDownload);
}

// Called when the sign of a city is loaded. Replaces the placeholder on the world map with it. A tap on the sign opens the city.
void WorldMapMenu::ShowSign(int place, Engine::SceneObject& object) {
    Slot& slot = slots[place];
    LogSign("Download End", slot.id);
    slot.isLoading = slot.isPlayerRetrying = false;
    slot.sign = object.GetComponent<GenericSign>();
    slot.placeholder->GetObject().SetActive(false);
    Place(*slot.sign, place);
    slot.sign->Init(slot.id, place);
    slot.sign->SetActivated(isUsable);
    slot.sign->GetCityButton()->clicked.Add(*this, [this, id = slot.id] {
        if (IsSwitchingMaps()) return;
        const auto* city = GetConfiguration().GetCity(id);
        const bool hasLevels = city && city->levelCount > 0;
        if (hasLevels) return OpenCityMap(id);
        Zuzivaz::ShowNotice(Translate("pu_message_lastLevelWon"));   // says that new cities are being built
    });
}

// Returns null while the sign is loading. All cities are in `slots`, so any other id is the one of the Lantern Festival.
Handle<GenericSign> WorldMapMenu::GetCitySign(int cityId) const {
    for (const auto& [place, slot] : slots) {
        if (slot.id == cityId) return slot.sign;
    }
    return festivalSign;
}

Handle<GenericSign> WorldMapMenu::GetCurrentCitySign() const { return GetCitySign(GetSelection().GetSelectedWorldId()); }

// Returns the signs that stay in memory: the one of the selected city, and all that are close to the visible part of the world map.
std::set<std::string> WorldMapMenu::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    for (const auto& [place, slot] : slots) {
        const bool isSelected = slot.id == GetSelection().GetSelectedWorldId();
        if (!isSelected && !IsCloseToView(place)) continue;
        addresses.insert(CityAddressable(GetConfiguration().GetCityName(slot.id)).GetCitySignTemplateAddress());
    }
    return addresses;
}

// --- Positions

float WorldMapMenu::GetScrollOffset(int place) const { return firstSignOffset - signSpacing * static_cast<float>(place); }

// Adds a sign, or a picture of the sea, to the scrolled area of the world map. `place` is its position, counted from the bottom.
void WorldMapMenu::Place(Engine::Component& sign, int place) const {
    Engine::Transform& transform = sign.GetTransform();
    transform.SetParent(&*scrollRect->content, /*keepWorldPlace=*/false);
    transform.SetAnchors({0.5f, 0}, {0.5f, 0});
    // When the map has scrolled by GetScrollOffset(), the sign is in the middle of the screen. The higher the place, the smaller is
    // this offset.
    const float middleOfScreen = Engine::Canvas::referenceSize.y / 2;
    transform.SetAnchoredPosition({0, middleOfScreen - GetScrollOffset(place)});
}

void WorldMapMenu::PlaceSea(Engine::Transform& sea, int place) const {
    Place(sea, place);
    sea.SetLocalScale({place % 2 == 1 ? -1 : 1, 1, 1});   // mirrors every second picture, to hide the repetition
}

bool WorldMapMenu::IsCloseToView(int place) const {
    const float height = scrollRect->GetTransform().GetSize().y;
    return std::abs(GetScrollOffset(place) - scrollRect->content->GetAnchoredPosition().y) <= height;
}

// Lets the world map show the sign of a city or of the Lantern Festival, without scrolling there.
void WorldMapMenu::InstantFocus(int cityId) {
    int focusedPlace = festivalSign ? festivalSign->GetPlace() : 0;   // used if `cityId` isn't a city in `slots`
    for (const auto& [place, slot] : slots) {   // GetCitySign() would return null if the sign isn't loaded yet
        if (slot.id != cityId) continue;
        focusedPlace = place;
        break;
    }
    scrollRect->StopMovement();
    const float lowest = scrollRect->GetTransform().GetSize().y - scrollRect->content->GetSize().y;
    scrollRect->content->SetAnchoredPosition({0, glm::clamp(GetScrollOffset(focusedPlace), lowest, 0.0f)});
}

// Scrolls the world map smoothly to a sign. `place` is its position, counted from the bottom.
CommandEnumerator WorldMapMenu::ScrollTo(int place) {
    const CommandLibrary::Ref<float> y([this] { return scrollRect->content->GetAnchoredPosition().y; },
                                       [this](float value) { scrollRect->content->SetAnchoredPosition({0, value}); });
    const float lowest = scrollRect->GetTransform().GetSize().y - scrollRect->content->GetSize().y;
    const float target = glm::clamp(GetScrollOffset(place), lowest, 0.0f);
    const double seconds = std::max(std::abs(target - y.GetValue()) / speedToNextCity, 0.2f);
    co_yield Commands::ChangeTo(y, target, seconds, Ease::InOutHermite(0, 0));
}

// --- Opening a city

void WorldMapMenu::ReopenCityMap() {
    SelectOpenCity();
    OpenCityMap(GetSelection().GetSelectedWorldId());
}

// If the selected city can't be opened any more, for example because it was withdrawn, selects the furthest city that the player
// has reached, and returns true.
bool WorldMapMenu::SelectOpenCity() {
    UserProgress& progress = GetPlayer().GetProgress();
    const int selected = GetSelection().GetSelectedWorldId();
    const bool isOpen = selected == endOfContent
                            ? EndOfContentMap::IsOpen()
                            : GetConfiguration().GetCity(selected) && progress.GetWorld(selected).GetUnlocked();
    if (!isOpen) GetSelection().SetSelectedWorldId(progress.GetCurrentWorld().GetWorldId());
    return !isOpen;
}

// Selects a city, and opens its map. If the city can't be loaded, ReturnAfterFailure() selects the previous city again.
void WorldMapMenu::OpenCityMap(int cityId) {
    ++openingCount;   // lets others notice that the player has opened a city, see GetOpeningCount()
    if (cityId != requestedCityId) timeout = firstTimeout;   // another attempt to open the same city may have more time
    requestedCityId = cityId;
    cityBeforeRequest = GetSelection().GetSelectedWorldId();
    GetSelection().SetSelectedWorldId(cityId);
    Commands::RunOn(MakeUsableAfterFailure(Open(cityId)), *DataFramework::Get<MainThreadDispatcher>());
}

// Closes the curtain, loads the city behind it, and replaces the world map with the city's map. If the city can't be loaded, the
// world map appears again.
CommandEnumerator WorldMapMenu::Open(int cityId) {
    const TimedSection timed("OpenCityMap");
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    buttonBlock.emplace();    // until the city is open, the player can't tap any button,
    SetSwitchingMaps(true);   // drag to another page,
    SetUsable(false);         // or scroll the world map
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    LevelMapBehaviour& map = GetLevelMap();
    if (!IsActive()) {   // the player comes directly from another city
        map.RemoveView();
        map.SetActive(false);
        UpdateButtons();
        InstantFocus(cityId);
    }
    const auto download = std::make_shared<Download>();
    co_yield LoadCity(cityId, download);
    if (!download->world) co_return;   // LoadCity() has already returned to the world map

    map.SetActive(true);
    map.SetWorldData(download->world);
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    if (!map.IsLevelMapReady()) {
        map.SetActive(false);
        ReturnAfterFailure(/*needsMoreTime=*/true);   // the next attempt has a longer timeout
        co_return;
    }
    SetVisible(false);
    map.SetActivated(true);
    SetSwitchingMaps(false);
    map.LevelMapEntered();
    if (map.IsLanternFestival()) map.GetComponent<MapVisits>()->ScheduleNews();   // opens the tutorial about the festival
    buttonBlock.reset();
    co_yield Commands::WaitForFrames(5);   // the city's map is first drawn behind the curtain
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
}

// Loads the city's levels into `download->world`. If the city is missing on the device, or outdated, downloads it first, and asks
// the player before using mobile data. If the player refuses, or the download fails, returns to the world map.
CommandEnumerator WorldMapMenu::LoadCity(int cityId, DownloadRef download) {
    TimedSection timed("OpenCityMap.DownloadCity");
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(cityId));
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    const bool isPlayable = content->HasCity(cityId);   // false if the city is missing, or if an old version lacks levels
    if (isPlayable) timed.outcome = " With Available";
    // If a download of this city is already running over mobile data, the player has agreed to that before.
    const bool isDownloadRunning = GetLevelMap().IsDownloading(cityId) && Engine::Platform::IsNetworkReachable();
    const bool mustAsk = !isPlayable && !isDownloadRunning && !Engine::Platform::IsOnWifi();
    if (mustAsk) {
        const auto answer = std::make_shared<std::optional<bool>>();
        co_yield AskForDownload(answer);
        const bool mayDownload = answer->value_or(false);
        if (!mayDownload) {
            timed.outcome = " With Fail";
            ReturnAfterFailure(/*needsMoreTime=*/false);
            co_return;
        }
    }
    const double deadline = Engine::Clock::GetRealtime() + timeout;
    if (!isPlayable) {
        content->AllowRetry(city.GetAddress());   // the download is blocked for a day if its data was damaged twice; try anyway
        // GetDataAsync() downloads a missing city, but would accept an outdated one.
        co_yield UpdateCityOnDevice(cityId, timeout);
    }
    const double remainingSeconds = std::max(deadline - Engine::Clock::GetRealtime(), minTimeout);
    city.GetDataAsync([download](const auto& world) { download->world = world; },
                      [download] { download->hasFailed = true; }, /*retryCount=*/0, remainingSeconds,
                      [download](const ContentHandle& handle) { download->handle = handle; });
    co_yield Commands::WaitWhile([download] {
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(download->handle);
        return !download->world && !download->hasFailed;
    });
    if (download->hasFailed) ReturnAfterFailure(/*needsMoreTime=*/true);   // gives the next attempt more time
}

// Updates what the device already has of a city to the latest version. This is either the whole city, or only its level data. Does
// nothing if the device has neither.
CommandEnumerator WorldMapMenu::UpdateCityOnDevice(int cityId, int timeoutSeconds) {
    const auto content = DataFramework::Get<AddressableManager>();
    const auto city = std::make_shared<CityAddressable>(GetConfiguration().GetCityName(cityId));
    const auto levels = std::make_shared<CityLevelsAddressable>(*city);
    const bool isFestival = cityId == endOfContent;   // it has no map that could be missing, so it is always updated as a whole
    const bool hasWholeCity = isFestival || content->IsOnDevice(city->GetAddress());
    const bool hasOnlyLevels = !hasWholeCity && content->IsOnDevice(levels->GetAddress());
    if (!hasWholeCity && !hasOnlyLevels) co_return;   // nothing to update
    const auto update = hasWholeCity
                            ? content->CacheBundles({city}, timeoutSeconds, /*autoRelease=*/false)
                            : content->CacheBundles({levels}, timeoutForLevels, /*autoRelease=*/false);   // a small download
    if (!update) co_return;
    co_yield Commands::WaitWhile([update] {
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(*update);
        return !update->IsDone();
    });
    content->Release(*update);
    // If the old levels are still in memory, release them, so that the new ones are loaded next time.
    const bool isOldVersionLoaded = content->HasNewerOnDevice(*levels);
    if (isOldVersionLoaded) content->ReleaseAssets(Addressables{levels});
}

// Asks the player whether to download a city over mobile data. `answer` stays empty until they have answered.
CommandEnumerator WorldMapMenu::AskForDownload(std::shared_ptr<std::optional<bool>> answer) {
    buttonBlock.reset();   // the player needs the buttons of the popup
    Zuzivaz::AskForDownload([answer](bool isYes) { *answer = isYes; });
    co_yield Commands::WaitWhile([answer] { return !*answer; });
    buttonBlock.emplace();
}

// Returns to the world map because the city that the player wanted to open couldn't be loaded. `needsMoreTime` is true if the
// reason may be a slow connection. The next attempt can then take longer.
void WorldMapMenu::ReturnAfterFailure(bool needsMoreTime) {
    if (needsMoreTime) timeout += addedAfterFailure;
    GetSelection().SetSelectedWorldId(cityBeforeRequest);
    RevealWorldMap();
    // The player can't continue without their furthest city. So the large button on the maps of other cities lets them try again.
    const bool isFurthestCity = requestedCityId == GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    if (isFurthestCity) GetLevelMap().MarkFurthestCityAsMissing();
    GetLevelMap().ExplainMissingCity(requestedCityId);
}

// While a city opens, a curtain covers the screen, and the player can't do anything. Called if the city can't be opened, or if
// there was another error. Brings the player back to the world map.
void WorldMapMenu::RevealWorldMap() {
    PopupManager& popups = PopupManager::GetInstance();
    SetVisible(true);          // shows the world map behind the curtain
    SetSwitchingMaps(false);   // lets the player drag to other pages of the menu
    SetUsable(true);           // lets the player scroll the world map, and tap its cities
    popups.GetDownloadProgressBar()->Hide();   // the city may have been downloading
    popups.TransitionOut();                    // opens the curtain
    buttonBlock.reset();                       // lets the player tap buttons
}

// --- Errors

// If `steps` fail, lets the player use the current screen again. If the curtain is closed at that time, SceneTransition notices
// that nothing is going to open it, and calls OnTransitionAbandoned(), which opens it.
CommandDelegate WorldMapMenu::MakeUsableAfterFailure(Steps steps) {
    return Commands::Try(std::move(steps), [self = Handle(this)] {
        if (!self) return;
        self->SetSwitchingMaps(false);
        const bool isWorldMapVisible = WorldMapMenu::IsActive();   // false if the steps had already opened a city
        self->SetUsable(isWorldMapVisible);
        self->buttonBlock.reset();
    });
}

// Called when an error has interrupted a sequence while the curtain was closed. Opens the curtain, and shows the city
// if it is loaded, and the world map otherwise.
void WorldMapMenu::OnTransitionAbandoned() {
    if (!GetLevelMap().IsActivated()) {
        Commands::RunOn(RecoverOnWorldMap(), *DataFramework::Get<MainThreadDispatcher>());
        return;
    }
    GetLevelMap().ShowUI();
    PopupManager::GetInstance().TransitionOut();
}

// An error has interrupted the way into a level or a city, or back, and the curtain is still closed. Stops everything that may be
// left of that, and shows the world map.
CommandEnumerator WorldMapMenu::RecoverOnWorldMap() {
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    co_yield Zuzivaz::ZuzivazSceneManager::Unload();
    LevelMapBehaviour& map = GetLevelMap();
    map.GetMenuSceneRoot()->SetActive(true);
    map.RemoveView();
    map.SetActive(false);
    map.HideControlsDuringPopups(true);   // for the next city; a level turns this off until the player is back
    map.GetComponent<LevelEntry>()->levelIndex = {};
    GetPlayer().GetProgress().GetTileSetEvent().SetIsInLevel(false);
    AudioController::GetInstance().FadeOutMusic();   // the level's music, if it is still playing
    AudioController::GetInstance().FadeInMenuMusic();
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    Engine::Guard([this] {   // if this fails, too, the player must at least see the world map
        UpdateButtons();
        InstantFocus(GetSelection().GetSelectedWorldId());
    });
    RevealWorldMap();
    ShowPage();
    PopupManager::GetInstance().ShowErrorPopup(Zuzivaz::ErrorType::Unknown);
}

// Opens the page with the map. Returns true if another page was open.
bool WorldMapMenu::ShowPage() {
    const auto& bar = BottomUi::GetInstance();
    if (!bar || bar->IsSelected<PageMaps>()) return false;
    bar->SelectElement(bar->GetIndex<PageMaps>());
    return true;
}

// --- Leaving a city

// Shows the world map instead of the city. Does nothing if `attention` is over, because the player has done
// something else meanwhile.
void WorldMapMenu::CloseCityMap(const Attention& attention, const ProgressStruct& progress) {
    if (!attention) return;
    Commands::RunOn(MakeUsableAfterFailure(Return(attention, progress, /*isReloading=*/false)), PopupManager::GetInstance());
}

// Goes to the world map and back, which loads the newest version of the city.
void WorldMapMenu::ReloadCity() {
    Steps reloading = Return(Attention::TakeFromOthers(), /*progress=*/{}, /*isReloading=*/true);
    Commands::RunOn(MakeUsableAfterFailure(std::move(reloading)), PopupManager::GetInstance());
}

// Closes the city behind a curtain, and shows the world map. If a new city is unlocked, shows that, too. When reloading, opens the
// city again at the end. As long as `attention` exists, nothing else opens by itself.
CommandEnumerator WorldMapMenu::Return(Attention attention, ProgressStruct progress, bool isReloading) {
    const TimedSection timed("CloseCityMap");
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    const bool wasOnOtherPage = ShowPage();
    if (wasOnOtherPage) attention = Attention::TakeFromOthers();   // the change of the page has ended the attention
    attention.KeepUntilOver(GetLevelMap().Lock());
    GetLevelMap().Leave();
    SetUsable(false);
    SetSwitchingMaps(true);
    const int cityToFocus =
        progress.didLoadDifferentProgress ? GetPlayer().GetProgress().GetMaxWorld() : GetSelection().GetSelectedWorldId();

    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    ReplaceCityWithWorldMap(/*unloadCity=*/isReloading);
    const bool isStillInGame = GetConfiguration().GetCity(cityToFocus) != nullptr;   // cities can be withdrawn
    const int focusedCity = isStillInGame ? cityToFocus : GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    SelectOtherCityIfWithdrawn();

    // Wait for the signs that the player sees first.
    const std::optional<int> unlocked = progress.newWorldUnlocked ? std::optional(GetIdAfterCity(focusedCity)) : std::nullopt;
    const bool isFestivalUnlocked = unlocked == endOfContent;
    std::vector<int> citiesInView = {focusedCity};
    if (unlocked && !isFestivalUnlocked) citiesInView.push_back(*unlocked);
    co_yield LoadSigns(citiesInView);
    InstantFocus(focusedCity);
    SetUsable(true);

    // Open the curtain, and show how the next city is unlocked.
    const auto unlockedSign = unlocked ? GetCitySign(*unlocked) : nullptr;
    if (unlockedSign) unlockedSign->PrepareUnlockAnimation();
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
    sceneChange = nullptr;
    if (unlockedSign) {
        co_yield WithTimeout("ShowUnlocking", [=, this] { return CommandDelegate(ShowUnlocking(unlockedSign)); });
        unlockedSign->EndUnlockAnimation();   // in case the animation has failed
    } else if (isFestivalUnlocked && !IsFestivalOnMap()) {   // without a sign, only a message tells that all cities are finished
        Zuzivaz::ShowNotice(Translate("pu_message_theEnd"), OpenFlags::ShowBGRays);
    }
    SetSwitchingMaps(false);
    attention.ReleaseTokens();   // unlocks the map
    if (unlockedSign && !isFestivalUnlocked) DueTutorials::ShowNewCity(*unlockedSign);
    attention = {};   // the player no longer counts as busy
    if (isReloading) {
        ReopenCityMap();
        --openingCount;   // only count cities that the player has opened
    }
}

// Removes the map of the city, and shows the world map instead. `unloadCity` also removes the city's data from memory, so that a
// newer version can be loaded.
void WorldMapMenu::ReplaceCityWithWorldMap(bool unloadCity) {
    GetLevelMap().GetComponent<DogOnMap>()->Remove();
    GetLevelMap().RemoveView();
    GetLevelMap().SetActive(false);
    if (unloadCity) {
        const auto city = std::make_shared<CityAddressable>(GetConfiguration().GetSelectedCityName());
        DataFramework::Get<AddressableManager>()->ReleaseAssets(Addressables{city});
    }
    SetVisible(true);
    UpdateButtons();
}

// If the selected city was withdrawn from the game, selects the furthest city that the player can play.
void WorldMapMenu::SelectOtherCityIfWithdrawn() {
    const bool isFestivalSelected = GetSelection().GetSelectedWorldId() == endOfContent;   // the map after the last city
    const bool isWithdrawn = !isFestivalSelected && !GetConfiguration().GetSelectedCity();
    if (isWithdrawn) GetSelection().SetSelectedWorldId(GetPlayer().GetProgress().GetCurrentWorld().GetWorldId());
}

// Loads the signs of these cities, and waits until they are there. Gives up after a few seconds.
CommandEnumerator WorldMapMenu::LoadSigns(std::vector<int> cityIds) {
    for (const int id : cityIds) LoadCitySign(id);
    const double deadline = Engine::Clock::GetUnscaledTime() + maxSignSeconds;
    co_yield Commands::WaitWhile([=, this] {
        const bool areAllLoaded = std::ranges::all_of(cityIds, [this](int id) { return static_cast<bool>(GetCitySign(id)); });
        return !areAllLoaded && Engine::Clock::GetUnscaledTime() < deadline;
    });
}

// Shows on the world map how a new city is unlocked. `sign` is the sign of that city.
CommandEnumerator WorldMapMenu::ShowUnlocking(Handle<GenericSign> sign) {
    // As long as this token exists, a tap speeds up the animation, unless a popup covers it.
    const CommandLibrary::Token fastForward = FastForward::Offer([] { return !PopupManager::GetInstance().IsPlayerBusy(); });
    co_yield Commands::WaitForSeconds(0.5);
    co_yield ScrollTo(sign->GetPlace());
    co_yield sign->PlayUnlockAnimation();
}

// Called when the player presses the phone's back button. Returns from the world map to the last city. Returns true if the press
// isn't meant for the world map, so that the next listener gets it.
bool WorldMapMenu::OnGoogleBackButtonPressed() {
    constexpr bool isForNextListener = true, isHandled = false;
    if (!GetObject().IsActive()) return isForNextListener;
    if (IsSwitchingMaps()) return isHandled;
    const bool isOnOtherPage = !GetComponentInParent<PageMaps>()->IsScrolledIn();   // the press has no effect there
    if (!isOnOtherPage) ReopenCityMap();
    return isHandled;
}

}  // namespace Corvex
