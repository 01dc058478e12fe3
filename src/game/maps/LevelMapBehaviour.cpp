#include "game/maps/LevelMapBehaviour.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/DownloadProgressBar.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/EndOfContentMap.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/MapScroll.h"
#include "game/maps/city/CityGate.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/city/LvlBgQuad.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Handle;
using Popup::PopupManager;
using Popup::UiBlocker;

REGISTER_COMPONENT(LevelMapBehaviour)

namespace {

// Shows the progress of a download until it is complete. Stops early if the rest would take more than two minutes at the current
// speed. The download itself then continues.
CommandEnumerator WaitForDownload(ContentHandle download) {
    constexpr double firstCheck = 1, checkInterval = 30, maxRemaining = 120;   // seconds
    const auto& bar = PopupManager::GetInstance().GetDownloadProgressBar();
    std::optional<std::int64_t> bytesAtLastCheck;   // empty until the first check, which doesn't know the speed yet
    double nextCheck = Engine::Clock::GetUnscaledTime() + firstCheck;
    while (!download.IsDone()) {
        bar->UpdateHandle(download);
        if (Engine::Clock::GetUnscaledTime() >= nextCheck) {
            const auto [totalBytes, loadedBytes] = download.GetDownloadStatus();
            const double speed = static_cast<double>(loadedBytes - bytesAtLastCheck.value_or(0)) / checkInterval;
            const bool isTooSlow = bytesAtLastCheck && speed * maxRemaining < static_cast<double>(totalBytes - loadedBytes);
            if (isTooSlow) co_return bar->Hide();   // after a completed download, the bar hides itself
            bytesAtLastCheck = loadedBytes;
            nextCheck += checkInterval;
        }
        co_yield nullptr;   // waits for the next frame
    }
}

// Waits for the download of a city, and then calls load(). If it takes too long, calls fail() instead, and the download continues
// in the background.
CommandEnumerator AfterDownload(ContentHandle download, std::function<void()> load, std::function<void()> fail) {
    const bool hasStartedOverWifi = Engine::Platform::IsOnWifi();
    co_yield WaitForDownload(download);
    if (download.IsDone()) co_return load();
    fail();
    // The player has agreed to a download that started over mobile data, so let it finish. But if it started over Wi-Fi, cancel it
    // when the device switches to mobile data.
    if (!hasStartedOverWifi) co_return;
    co_yield Commands::WaitWhile([download] {
        const auto network = Engine::Platform::GetNetworkReachability();
        return !download.IsDone() && network != Engine::NetworkReachability::ReachableViaCarrierDataNetwork;
    });
    DataFramework::Get<AddressableManager>()->Release(download);   // only cancels it if it is still running; keeps complete files
}

// Steps of loading a map, with the numbers that analytics expects.
enum Step { LoadingBegins = 300, MapRemoved = 400, FestivalReady = 500, CityReady = 600 };

void ReportStep(Step step) { DataFramework::Get<ScreenObserver>()->FireMenuProgressionEvent(step, /*isLast=*/false); }

// Returns the components in the order of the road. The names of their parents are numbered from the end of the road to
// its start, for example from "Level_01" to "Level_60". So the highest number comes first.
template <class T>
std::vector<Handle<T>> FindNumbered(const Engine::SceneObject& cityMap) {
    auto found = cityMap.GetComponentsInChildren<T>(/*withInactive=*/true);
    const auto getParentName = [](const auto& each) { return each->GetObject().GetParent()->GetName(); };
    std::ranges::stable_sort(found, std::greater(), getParentName);
    return found;
}

// Returns true while a popup or a transition is visible, or another popup may follow at once.
bool IsScreenTaken() {
    const PopupManager& popups = PopupManager::GetInstance();
    const bool isPopupVisible = static_cast<bool>(popups.GetPopupParent().GetComponentInChildren<Popup::PopupBase>());
    // The player can't drag the pages of the menu while a popup is open. Dragging stays blocked until the popup's callback has
    // returned, which may open the next popup.
    const bool isDraggingBlocked = Zuzivaz::DragDetector::IsBlockedBy(UiBlocker::Popup);
    return isPopupVisible || isDraggingBlocked || popups.IsExpectingPopup() || popups.IsInTransition();
}

}  // namespace

void LevelMapBehaviour::Describe(Engine::Fields& fields) {
    AUTHORED(fields, menuSceneRoot, avatarTemplate, interfaceQuickStartButton, mapUITransition);
}

void LevelMapBehaviour::OnCreate() {
    if (const auto buttons = DataFramework::Get<GoogleBackButtonManager>()) {
        buttons->RegisterListener(this, BackButtonListener::LevelMap);
    }
    DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this);   // keeps the city's map in memory
    // A newer configuration can change where the large button leads. OnUpdate() updates the button then.
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] { isOutdated = true; });
    // Other classes can lock the map or hide its controls by taking a token. `changed` is called when somebody takes the first
    // token, and when the last token is destroyed.
    lock.changed = [self = Handle(this)](bool isLocked) {
        if (self) self->OnLocked(isLocked);
    };
    controlsHidden.changed = [self = Handle(this)](bool isHidden) {
        if (!self) return;
        if (isHidden) {
            self->SlideControls(/*transIn=*/false);
        } else {
            self->ShowUIAfterPopups();
        }
    };
}

void LevelMapBehaviour::OnDestroy() {
    HideControlsDuringPopups(false);
    if (DataFramework::IsNull()) return;   // the game is quitting, and the player's progress can't be used any more
    GetPlayer().ProgressChanged().Remove(this, &LevelMapBehaviour::OnProgressChanged);
    // From now on, the content of this map needn't stay in memory.
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

// --- Opening

void LevelMapBehaviour::SetActive(bool active) { GetObject().SetActive(active); }

// Shows another city on this map, or the Lantern Festival, which follows the last city. Only begins to load its objects.
// IsLoading() returns true until they are there.
void LevelMapBehaviour::SetWorldData(WorldRef newWorldData) {
    Assert::IsTrue(newWorldData != nullptr, "the city has no data");   // only logs a warning
    ReportStep(LoadingBegins);
    RemoveView();
    worldData = std::move(newWorldData);
    // The name of the version that the player gets: an experiment can select a shorter version of the same city.
    cityName = GetConfiguration().GetSelectedCityName();
    if (!worldData) return;
    cityId = GetConfiguration().GetCityId(worldData->worldName);
    // If the furthest city couldn't be opened, the large button leads there, until the player is in that city.
    const bool isFurthestCity = IsCurrentWorld();
    if (isFurthestCity) {
        leadsToFurthestCity = false;
    } else if (IsFurthestCityUnavailable()) {
        leadsToFurthestCity = true;
    }
    if (!IsLanternFestival()) RepairSouvenirClaims();
    GetComponent<EndOfContentMap>()->SetShown(IsLanternFestival());
    AddView();
}

// Returns true if the furthest city that the player has reached isn't on the device, and can't be downloaded without a network.
bool LevelMapBehaviour::IsFurthestCityUnavailable() {
    if (EndOfContentMap::IsOpen()) return false;   // the player can go on at the Lantern Festival
    if (Engine::Platform::IsNetworkReachable()) return false;
    const CityAddressable furthest(GetConfiguration().GetCityName(GetPlayer().GetProgress().GetCurrentWorld().GetWorldId()));
    return !DataFramework::Get<AddressableManager>()->IsOnDevice(furthest.GetAddress());
}

// Players collect souvenirs to open gates. Marks souvenirs as complete if the player has enough of them, but the
// saved game doesn't say so.
void LevelMapBehaviour::RepairSouvenirClaims() {
    const auto* city = GetConfiguration().GetCity(worldData->worldName);
    if (!city) return;
    auto& collectables = GetWorldSetting().GetCollection().GetCollectables();
    for (int gate = 0; gate < city->GetGateCount(); ++gate) {
        for (const int index : city->GetCollectableIndicesForGate(gate)) {
            CollectableSetting& souvenir = collectables[index];
            if (souvenir.GetAmount() >= city->GetRequiredAmountForCollectable(index)) souvenir.SetClaimed(true);
        }
    }
}

// Loads the map of the city, and shows it. If the map isn't on the device, downloads the whole city first.
void LevelMapBehaviour::AddView() {
    isLoading = true;
    const int generation = ++viewGeneration;
    // Ask this before each step that follows a wait. It returns false if this map was destroyed, or shows something else by then.
    const auto isWanted = [self = Handle(this), generation] { return self && self->viewGeneration == generation; };
    if (IsLanternFestival()) {
        return GetComponent<EndOfContentMap>()->LoadLevel([=, this] {
            if (isWanted()) FinishLoading();
        });
    }

    constexpr int retries = 3;
    constexpr double noTimeout = 0;
    const auto content = DataFramework::Get<AddressableManager>();
    const auto city = std::make_shared<CityAddressable>(cityName);
    if (content->IsOnDevice(city->GetCityMapTemplateAddress())) return LoadCityMap(isWanted, retries);
    const auto download = content->CacheBundles({city}, noTimeout);
    if (!download) return LoadCityMap(isWanted, retries);   // the catalog doesn't list the city, so there is nothing to download
    cityDownload = *download;
    downloadingCity = GetCityId();
    const auto load = [=, this] {
        if (isWanted()) LoadCityMap(isWanted, retries - 1);   // the download was the first attempt
    };
    const auto fail = [=, this] {
        if (isWanted()) isLoading = false;
    };
    // The popup manager runs this, because coroutines on the map stop when the map is hidden. The player may return to the same
    // city before the download has ended.
    Commands::RunOn(AfterDownload(cityDownload, load, fail), PopupManager::GetInstance());
}

// Loads and shows the map of a city that is on the device. If the files there are outdated and lack the map, downloads newer ones,
// and shows the progress. `isWanted` returns false if the player has left this map meanwhile, or if this object was destroyed.
void LevelMapBehaviour::LoadCityMap(std::function<bool()> isWanted, int retryCount) {
    const RuntimeCityAddressable city(cityName);
    const auto show = [=, this](Engine::SceneObject& loadedMap) {
        if (!isWanted()) return;
        ShowCityMap(loadedMap);   // also ends the loading
        const std::string souvenirs = city.GetCityAssetsAssetAddress();
        DataFramework::Get<AddressableManager>()->PreWarmAssets({souvenirs});   // the start popup of a level shows souvenirs
    };
    const auto fail = [=, this] {
        if (isWanted()) isLoading = false;
    };
    const auto showDownload = [](const ContentHandle& handle) {
        Commands::RunOn(WaitForDownload(handle), PopupManager::GetInstance());
    };
    city.GetMapAsync(show, fail, retryCount, AddressableManager::DefaultTimeout, showDownload);
}

// Tells the player why a city didn't open: it is still being downloaded, or the server can't be reached.
void LevelMapBehaviour::ExplainMissingCity(int city) const {
    if (!IsDownloading(city)) {
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
    } else if (const auto* configured = GetConfiguration().GetCity(city)) {
        Zuzivaz::ShowNotice(Translate("pu_cityOnItsWay_text"), Popup::OpenFlags::None, configured->GetLocalizedName());
    }
}

std::set<std::string> LevelMapBehaviour::GetDynamicAddressesToStay() const {
    if (!cityMap) return {};
    return {CityAddressable(cityName).GetCityMapTemplateAddress()};
}

// Called when the city's map is loaded. Adds it to the scrolled area of the screen, and lets it show the player's progress.
void LevelMapBehaviour::ShowCityMap(Engine::SceneObject& loadedMap) {
    cityMap = loadedMap;
    Engine::Transform& transform = cityMap->GetTransform();
    transform.SetParent(&GetComponent<MapScroll>()->GetContent(), /*keepWorldPlace=*/false);
    transform.SetAnchors({0.5f, 0}, {0.5f, 0});
    transform.SetAnchoredPosition({0, MapScroll::baseOffset});
    InitButtons();
    UpdateQuickPlayButton();
    UpdateAvatar();

    auto& progressChanged = GetPlayer().ProgressChanged();
    progressChanged.Remove(this, &LevelMapBehaviour::OnProgressChanged);
    progressChanged.Add(this, &LevelMapBehaviour::OnProgressChanged);
    FinishLoading();
}

// Called when the map is complete. Other parts of the game, such as the widgets around the map, wait for `levelMapReady`.
void LevelMapBehaviour::FinishLoading() {
    ReportStep(IsLanternFestival() ? FestivalReady : CityReady);
    isLoading = false;
    isLevelMapReady = true;
    levelMapReady();
}

// A city's levels, gates and landmarks are objects on its map, and also entries in the configuration. Connects the two. If they
// don't match, logs an error, and uses what both have. At the end, scrolls to the player's level.
void LevelMapBehaviour::InitButtons() {
    constexpr float shortHeight = 2600, fullHeight = 6800;
    levelButtons = FindNumbered<LevelButton>(*cityMap);
    gateButtons = FindNumbered<CityGate>(*cityMap);
    landmarks = cityMap->GetComponentsInChildren<Landmark>(/*withInactive=*/true);
    MapScroll& scroll = *GetComponent<MapScroll>();
    const bool isShortCity = gateButtons.size() == 1;   // an experiment uses shorter cities
    scroll.SetHeight(isShortCity ? shortHeight : fullHeight);
    FitStrips();   // widens the background

    const auto* city = GetConfiguration().GetCity(GetCityId());
    if (!city) return Logger::Log(Logger::LogCode::LevelMapInitialisationError, "No such city", worldData->worldName);
    ReportDifference("landmarks", static_cast<int>(city->landmarks.size()), static_cast<int>(landmarks.size()));
    ReportDifference("gates", city->GetGateCount(), static_cast<int>(gateButtons.size()));
    ReportDifference("levels", static_cast<int>(worldData->levels.size()), static_cast<int>(levelButtons.size()));

    for (int i = 0; i < static_cast<int>(std::min(landmarks.size(), city->landmarks.size())); ++i) {
        landmarks[i]->Init(GetCityId(), i);
    }
    for (int i = 0; i < static_cast<int>(std::min(gateButtons.size(), city->gates.size())); ++i) {
        gateButtons[i]->Init(GetCityId(), i);
    }
    InitLevels();
    std::vector<float> heights;
    for (const auto& button : levelButtons) heights.push_back(button->GetTransform().GetLocalPosition().y);
    scroll.SetLevels(std::move(heights));
    const auto playedLevel = GetComponent<LevelEntry>()->levelIndex;   // set if the player returns from a level
    scroll.FocusViewInstantly(playedLevel ? *playedLevel : GetWorldSetting().GetCurrentLevel().GetIndex());
}

// Connects the level buttons on the map with the levels of the city. Level numbers continue from city to city.
void LevelMapBehaviour::InitLevels() {
    const int startLevelIndex = GetConfiguration().GetCity(GetCityId())->startLevelIndex;
    for (int i = 0; i < static_cast<int>(std::min(levelButtons.size(), worldData->levels.size())); ++i) {
        const auto& level = worldData->levels[i];
        const float winChance = worldData->GetCurveValue(i);
        const int levelNumber = startLevelIndex + i + 1;
        level->Init(winChance, {GetCityId(), i}, levelNumber);
        levelButtons[i]->InjectReference(GetComponent<Zuzivaz::ILevelStartLocation>(), level);
    }
}

void LevelMapBehaviour::ReportDifference(const char* what, int configured, int onMap) const {
    if (configured == onMap) return;
    Logger::Log(Logger::LogCode::LevelMapInitialisationError,
                fmt::format("{} has {} {}, and its map {}", worldData->worldName, configured, what, onMap));
}

void LevelMapBehaviour::SetWidth(float newWidth) {
    width = newWidth;
    FitStrips();
}

void LevelMapBehaviour::FitStrips() {
    if (!cityMap) return;
    for (const auto& strip : cityMap->GetComponentsInChildren<LvlBgQuad>(/*withInactive=*/true)) strip->SetWidth(width);
}

void LevelMapBehaviour::SetActivated(bool isActivated) {
    activated = isActivated;
    GetComponent<MapScroll>()->SetEnabledByMap(activated && !IsLanternFestival());
    for (const auto& button : levelButtons) button->SetActivated(activated);
}

// Removes the city from the map, because a level or another city follows.
void LevelMapBehaviour::RemoveView() {
    const bool isGameClosing = DataFramework::IsNull();
    if (isGameClosing) return;
    GetPlayer().ProgressChanged().Remove(this, &LevelMapBehaviour::OnProgressChanged);
    if (isLevelMapReady || isLoading) ReportStep(MapRemoved);
    isLevelMapReady = isLoading = activated = false;
    ++viewGeneration;   // if AddView() is still loading the map, it won't show it
    if (interfaceQuickStartButton) interfaceQuickStartButton->Hide(/*animate=*/false);
    ClearView();
}

// Remembers the pictures near the avatar for PreloadPictures(). Loading all pictures of the map would fill the texture memory,
// and evict pictures that the next screens need.
void LevelMapBehaviour::RememberPictures() {
    const auto strip = cityMap ? cityMap->GetComponentInChildren<LvlBgQuad>() : nullptr;
    if (!strip || !avatar) return;
    lastPictures.clear();
    constexpr float halfScreenPerStrip = 0.4f;   // a strip of the background is 1700 units high, and a usual screen 1334
    const float halfScreen = strip->GetComponent<Engine::SpriteRenderer>()->GetWorldBounds().size.y * halfScreenPerStrip;
    const float avatarY = avatar->GetTransform().GetPosition().y;
    for (const auto& picture : cityMap->GetComponentsInChildren<Engine::SpriteRenderer>()) {
        const Engine::Rect bounds = picture->GetWorldBounds();
        const bool isNear = avatarY > bounds.min.y - halfScreen && avatarY < bounds.GetMax().y + halfScreen;
        if (isNear && picture->GetSprite()) lastPictures.push_back(picture->GetSprite());
    }
}

void LevelMapBehaviour::PreloadPictures() {
    for (const auto& picture : lastPictures) {
        if (const auto sprite = picture.lock()) sprite->texture->Preload();
    }
}

// Destroys the city's map with everything on it. PreloadPictures() can load the visible pictures again before the player returns.
void LevelMapBehaviour::ClearView() {
    RememberPictures();
    levelButtons.clear();
    gateButtons.clear();
    landmarks.clear();
    if (avatar) avatar->Destroy();
    avatar = nullptr;
    if (cityMap) DataFramework::Get<AddressableManager>()->ReleaseInstance(*cityMap);
    cityMap = nullptr;
}

void LevelMapBehaviour::LoadCityAgain() { AddView(); }

// --- Objects on the map

bool LevelMapBehaviour::IsLanternFestival() const { return worldData && worldData->isEOCData; }

int LevelMapBehaviour::GetCityId() const {
    return worldData && !worldData->isEOCData ? cityId : WorldLevelIndex::endOfContentWorld;
}

WorldSetting& LevelMapBehaviour::GetWorldSetting() const { return GetPlayer().GetProgress().GetWorld(GetCityId()); }

bool LevelMapBehaviour::IsCurrentWorld() const {
    return worldData && GetPlayer().GetProgress().GetCurrentWorld().GetWorldId() == GetCityId();
}

// The large button usually starts the player's next level. Returns the city that the button opens instead, if that level is
// somewhere else. In most cities that the player has finished, the button is hidden, and this returns an empty value.
std::optional<int> LevelMapBehaviour::GetCityToContinueIn() const {
    const bool isNextLevelHere = IsLanternFestival() || IsCurrentWorld();
    if (!worldData || isNextLevelHere) return {};

    // The player had finished all cities, and was at the Lantern Festival when the next city was released. They go on to that city
    // as soon as the game can load it. Until then, they return to the festival.
    UserProgress& progress = GetPlayer().GetProgress();
    const auto* nextCity = GetConfiguration().GetNextCity(GetCityId());
    const bool isAtStartOfNextCity = nextCity && progress.GetMax() == WorldLevelIndex{nextCity->cityId, 0};
    const bool wasReleasedDuringFestival = isAtStartOfNextCity && progress.GetEOCWorld().CanBeVisited();
    if (wasReleasedDuringFestival) {
        const bool mustStayAtFestival = EndOfContentMap::IsOpen();   // until the game can load the next city
        return mustStayAtFestival ? WorldLevelIndex::endOfContentWorld : nextCity->cityId;
    }
    // The game couldn't open the player's furthest city, and showed this one instead. The button tries the furthest city again.
    if (leadsToFurthestCity) return progress.GetCurrentWorld().GetWorldId();
    return {};
}

Handle<LevelButton> LevelMapBehaviour::GetButton(int levelIndex) const {
    return levelIndex >= 0 && levelIndex < static_cast<int>(levelButtons.size()) ? levelButtons[levelIndex] : nullptr;
}

Handle<Landmark> LevelMapBehaviour::GetLandmark(int index) const {
    return index >= 0 && index < static_cast<int>(landmarks.size()) ? landmarks[index] : nullptr;
}

// Landmarks are buildings that players get for their stars, one after another. Returns the index of the next one, or -1 if the
// player has all landmarks of this city.
int LevelMapBehaviour::GetCurrentLandmarkIndex() const {
    const auto* city = worldData ? GetConfiguration().GetCity(GetCityId()) : nullptr;
    if (!city) return -1;
    const int count = static_cast<int>(std::min(landmarks.size(), city->landmarks.size()));
    for (int i = 0; i < count; ++i) {
        if (!GetWorldSetting().GetLandmarks()[i].GetClaimed()) return i;
    }
    return -1;
}

// The player's avatar stands at the furthest level that they have reached, or at the closed gate after it. Other cities
// don't show the avatar.
void LevelMapBehaviour::UpdateAvatar() {
    if (!cityMap || IsLanternFestival() || !IsCurrentWorld()) {
        if (avatar) avatar->Destroy();
        avatar = nullptr;
        return;
    }
    if (!avatar) avatar = Engine::SceneObject::Instantiate(*avatarTemplate, &cityMap->GetTransform());
    const int gate = GetWorldSetting().GetReachedGate();
    const auto button = GetButton(GetWorldSetting().GetCurrentLevel().GetIndex());
    if (gate >= 0 && gate < static_cast<int>(gateButtons.size())) {
        avatar->GetTransform().SetPosition(gateButtons[gate]->GetAvatarAnchor().GetPosition());
    } else if (button) {
        avatar->GetTransform().SetPosition(button->GetAvatarAnchor().GetPosition());
    }
}

void LevelMapBehaviour::SetActiveAvatar(bool active) {
    if (avatar) avatar->SetActive(active);
}

// Updates the avatar and the large button. While the map is locked, an animation shows the new progress, so the
// update has to wait until the map is unlocked.
void LevelMapBehaviour::ShowProgress() {
    isOutdated = IsLocked();
    if (isOutdated) return;
    UpdateAvatar();
    UpdateQuickPlayButton();
}
void LevelMapBehaviour::OnProgressChanged(const SettingTexts&) { ShowProgress(); }

// Shows the large button and the other controls as soon as the player can use the map. They may still be hidden after a level, or
// after a popup that was closed on another page. Controls that the player has hidden stay hidden.
void LevelMapBehaviour::OnUpdate() {
    if (!activated || IsLocked() || controlsHidden.IsHeld() || !PopupManager::GetInstance().IsIdle()) return;
    const bool hasPlayerHiddenControls = mapUITransition && mapUITransition->IsHiddenByPlayer();
    if (mapUITransition && !hasPlayerHiddenControls) mapUITransition->ShowAll();   // does nothing if they are visible
    if (isOutdated) ShowProgress();   // the player has made progress while the map was locked, or the configuration has changed
    if (interfaceQuickStartButton && !interfaceQuickStartButton->IsShown()) UpdateQuickPlayButton();
}

namespace {

using ButtonLook = InterfaceQuickStartButton::Look;

// Players know the levels of the Lantern Festival as master levels.
ButtonLook GetLookOfMasterLevel() {
    const int levelIndex = GetPlayer().GetProgress().GetEOCWorld().GetEOCLevelIndex().GetValue();
    return {.levelNumber = levelIndex + 1, .isMasterLevel = true};
}

// The large button shows the number of the player's next level. Returns its look if that level is in another city.
ButtonLook GetLookForOtherCity(int cityId) {
    if (cityId == WorldLevelIndex::endOfContentWorld) return GetLookOfMasterLevel();
    UserProgress& progress = GetPlayer().GetProgress();
    // The current level is the last one that is unlocked. Until the gate is opened, this is the level before it.
    const bool isNextLevelBehindGate = progress.IsClosedGateReached();
    return {.levelNumber = progress.GetCurrentLevelNumber() + (isNextLevelBehindGate ? 1 : 0)};
}

// The large button shows the number of the player's next level. Returns its look on the map of the player's furthest city.
// `furthestLevel` is the last level that is unlocked. If a closed gate follows, the button shows the number of the level behind it.
ButtonLook GetLookForThisCity(int cityId, const Zuzivaz::LevelData& furthestLevel) {
    UserProgress& progress = GetPlayer().GetProgress();
    const int levelIndex = furthestLevel.worldLevelIndex.levelIndex;
    const bool isLastCity = !GetConfiguration().GetNextCity(cityId);
    if (progress.IsFinalGateReached() && isLastCity) {   // the Lantern Festival is next
        ButtonLook look = GetLookOfMasterLevel();
        look.levelIndex = levelIndex;
        return look;
    }
    const bool isNextLevelBehindGate = progress.IsClosedGateReached();
    if (isNextLevelBehindGate) return {.levelIndex = levelIndex, .levelNumber = furthestLevel.absoluteLevelNumber + 1};
    return {.isMarkedHard = furthestLevel.IsMarkedHard(),
            .levelIndex = levelIndex,
            .levelNumber = furthestLevel.absoluteLevelNumber};
}

}  // namespace

// The large button starts the player's next level, or leads to the city of that level. Shows or hides the button.
void LevelMapBehaviour::UpdateQuickPlayButton() {
    if (!interfaceQuickStartButton) return;
    if (const auto otherCity = GetCityToContinueIn()) {
        return interfaceQuickStartButton->UpdateButton(GetLookForOtherCity(*otherCity));
    }
    const bool isFurthestLevelHere = !IsLanternFestival() && IsCurrentWorld();   // the festival has a large button of its own
    const auto levelButton = isFurthestLevelHere ? GetButton(GetWorldSetting().GetCurrentLevel().GetIndex()) : nullptr;
    if (!levelButton || !levelButton->GetData()) return interfaceQuickStartButton->Hide(/*animate=*/false);

    const Zuzivaz::LevelData& furthestLevel = *levelButton->GetData();
    // If a gate follows the first level, that level stays the furthest one until the gate is opened, even though it is won.
    const bool isFirstLevel = furthestLevel.absoluteLevelNumber < 2 && !GetPlayer().GetProgress().IsClosedGateReached();
    if (isFirstLevel) return interfaceQuickStartButton->Hide(/*animate=*/false);   // new players tap the level itself
    interfaceQuickStartButton->UpdateButton(GetLookForThisCity(GetCityId(), furthestLevel));
}

// --- Input

// Called when the map is locked or unlocked, for example for an animation. A locked map ignores touches, and so does the menu.
void LevelMapBehaviour::OnLocked(bool isLocked) {
    blocks.clear();
    if (!isLocked) return;
    blocks.push_back(Zuzivaz::DragDetector::SetActiveBlock(UiBlocker::LevelMapBlockingQueue));
    if (const auto menuUi = GetMenuUi()) blocks.push_back(menuUi->SetUIBlock());
}

// Returns false if the map has handled the press, and true if the next listener should handle it.
bool LevelMapBehaviour::OnGoogleBackButtonPressed() {
    if (!GetObject().IsActive()) return true;
    if (!IsLocked()) Zuzivaz::AskWhetherToQuit();
    return false;
}

// --- Controls

// Slides the controls of the menu and the map into the screen if `transIn` is true, and out of it otherwise, for example before a
// popup opens.
void LevelMapBehaviour::SlideControls(bool transIn) {
    const auto slide = [transIn](const Handle<Zuzivaz::InterfaceTransition>& controls) {
        if (!controls || !controls->GetObject().IsActive()) return;
        if (transIn) {
            controls->ShowAll();
        } else {
            controls->HideAll();
        }
    };
    const bool isOnOtherPage = GetPage() && !GetPage()->IsScrolledIn();   // the player has dragged the menu to another page
    if (!isOnOtherPage) slide(mapUITransition);
    if (const auto menuUi = GetMenuUi()) slide(menuUi->GetTransition());
}

// The controls slide out while a popup is open, and return after that. Turns this on or off.
void LevelMapBehaviour::HideControlsDuringPopups(bool isOn) {
    PopupManager::firstPopupOpening.Remove(this, &LevelMapBehaviour::OnFirstPuOpening);
    PopupManager::lastPopupClosing.Remove(this, &LevelMapBehaviour::OnLastPuClosing);
    if (!isOn) return;
    PopupManager::firstPopupOpening.Add(this, &LevelMapBehaviour::OnFirstPuOpening);
    PopupManager::lastPopupClosing.Add(this, &LevelMapBehaviour::OnLastPuClosing);
}

void LevelMapBehaviour::OnFirstPuOpening() {
    if (!controlsHidden.IsHeld() && GetObject().IsActive()) SlideControls(/*transIn=*/false);
}

void LevelMapBehaviour::OnLastPuClosing() {
    ShowUIAfterPopups();
    if (controlsHidden.IsHeld() || !GetObject().IsActive()) return;
    if (!IsLocked()) UpdateQuickPlayButton();   // LevelReturn may have hidden the button before the popup opened
}

// Shows the controls of the menu and the map when all popups are closed. This runs on PopupManager, because the routines of the map
// itself stop while it is hidden.
void LevelMapBehaviour::ShowUIAfterPopups() { Commands::RunOn(WaitToShowUI(), PopupManager::GetInstance()); }

// While a popup is open, the buttons and counters of the map are hidden. Called when a popup closes, to show them again. If another
// popup follows, first waits until that is closed, too. Otherwise the buttons would appear for a moment between the two.
CommandEnumerator LevelMapBehaviour::WaitToShowUI() {
    const bool isBehindCurtain = PopupManager::GetInstance().IsCovered();   // then the player can't see them appear, so don't wait
    if (!isBehindCurtain) co_yield WaitForEndOfPopups();
    if (!controlsHidden.IsHeld()) ShowUI();   // an animation on the map may need them to stay hidden
}

// Waits until all popups are closed. Another popup can follow, so this also waits up to a second after each of them.
CommandEnumerator LevelMapBehaviour::WaitForEndOfPopups() {
    co_yield Commands::WaitForFrames(1);   // the code that has closed a popup may open the next one in the same frame
    while (IsScreenTaken()) {              // true while a popup is visible, or is about to open
        co_yield Commands::WaitWhile(IsScreenTaken);
        co_yield WaitForNextPopup();
    }
}

// A popup was closed. Waits until the next one opens, but not longer than a second. Ends at once if no popup can follow.
CommandEnumerator LevelMapBehaviour::WaitForNextPopup() {
    const double deadline = Engine::Clock::GetUnscaledTime() + 1;
    co_yield Commands::WaitWhile([=, this] {
        // The map is locked while offers and tutorials open one after another.
        const bool mayPopupFollow = IsLocked() && !IsScreenTaken();
        const bool areCountersNeeded = GoodsFlight::IsUnderWay();   // rewards are flying to the counters, so show these at once
        return mayPopupFollow && !areCountersNeeded && Engine::Clock::GetUnscaledTime() < deadline;
    });
}

void LevelMapBehaviour::Leave() {
    if (mapUITransition) mapUITransition->HideAll();
    GetComponent<MapScroll>()->StopMovement();
}

}  // namespace Corvex
