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
constexpr float firstSignBelowMiddle = 180, signSpacing = 750;
constexpr float speedToNextCity = 600;
constexpr int firstTimeout = 60, addedAfterFailure = 30;   // seconds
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
    LIST_FIELDS(fields, scrollRect, backButton, loadingSignTemplate, comingSoonSignTemplate, endOfContentSignTemplate, seaTemplate);
}

LevelMapBehaviour& WorldMapMenu::GetLevelMap() const {
    return *GetObject().GetParent()->GetComponentInChildren<LevelMapBehaviour>(/*withInactive=*/true);
}

// The world map has a sign for each city. This runs when the menu is created, and says what the map reacts to from now on.
void WorldMapMenu::OnCreate() {
    instance = this;
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(this, BackButtonListener::WorldMap);
    backButton->clicked.Add(*this, [this] { OnGoogleBackButtonPressed(); });   // the phone's back button does the same
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] { OnConfigurationLoaded(); });
    Popup::SceneTransition::abandoned.Add(this, &WorldMapMenu::OnTransitionAbandoned);   // errors while a city opens or closes
    InterfaceSettingsButton::CloseOnScroll(*scrollRect);
}

// Called when the server has sent a newer configuration. It can contain new cities, and leave out others, which were withdrawn. If
// the selected city was withdrawn, the map shows the player's furthest city instead.
void WorldMapMenu::OnConfigurationLoaded() {
    if (!IsActive()) return;   // the map is updated anyway when it appears
    UpdateButtons();
    const bool isCityOpeningOrClosing = !isUsable;
    if (isCityOpeningOrClosing) return;   // Open() and Return() still need the selection, and check themselves if the city exists
    const bool hasNewSelection = SelectOpenCity();
    if (hasNewSelection) InstantFocus(GetSelection().GetSelectedWorldId());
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

// Keeps the player from opening another page while a city opens or closes. `blocks` contains tokens. Each of them blocks a part of
// the menu as long as it exists.
void WorldMapMenu::SetSwitchingMaps(bool isSwitching) {
    blocks.clear();
    if (!isSwitching) return;
    blocks.push_back(DragDetector::SetActiveBlock(UiBlocker::Screen));
    if (const auto menuUi = GetComponentInParent<MenuUI>()) blocks.push_back(menuUi->SetUIBlock());
}

// --- Signs

// The world map has a sign for each city that was released. Adds the signs of new cities. `slots` contains the cities on the map,
// counted from the bottom.
void WorldMapMenu::UpdateButtons() {
    const TimedSection timed("WorldMapMenu.UpdateButtons");
    GetConfiguration().contentContainer->ClearCachedRunningCities();   // otherwise GetCities() would leave out new cities
    const auto cities = GetConfiguration().GetCities(/*releasedContentOnly=*/true);
    const bool wasCityWithdrawn = cities.size() < slots.size();
    if (wasCityWithdrawn) return;   // leave everything as it is until the next start of the game
    const int cityCount = static_cast<int>(cities.size());
    for (int place = 0; place < cityCount; ++place) {
        const int cityId = cities[place]->cityId;
        const bool isAlreadyThere = slots.contains(place) && slots.at(place).id == cityId;
        if (!isAlreadyThere) ShowCityAt(place, cityId);
    }
    const int end = cityCount;   // the place behind the last city
    scrollRect->content->SetHeight(Engine::Canvas::referenceSize.y + GetScrollDistance(end));   // lets the player scroll there
    AddEnd(end);
}

// Adds a city to the world map. `place` is its position, counted from the bottom. If another city was there before, replaces it.
// The city's sign is a download, so a placeholder stands there until the sign is loaded.
void WorldMapMenu::ShowCityAt(int place, int cityId) {
    LogSign("UpdateCityAndDownload Start", cityId);
    Slot& slot = slots[place];
    if (slot.sign) DataFramework::Get<AddressableManager>()->ReleaseInstance(slot.sign->GetObject());   // of the other city
    if (!slot.placeholder) slot.placeholder = AddPlaceholder(place);
    slot = {.id = cityId, .placeholder = slot.placeholder};
    const auto retry = [self = Handle(this), place] {   // called when the player taps the placeholder after a failed download
        if (!self) return;
        self->slots[place].isPlayerRetrying = true;
        self->slots[place].failedLoading = false;   // OnUpdate() then loads the sign again
    };
    slot.placeholder->Setup(GetConfiguration().GetCity(cityId)->GetLocalizedName(), retry);
    slot.placeholder->UpdateLockedState(GetPlayer().GetProgress().GetWorld(cityId).GetUnlocked());

    // The player is likely to see these cities soon. All other signs are loaded when the player scrolls there.
    const int furthestCity = GetPlayer().GetProgress().GetMaxWorld();
    const bool isFurthestOrNext = cityId == furthestCity || cityId == furthestCity + 1;
    if (isFurthestOrNext || cityId == GetSelection().GetSelectedWorldId()) LoadSignIfMissing(place);
}

// Adds a simple sign to the world map, and a picture of the sea behind it. The simple sign stands for a city until the city's own
// sign is loaded.
Handle<LoadingCitySign> WorldMapMenu::AddPlaceholder(int place) {
    PlaceSea(Engine::SceneObject::Instantiate(*seaTemplate).GetTransform(), place);
    const auto placeholder = Engine::SceneObject::Instantiate(*loadingSignTemplate).GetComponent<LoadingCitySign>();
    Place(*placeholder, place);
    return placeholder;
}

// Adds what follows on the world map after the last city. This is either the Lantern Festival, which has more levels for players
// who have finished all cities, or a sign that says when the next city is released. The configuration decides between the two.
void WorldMapMenu::AddEnd(int place) {
    if (!seaBehindEnd) seaBehindEnd = Engine::SceneObject::Instantiate(*seaTemplate).GetTransform();
    PlaceSea(*seaBehindEnd, place);
    if (IsFestivalOnMap()) {
        Remove(comingSoonSign);
        ShowFestivalSign(place);
    } else {
        Remove(festivalSign);
        ShowComingSoonSign(place);
    }
}

// The Lantern Festival has a sign on the world map, above all cities. A tap on it opens the festival. `place` is its position,
// counted from the bottom. If the sign exists already, moves it there, because each new city needs the festival's old place.
void WorldMapMenu::ShowFestivalSign(int place) {
    if (!festivalSign) {
        festivalSign = Engine::SceneObject::Instantiate(*endOfContentSignTemplate).GetComponent<GenericSign>();
        festivalSign->GetCityButton()->clicked.Add(*this, [this] {
            if (!IsSwitchingMaps()) OpenCityMap(endOfContent);   // ignores taps while a city is already opening or closing
        });
    }
    festivalSign->Init(endOfContent, place);
    Place(*festivalSign, place);
}

// Shows a sign on the world map, above all cities, which says when the next city is released. `place` is its position, counted from
// the bottom, and so also the number of cities below it.
void WorldMapMenu::ShowComingSoonSign(int place) {
    if (!comingSoonSign) {
        comingSoonSign = Engine::SceneObject::Instantiate(*comingSoonSignTemplate).GetComponent<ComingSoonSign>();
        const int releasedCityCount = place;
        const auto onRelease = [self = Handle(this)] {   // called when there are more cities than now
            if (self) self->UpdateButtons();
        };
        comingSoonSign->Init(releasedCityCount, onRelease);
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

// Each city on the world map has a sign, which is a download. Starts to load the sign at this place, unless that has already
// happened. Until the sign is there, a placeholder shows the progress of the download.
void WorldMapMenu::LoadSignIfMissing(int place) {
    Slot& slot = slots[place];
    if (slot.isLoading || slot.sign) return;
    if (slot.failedLoading) return;   // until the player taps the placeholder to try again
    slot.isLoading = true;
    LogSign("Download Start", slot.id);
    slot.placeholder->GetObject().SetActive(true);

    // While the sign is loading, an update of the game's data can put another city at this place. Then the sign isn't needed.
    const auto isStillNeeded = [self = Handle(this), place, id = slot.id] { return self && self->slots[place].id == id; };
    const auto onLoaded = [=, this](Engine::SceneObject& sign) {
        if (isStillNeeded()) ShowSign(place, sign);
    };
    const auto onFailure = [=, this] {
        if (isStillNeeded()) ShowMissingSign(place);
    };
    const auto onProgress = [=, this](const ContentHandle& download) {
        if (isStillNeeded()) slots[place].placeholder->ShowDownload(download);
    };
    constexpr int retries = 3;
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(slot.id));
    city.GetSignAsync(onLoaded, onFailure, retries, AddressableManager::DefaultTimeout, onProgress);
}

// Called if the sign of a city couldn't be loaded. The placeholder on the world map then has a button to try again.
void WorldMapMenu::ShowMissingSign(int place) {
    Slot& slot = slots[place];
    LogSign("Download Fail", slot.id);
    slot.isLoading = false;
    slot.failedLoading = true;
    const bool hasPlayerRetried = std::exchange(slot.isPlayerRetrying, false);
    slot.placeholder->FailedLoading(/*wasAskedFor=*/hasPlayerRetried);   // only shows an error popup if the player has tried again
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
        const bool exists = city && city->levelCount > 0;   // false if the city was withdrawn since the map was loaded
        if (exists) return OpenCityMap(id);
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

// Called when the game frees memory. Returns the addresses of the signs that it has to keep: the one of the selected city, and all
// that are close to the visible part of the world map.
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

// Returns how far the player has to scroll up from the lower end of the map, until the sign at this place is in the middle of the
// screen. This is negative for the first sign, which is always below the middle.
float WorldMapMenu::GetScrollDistance(int place) const {
    return signSpacing * static_cast<float>(place) - firstSignBelowMiddle;
}

// Returns the position of the scrolled map at which the sign at this place is in the middle of the screen, or as close to it as
// possible. The map moves down when the player scrolls up, so its position is 0 at the lower end, and negative above that.
float WorldMapMenu::GetMapPosition(int place) const {
    const float positionAtUpperEnd = scrollRect->GetTransform().GetSize().y - scrollRect->content->GetSize().y;
    return glm::clamp(-GetScrollDistance(place), positionAtUpperEnd, 0.0f);
}

// Adds a sign, or a picture of the sea, to the world map. `place` is its position, counted from the bottom.
void WorldMapMenu::Place(Engine::Component& object, int place) const {
    Engine::Transform& transform = object.GetTransform();
    transform.SetParent(&*scrollRect->content, /*keepWorldPlace=*/false);
    transform.SetAnchors({0.5f, 0}, {0.5f, 0});   // the position below is relative to the middle of the map's lower edge
    const float middleOfScreen = Engine::Canvas::referenceSize.y / 2;
    transform.SetAnchoredPosition({0, middleOfScreen + GetScrollDistance(place)});
}

void WorldMapMenu::PlaceSea(Engine::Transform& sea, int place) const {
    Place(sea, place);
    sea.SetLocalScale({place % 2 == 1 ? -1 : 1, 1, 1});   // mirrors every second picture, to hide the repetition
}

// Returns true if the player sees this place of the world map, or would see it after scrolling a little.
bool WorldMapMenu::IsCloseToView(int place) const {
    const float scrolledDistance = -scrollRect->content->GetAnchoredPosition().y;
    return std::abs(GetScrollDistance(place) - scrolledDistance) <= scrollRect->GetTransform().GetSize().y;
}

// Lets the world map jump to a city, or to the Lantern Festival, so that its sign is in the middle of the screen.
void WorldMapMenu::InstantFocus(int cityId) {
    int focusedPlace = festivalSign ? festivalSign->GetPlace() : 0;   // `slots` contains all cities, but not the festival
    for (const auto& [place, slot] : slots) {
        if (slot.id != cityId) continue;
        focusedPlace = place;
        break;
    }
    scrollRect->StopMovement();   // the player may have scrolled, and the map goes on moving after that
    scrollRect->content->SetAnchoredPosition({0, GetMapPosition(focusedPlace)});
}

// Scrolls the world map smoothly to a sign. `place` is its position, counted from the bottom.
CommandEnumerator WorldMapMenu::ScrollTo(int place) {
    const CommandLibrary::Ref<float> y([this] { return scrollRect->content->GetAnchoredPosition().y; },
                                       [this](float value) { scrollRect->content->SetAnchoredPosition({0, value}); });
    const float target = GetMapPosition(place);
    const double seconds = std::max(std::abs(target - y.GetValue()) / speedToNextCity, 0.2f);
    co_yield Commands::ChangeTo(y, target, seconds, Ease::InOutHermite());   // starts and stops softly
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
    const bool isFestival = selected == endOfContent;   // the Lantern Festival, which follows after the last city
    const bool isOpen = isFestival ? EndOfContentMap::IsOpen()
                                   : GetConfiguration().GetCity(selected) && progress.GetWorld(selected).GetUnlocked();
    if (!isOpen) GetSelection().SetSelectedWorldId(progress.GetCurrentWorld().GetWorldId());
    return !isOpen;
}

// Opens a city, or the Lantern Festival, after the player has chosen it. If it can't be loaded, they come back to the world map,
// and ReturnAfterFailure() selects the previous city again.
void WorldMapMenu::OpenCityMap(int cityId) {
    const bool isOtherCity = cityId != requestedCityId;
    if (isOtherCity) timeout = firstTimeout;   // if the same city couldn't be loaded last time, it keeps its longer timeout
    requestedCityId = cityId;
    cityBeforeRequest = GetSelection().GetSelectedWorldId();
    GetSelection().SetSelectedWorldId(cityId);
    // The world map is hidden when the city appears, and animations of hidden objects stop. So another object runs this one.
    Commands::RunOn(MakeUsableAfterFailure(Open(cityId)), *DataFramework::Get<MainThreadDispatcher>());
}

// Opens a city that the player has chosen. Clouds cover the screen like a curtain while the city is loading. If that fails, the
// player sees the world map again, which has the signs of all cities.
CommandEnumerator WorldMapMenu::Open(int cityId) {
    const TimedSection timed("OpenCityMap");
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    buttonBlock.emplace();    // until the city is open, the player can't tap any button,
    SetSwitchingMaps(true);   // drag to another page,
    SetUsable(false);         // or scroll the world map
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    const bool isComingFromOtherCity = !IsActive();
    if (isComingFromOtherCity) PrepareWorldMapBehindCurtain(cityId);

    const auto download = std::make_shared<Download>();
    co_yield LoadCity(cityId, download);
    if (!download->world) co_return;   // LoadCity() has already returned to the world map
    LevelMapBehaviour& map = GetLevelMap();
    map.SetActive(true);
    map.SetWorldData(download->world);   // begins to load the pictures of the city
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    if (!map.IsLevelMapReady()) {
        map.SetActive(false);
        ReturnAfterFailure(/*wasTooSlow=*/true);
        co_return;
    }
    ReplaceWorldMapWithCity();
    buttonBlock.reset();
    co_yield Commands::WaitForFrames(5);   // the city's map is first drawn behind the curtain
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
}

// Called when the player goes directly from one city to another. Removes the old one. If the new one can't be loaded, the player
// will see the world map instead, so updates it, and scrolls to the new city.
void WorldMapMenu::PrepareWorldMapBehindCurtain(int newCityId) {
    GetLevelMap().RemoveView();
    GetLevelMap().SetActive(false);
    UpdateButtons();
    InstantFocus(newCityId);
}

// Called when the map of a city is loaded. Hides the world map, and lets the player use the city.
void WorldMapMenu::ReplaceWorldMapWithCity() {
    LevelMapBehaviour& map = GetLevelMap();
    SetVisible(false);
    map.SetActivated(true);      // lets the player scroll, and tap levels
    SetSwitchingMaps(false);     // lets them drag to other pages of the menu
    map.LevelMapEntered();       // shows the buttons and counters around the map
    if (map.IsLanternFestival()) map.GetComponent<MapVisits>()->ScheduleNews();   // opens the tutorial about the festival
}

// Loads the levels of a city that the player wants to open, and stores them in `download->world`. Downloads the city first if the
// player can't play it yet. If it can't be loaded, or the player doesn't want to use mobile data for it, returns to the world map.
CommandEnumerator WorldMapMenu::LoadCity(int cityId, DownloadRef download) {
    TimedSection timed("OpenCityMap.DownloadCity");
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(cityId));
    // False if the city is missing on the device, or if an old version lacks levels.
    const bool isPlayable = DataFramework::Get<ZuzivazAddressableManager>()->HasCity(cityId);
    if (isPlayable) timed.outcome = " With Available";
    if (!isPlayable && MustAskForDownload(cityId)) {
        const auto answer = std::make_shared<std::optional<bool>>();
        co_yield AskForDownload(answer);
        const bool mayDownload = answer->value_or(false);
        if (!mayDownload) {
            timed.outcome = " With Fail";
            ReturnAfterFailure(/*wasTooSlow=*/false);
            co_return;
        }
    }
    // If an old version of the city is on the device, updates it. GetDataAsync() would load the old version.
    if (!isPlayable) co_yield UpdateCityOnDevice(cityId, timeout);
    // Now load the city. If it is still missing on the device, this also downloads it.
    city.GetDataAsync([download](const auto& world) { download->world = world; },
                      [download] { download->hasFailed = true; }, /*retryCount=*/0, timeout,
                      [download](const ContentHandle& handle) { download->handle = handle; });
    co_yield Commands::WaitWhile([download] {
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(download->handle);
        return !download->world && !download->hasFailed;
    });
    if (download->hasFailed) ReturnAfterFailure(/*wasTooSlow=*/true);   // the reason is unknown, so assume this one
}

// Downloads can cost the player money, unless the phone uses Wi-Fi. Returns true if the game has to ask before it downloads a city.
bool WorldMapMenu::MustAskForDownload(int cityId) const {
    if (Engine::Platform::IsOnWifi()) return false;
    // If this city is already being downloaded, there is nothing to ask. Without any network, the download can't go on, so it doesn't
    // count.
    const bool isDownloadRunning = GetLevelMap().IsDownloading(cityId) && Engine::Platform::IsNetworkReachable();
    return !isDownloadRunning;
}

// Called if the player can't play all levels of a city without a download. The device may have an old version, which lacks some.
// Downloads the latest one. Does nothing if the device has no version of the city.
CommandEnumerator WorldMapMenu::UpdateCityOnDevice(int cityId, int timeoutSeconds) {
    const auto content = DataFramework::Get<AddressableManager>();
    const auto city = std::make_shared<CityAddressable>(GetConfiguration().GetCityName(cityId));
    if (!content->IsOnDevice(city->GetAddress())) co_return;
    const auto update = content->CacheBundles({city}, timeoutSeconds, /*autoRelease=*/false);
    if (!update) co_return;   // there is no download for this city
    co_yield Commands::WaitWhile([update] {   // the result doesn't matter: after a failure, the player keeps the old version
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(*update);
        return !update->IsDone();
    });
    content->Release(*update);   // the downloaded files stay on the device
    // The old version may still be in memory, because the player was in this city before. It would be used again, so remove it.
    if (content->HasNewerOnDevice(*city)) content->ReleaseAssets(Addressables{city});
}

// Asks the player whether to download a city over mobile data. `answer` stays empty until they have answered.
CommandEnumerator WorldMapMenu::AskForDownload(std::shared_ptr<std::optional<bool>> answer) {
    buttonBlock.reset();   // the player needs the buttons of the popup
    Zuzivaz::AskForDownload([answer](bool isYes) { *answer = isYes; });
    co_yield Commands::WaitWhile([answer] { return !*answer; });
    buttonBlock.emplace();
}

// Called if the city that the player wanted to open can't be loaded. Brings them back to the world map, and tells them the reason.
// `wasTooSlow` is true if a slow download may have caused the failure. The next attempt then has more time.
void WorldMapMenu::ReturnAfterFailure(bool wasTooSlow) {
    if (wasTooSlow) timeout += addedAfterFailure;
    GetSelection().SetSelectedWorldId(cityBeforeRequest);
    RevealWorldMap();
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

// While a city opens or closes, the player can't tap or scroll anything. `steps` is the function that opens or closes the city. If
// it throws an exception, lets the player use the game again.
//
// Clouds may still cover the screen then. SceneTransition notices that, and calls OnTransitionAbandoned(), which removes them.
CommandDelegate WorldMapMenu::MakeUsableAfterFailure(Steps steps) {
    const auto onError = [self = Handle(this)] {
        if (!self) return;
        self->SetSwitchingMaps(false);
        const bool isWorldMapVisible = WorldMapMenu::IsActive();   // false if the player sees a city
        self->SetUsable(isWorldMapVisible);
        self->buttonBlock.reset();
    };
    return Commands::Try(std::move(steps), onError);
}

// Called when an error has interrupted a change between two screens, while clouds covered the screen like a curtain. Removes the
// clouds. The player then sees their city if it is loaded, and the world map otherwise.
void WorldMapMenu::OnTransitionAbandoned() {
    if (!GetLevelMap().IsActivated()) {
        Commands::RunOn(RecoverOnWorldMap(), *DataFramework::Get<MainThreadDispatcher>());
        return;
    }
    GetLevelMap().ShowUI();
    PopupManager::GetInstance().TransitionOut();
}

// Called when an error has interrupted the way into a level or a city, or back. Clouds still cover the screen. The game may be in
// any state in between, so ends the level and removes the city, whether they exist or not. Then the player sees the world map.
CommandEnumerator WorldMapMenu::RecoverOnWorldMap() {
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    co_yield Zuzivaz::ZuzivazSceneManager::Unload();   // removes the level
    GetLevelMap().GetMenuSceneRoot()->SetActive(true);
    GetLevelMap().RemoveView();
    GetLevelMap().SetActive(false);
    ForgetLevel();
    Engine::Guard([this] {   // catches errors, so that the player sees the world map in any case
        UpdateButtons();
        InstantFocus(GetSelection().GetSelectedWorldId());
    });
    RevealWorldMap();
    ShowMapPage();   // the player may have been on another page of the menu, for example the one with the events
    PopupManager::GetInstance().ShowErrorPopup(Zuzivaz::ErrorType::Unknown);
}

// Called when the player is back in the menu because of an error. Undoes everything that a level may have changed there.
void WorldMapMenu::ForgetLevel() {
    GetLevelMap().HideControlsDuringPopups(true);   // a level turns this off until its results were shown
    GetLevelMap().GetComponent<LevelEntry>()->levelIndex = {};
    GetPlayer().GetProgress().GetTileSetEvent().SetIsInLevel(false);   // it may have been a level of this event
    AudioController::GetInstance().FadeOutMusic();
    AudioController::GetInstance().FadeInMenuMusic();   // first waits until the level's music has faded out
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
}

// Opens the page with the map. Returns true if another page was open.
bool WorldMapMenu::ShowMapPage() {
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

// Brings the player from a city back to the world map, which has a sign for each city. Clouds cover the screen meanwhile. If the
// player has just finished the city, shows how the next one is unlocked. With `isReloading`, there is a newer version of the city.
// Then removes the old version from memory, and opens the city again at the end.
//
// As long as `attention` exists, the player counts as busy, so that nothing else opens by itself.
CommandEnumerator WorldMapMenu::Return(Attention attention, ProgressStruct progress, bool isReloading) {
    const TimedSection timed("CloseCityMap");
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // removes the clouds after errors
    const bool wasOnOtherPage = ShowMapPage();
    if (wasOnOtherPage) attention = Attention::TakeFromOthers();   // the change of the page has ended the attention
    BlockMaps(attention);
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    ReplaceCityWithWorldMap(/*unloadCity=*/isReloading);
    SelectOpenCity();   // the city may have been withdrawn
    // If the player has played on another phone, its progress was loaded. The map then shows how far they have come there.
    if (progress.didLoadDifferentProgress) {
        GetSelection().SetSelectedWorldId(GetPlayer().GetProgress().GetCurrentWorld().GetWorldId());
    }
    const int shownCity = GetSelection().GetSelectedWorldId();
    // After the last city, this is the Lantern Festival, which has more levels.
    const std::optional<int> unlockedId = progress.newWorldUnlocked ? std::optional(GetIdAfterCity(shownCity)) : std::nullopt;
    const bool isCityUnlocked = unlockedId && *unlockedId != endOfContent;
    std::vector<int> citiesInView = {shownCity};
    if (isCityUnlocked) citiesInView.push_back(*unlockedId);
    co_yield LoadSigns(citiesInView);
    InstantFocus(shownCity);
    SetUsable(true);
    const auto unlockedSign = unlockedId ? GetCitySign(*unlockedId) : nullptr;   // also null if the sign couldn't be loaded
    if (unlockedSign) unlockedSign->PrepareUnlockAnimation();
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
    sceneChange = nullptr;

    // The configuration can leave out the sign of the festival. Then a message says that the player has finished all cities.
    const bool needsFinalMessage = unlockedId == endOfContent && !IsFestivalOnMap();
    if (unlockedSign) {
        co_yield WithTimeout("ShowUnlocking", [=, this] { return CommandDelegate(ShowUnlocking(unlockedSign)); });
        unlockedSign->EndUnlockAnimation();   // in case the animation has failed
    } else if (needsFinalMessage) {
        Zuzivaz::ShowNotice(Translate("pu_message_theEnd"), OpenFlags::ShowBGRays);
    }
    SetSwitchingMaps(false);
    attention.ReleaseTokens();   // lets the player use the maps again
    if (unlockedSign && isCityUnlocked) DueTutorials::ShowNewCity(*unlockedSign);   // explains how to open the new city
    attention = {};   // from now on, other tutorials and popups can open by themselves
    if (isReloading) ReopenCityMap();
}

// Called when the player leaves a city for the world map. Keeps them from using either of the two maps, or the rest of the menu,
// while one replaces the other. The map of the city stays locked until `attention` is over.
void WorldMapMenu::BlockMaps(const Attention& attention) {
    attention.KeepUntilOver(GetLevelMap().Lock());
    GetLevelMap().Leave();   // hides the buttons around the map
    SetUsable(false);
    SetSwitchingMaps(true);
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

// Called when the player presses the phone's back button. If they are on the world map, opens the city from which they came. On the
// other pages of the menu, asks whether they want to quit. Returns true if another part of the game may react to the press.
bool WorldMapMenu::OnGoogleBackButtonPressed() {
    const bool isWorldMapVisible = GetObject().IsActive();   // false if the player is in a city or a level
    if (!isWorldMapVisible) return /*mayOthersReact=*/true;
    if (IsSwitchingMaps()) return /*mayOthersReact=*/false;   // a city is already opening or closing
    const bool isOnMapPage = GetComponentInParent<PageMaps>()->IsScrolledIn();
    if (isOnMapPage) {
        ReopenCityMap();
    } else {
        Zuzivaz::AskWhetherToQuit();   // as on the other pages of the menu while a city is open
    }
    return /*mayOthersReact=*/false;
}

}  // namespace Corvex
