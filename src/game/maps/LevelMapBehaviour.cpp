#include "game/maps/LevelMapBehaviour.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Texture.h"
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

constexpr int mapLoadRetries = 3;   // if the map of a city can't be loaded

// Shows a progress bar while the player waits for a download. Ends when the download is complete. From time to time, measures its
// speed. If the rest would take more than two minutes, ends early, and the download continues in the background.
CommandEnumerator WaitForDownload(ContentHandle download) {
    constexpr double firstCheck = 1, checkInterval = 30, maxRemaining = 120;   // seconds
    const auto& bar = PopupManager::GetInstance().GetDownloadProgressBar();
    std::optional<std::int64_t> bytesAtLastCheck;
    double nextCheck = Engine::Clock::GetUnscaledTime() + firstCheck;
    while (!download.IsDone()) {
        bar->UpdateHandle(download);
        if (Engine::Clock::GetUnscaledTime() >= nextCheck) {
            const auto [totalBytes, loadedBytes] = download.GetDownloadStatus();
            if (bytesAtLastCheck) {   // otherwise this is the first check, which can't tell the speed yet
                const double bytesPerSecond = static_cast<double>(loadedBytes - *bytesAtLastCheck) / checkInterval;
                const bool isTooSlow = bytesPerSecond * maxRemaining < static_cast<double>(totalBytes - loadedBytes);
                if (isTooSlow) co_return bar->Hide();   // after a completed download, the bar hides itself
            }
            bytesAtLastCheck = loadedBytes;
            nextCheck += checkInterval;
        }
        co_yield nullptr;   // waits for the next frame
    }
}

// Called when the player opens a city that has to be downloaded. Calls load() after the download. If it is too slow, calls giveUp()
// instead, so that the player needn't wait, and the download continues in the background.
CommandEnumerator AfterDownload(ContentHandle download, std::function<void()> load, std::function<void()> giveUp) {
    co_yield WaitForDownload(download);   // ends early if the download is too slow
    if (download.IsDone()) {
        load();
    } else {
        giveUp();
    }
}

// Steps of loading a map, with the numbers that analytics expects.
enum Step { LoadingBegins = 300, MapRemoved = 400, FestivalReady = 500, CityReady = 600 };

void ReportStep(Step step) { DataFramework::Get<ScreenObserver>()->FireMenuProgressionEvent(step, /*isLast=*/false); }

// Returns the levels or the gates on the map of a city, in the order in which the player reaches them. Their parent objects have
// numbered names. "Level_01" is the last level, and for example "Level_60" the first one. So the highest number comes first.
template <class T>
std::vector<Handle<T>> FindNumbered(const Engine::SceneObject& cityMap) {
    auto found = cityMap.GetComponentsInChildren<T>(/*withInactive=*/true);
    const auto getParentName = [](const auto& each) { return each->GetObject().GetParent()->GetName(); };
    std::ranges::stable_sort(found, std::greater(), getParentName);
    return found;
}

// The buttons and counters of the map are hidden while a popup is open. Returns true if they must stay hidden: a popup or a
// transition is still visible, or the next popup is about to open.
bool IsScreenTaken() {
    const PopupManager& popups = PopupManager::GetInstance();
    const bool isPopupVisible = static_cast<bool>(popups.GetPopupParent().GetComponentInChildren<Popup::PopupBase>());
    // Closing a popup can open the next one. Between the two, no popup is visible, but the player still can't drag the menu.
    const bool isPopupBlockingMenu = Zuzivaz::DragDetector::IsBlockedBy(UiBlocker::Popup);
    return isPopupVisible || isPopupBlockingMenu || popups.IsExpectingPopup() || popups.IsInTransition();
}

}  // namespace

void LevelMapBehaviour::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, menuSceneRoot, avatarTemplate, interfaceQuickStartButton, mapUITransition);
}

// Connects the map with everything to which it reacts: the back button of the phone, a new configuration, and other classes that
// lock the map or hide its controls.
void LevelMapBehaviour::OnCreate() {
    if (const auto buttons = DataFramework::Get<GoogleBackButtonManager>()) {
        buttons->RegisterListener(this, BackButtonListener::LevelMap);
    }
    DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this);   // keeps the city's map in memory
    // A newer configuration can change where the large button leads. OnUpdate() updates the button then.
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] { isOutdated = true; });
    // While the map plays an animation, for example, it has to ignore touches. The code that does this calls lock.Hold(), which
    // returns a token. The map stays locked until all such tokens are destroyed. `changed` is called when this begins and ends.
    // `controlsHidden` works in the same way for the buttons and counters around the map.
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

// Disconnects the map from everything that outlives it.
void LevelMapBehaviour::OnDestroy() {
    HideControlsDuringPopups(false);   // the map no longer reacts when popups open and close
    if (DataFramework::IsNull()) return;   // the game is quitting: the player's progress and the content are already gone
    GetPlayer().ProgressChanged().Remove(this, &LevelMapBehaviour::OnProgressChanged);
    // The content manager asks each registered object which content must stay in memory. This map needs none any more.
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

// --- Opening

void LevelMapBehaviour::SetActive(bool active) { GetObject().SetActive(active); }

// Called when the player opens a city, or the Lantern Festival, which follows the last city. Starts to load its map, and shows it
// when it is complete. IsLoading() returns true until then.
void LevelMapBehaviour::SetWorldData(WorldRef newWorldData) {
    Assert::IsTrue(newWorldData != nullptr, "the city has no data");   // only logs a warning
    ReportStep(LoadingBegins);
    RemoveView();   // the map of the previous city
    worldData = std::move(newWorldData);
    cityName = GetConfiguration().GetSelectedCityName();   // an experiment can select a shorter version of the same city
    if (!worldData) return;
    cityId = GetConfiguration().GetCityId(worldData->worldName);
    if (!IsLanternFestival()) RepairSouvenirClaims();   // the festival has no souvenirs
    GetComponent<EndOfContentMap>()->SetShown(IsLanternFestival());
    AddView();   // starts to load the map
}

// Players collect souvenirs to open gates. Each souvenir is complete when they have enough copies of it, and is saved as "claimed"
// then. If a newer configuration requires fewer copies, a souvenir can be complete without being claimed. Corrects this.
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

// Loads the map of the city that the player has opened, and shows it. If the city isn't on the device, downloads it first. The
// Lantern Festival has no map, so this only loads its next level.
void LevelMapBehaviour::AddView() {
    isLoading = true;
    const int generation = ++viewGeneration;
    // While the map is loaded, the player may open another city, or the game may quit. After that, isWanted() returns false.
    const auto isWanted = [self = Handle(this), generation] { return self && self->viewGeneration == generation; };
    if (IsLanternFestival()) {
        return GetComponent<EndOfContentMap>()->LoadLevel([=, this] {
            if (isWanted()) FinishLoading();
        });
    }
    const std::string mapOfCity = CityAddressable(cityName).GetCityMapTemplateAddress();
    if (DataFramework::Get<AddressableManager>()->IsOnDevice(mapOfCity)) {
        LoadCityMap(isWanted, mapLoadRetries);
    } else {
        DownloadCity(isWanted);
    }
}

// Downloads the city that the player has opened, and then shows its map. If that takes too long, the player can go on elsewhere,
// and the download continues in the background. `isWanted` returns false if the player has left this city meanwhile.
void LevelMapBehaviour::DownloadCity(std::function<bool()> isWanted) {
    constexpr double noTimeout = 0;   // AfterDownload() decides whether it takes too long
    const auto city = std::make_shared<CityAddressable>(cityName);
    const auto download = DataFramework::Get<AddressableManager>()->CacheBundles({city}, noTimeout);
    if (!download) return LoadCityMap(isWanted, mapLoadRetries);   // no catalog lists the city, so it can't be downloaded
    cityDownload = *download;
    downloadingCity = GetCityId();
    const auto load = [=, this] {
        if (isWanted()) LoadCityMap(isWanted, mapLoadRetries - 1);   // the download was the first attempt
    };
    const auto giveUp = [=, this] {
        if (isWanted()) isLoading = false;
    };
    // The popup manager runs this, because coroutines on the map stop when the map is hidden.
    Commands::RunOn(AfterDownload(cityDownload, load, giveUp), PopupManager::GetInstance());
}

// Loads the map of a city that is on the device, and shows it. `isWanted` returns false if the player has left this city meanwhile.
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
    // The files on the device may be outdated, and lack the map. Newer ones are downloaded then, and this function is called.
    const auto showProgressBar = [](const ContentHandle& download) {
        Commands::RunOn(WaitForDownload(download), PopupManager::GetInstance());
    };
    city.GetMapAsync(show, fail, retryCount, AddressableManager::DefaultTimeout, showProgressBar);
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
    if (GetCityId() == downloadingCity) downloadingCity = {};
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

// Called when the map of a city was loaded, with its levels, gates and landmarks. Connects them with the player's progress, and
// scrolls to the player's level.
void LevelMapBehaviour::InitButtons() {
    constexpr float shortHeight = 2600, fullHeight = 6800;
    levelButtons = FindNumbered<LevelButton>(*cityMap);
    gateButtons = FindNumbered<CityGate>(*cityMap);
    landmarks = cityMap->GetComponentsInChildren<Landmark>(/*withInactive=*/true);   // the map's file already has them in order
    const bool isShortCity = gateButtons.size() == 1;   // an experiment uses shorter cities
    GetComponent<MapScroll>()->SetHeight(isShortCity ? shortHeight : fullHeight);
    FitStrips();   // makes the background as wide as the screen

    const auto* city = GetConfiguration().GetCity(GetCityId());
    if (!city) return Logger::Log(Logger::LogCode::LevelMapInitialisationError, "No such city", worldData->worldName);
    // The configuration also lists what the city contains. If the map has more or less, log an error, and use what both have.
    ReportDifference("landmarks", static_cast<int>(city->landmarks.size()), static_cast<int>(landmarks.size()));
    ReportDifference("gates", city->GetGateCount(), static_cast<int>(gateButtons.size()));
    ReportDifference("levels", static_cast<int>(worldData->levels.size()), static_cast<int>(levelButtons.size()));
    const int landmarkCount = static_cast<int>(std::min(landmarks.size(), city->landmarks.size()));
    const int gateCount = static_cast<int>(std::min(gateButtons.size(), city->gates.size()));
    for (int i = 0; i < landmarkCount; ++i) landmarks[i]->Init(GetCityId(), i);
    for (int i = 0; i < gateCount; ++i) gateButtons[i]->Init(GetCityId(), i);
    InitLevels();
    ScrollToPlayer();
}

// Called when the map of a city was loaded. Scrolls to the level from which the player returns, or to their next level if they have
// just opened the city.
void LevelMapBehaviour::ScrollToPlayer() {
    MapScroll& scroll = *GetComponent<MapScroll>();
    std::vector<float> levelHeights;
    for (const auto& button : levelButtons) levelHeights.push_back(button->GetTransform().GetLocalPosition().y);
    scroll.SetLevels(std::move(levelHeights));   // from now on, `scroll` knows where each level is
    const auto playedLevel = GetComponent<LevelEntry>()->levelIndex;   // empty if the player doesn't return from a level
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

// Called before the map is destroyed, usually because a level begins. Remembers the pictures around the player's avatar. After the
// level, PreloadPictures() loads them first, because the player will see them first. It doesn't load all pictures of the map: they
// would fill the texture memory, and evict pictures that the next screens need.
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

// Returns true if the player's next level is in another city, which they couldn't open because it had to be downloaded first. The
// download may be complete by now.
bool LevelMapBehaviour::IsNextCityAwaited() const {
    if (!worldData || IsLanternFestival() || IsCurrentWorld()) return false;
    const int nextCity = GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    const CityAddressable content(GetConfiguration().GetCityName(nextCity));
    const bool isFestival = nextCity == WorldLevelIndex::endOfContentWorld;   // has no map, so its levels are enough
    const std::string address = isFestival ? content.GetCityDataAssetAddress() : content.GetAddress();
    return !DataFramework::Get<AddressableManager>()->IsOnDevice(address) || nextCity == downloadingCity;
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
    // The map and the configuration should have the same number of landmarks. If they don't, InitButtons() has logged an error.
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

// Updates the avatar and the large button. While the map is locked, an animation shows the new progress, so the update has to wait
// until the map is unlocked. It also waits for popups. Otherwise, the button would appear when the popup of the next level opens.
void LevelMapBehaviour::ShowProgress() {
    isOutdated = IsLocked() || PopupManager::GetInstance().HasOpenPopup();
    if (isOutdated) return;
    UpdateAvatar();
    UpdateQuickPlayButton();
}
void LevelMapBehaviour::OnProgressChanged(const SettingTexts&) { ShowProgress(); }

// The controls around the map, such as its buttons and counters, are hidden during animations and popups. Makes sure that they are
// visible and up to date when the player can use the map again.
void LevelMapBehaviour::OnUpdate() {
    const bool canPlayerUseMap = activated && !IsLocked() && PopupManager::GetInstance().IsIdle();
    if (!canPlayerUseMap || controlsHidden.IsHeld()) return;
    const bool hasPlayerHiddenControls = mapUITransition && mapUITransition->IsHiddenByPlayer();   // there is a button for it
    if (mapUITransition && !hasPlayerHiddenControls) mapUITransition->ShowAll();   // does nothing if they are visible
    if (isOutdated) ShowProgress();   // there was progress behind an animation or a popup, or the configuration has changed
    // The large button has its own animation. UpdateQuickPlayButton() also shows it, if there is a level that it can start.
    if (interfaceQuickStartButton && !interfaceQuickStartButton->IsShown()) UpdateQuickPlayButton();
}

namespace {

using ButtonLook = InterfaceQuickStartButton::Look;

// Returns how the large button looks if it leads to the Lantern Festival. Players know the festival's levels as master levels.
ButtonLook GetLookForFestival() {
    const int levelIndex = GetPlayer().GetProgress().GetEOCWorld().GetEOCLevelIndex().GetValue();
    return {.levelNumber = levelIndex + 1, .isMasterLevel = true};
}

// The large button on the map starts the player's next level, and shows its number. Returns how the button looks in the furthest
// city that the player has reached. `lastUnlocked` is the last level there that they can play. Usually, this is the next level. But
// if they have already won it, a closed gate follows, and the next level is behind the gate.
ButtonLook GetLookForThisCity(int cityId, const Zuzivaz::LevelData& lastUnlocked) {
    UserProgress& progress = GetPlayer().GetProgress();
    const bool isLastCity = !GetConfiguration().GetNextCity(cityId);
    ButtonLook look;
    if (progress.IsFinalGateReached() && isLastCity) {
        look = GetLookForFestival();   // the Lantern Festival is behind the last gate
    } else if (progress.IsClosedGateReached()) {
        look.levelNumber = lastUnlocked.absoluteLevelNumber + 1;
    } else {
        look.levelNumber = lastUnlocked.absoluteLevelNumber;
        look.isMarkedHard = lastUnlocked.IsMarkedHard();
    }
    look.levelIndex = lastUnlocked.worldLevelIndex.levelIndex;   // a tap starts this level, or explains the closed gate after it
    return look;
}

}  // namespace

// The large button on the map starts the player's next level. If they are waiting for the download of its city, the button leads
// there, or to the Lantern Festival if they can play on there meanwhile. Updates the button, and hides it in other cities.
void LevelMapBehaviour::UpdateQuickPlayButton() {
    if (!interfaceQuickStartButton) return;
    if (IsNextCityAwaited()) {
        const ButtonLook lookForNextCity = {.levelNumber = GetPlayer().GetProgress().GetCurrentLevelNumber()};
        return interfaceQuickStartButton->UpdateButton(EndOfContentMap::IsOpen() ? GetLookForFestival() : lookForNextCity);
    }
    const bool isFurthestCity = !IsLanternFestival() && IsCurrentWorld();   // the festival has a large button of its own
    const auto levelButton = isFurthestCity ? GetButton(GetWorldSetting().GetCurrentLevel().GetIndex()) : nullptr;
    if (!levelButton || !levelButton->GetData()) return interfaceQuickStartButton->Hide(/*animate=*/false);

    // New players have to tap the first level itself, so the button stays hidden until they have won that level. Winning a level
    // usually unlocks the next one. If a closed gate prevents that, IsClosedGateReached() tells that the level was won.
    const Zuzivaz::LevelData& lastUnlocked = *levelButton->GetData();
    const bool hasWonFirstLevel = lastUnlocked.absoluteLevelNumber > 1 || GetPlayer().GetProgress().IsClosedGateReached();
    if (!hasWonFirstLevel) return interfaceQuickStartButton->Hide(/*animate=*/false);
    interfaceQuickStartButton->UpdateButton(GetLookForThisCity(GetCityId(), lastUnlocked));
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
    // If the player has dragged the menu to another page, they can't see the controls of the map, only those of the menu.
    const bool isMapOutOfSight = GetPage() && !GetPage()->IsScrolledIn();
    if (!isMapOutOfSight) slide(mapUITransition);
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

// A popup was closed, and the buttons and counters of the map are still hidden. If another popup may follow, waits for it for up to
// a second, so that they don't appear for a moment between the two.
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
