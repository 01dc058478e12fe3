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

// Shows the progress of a city's download. Stops early if the rest would take more than two minutes at the current speed.
CommandEnumerator WaitForDownload(ContentHandle city) {
    constexpr double firstCheck = 1, interval = AddressableManager::DefaultTimeout, maxRemaining = 120;   // seconds
    const auto& bar = PopupManager::GetInstance().GetDownloadProgressBar();
    std::optional<std::int64_t> before;   // empty at first, because bytes from earlier downloads would distort the speed
    for (double nextCheck = Engine::Clock::GetUnscaledTime() + firstCheck; !city.IsDone(); co_yield nullptr) {
        bar->UpdateHandle(city);
        if (Engine::Clock::GetUnscaledTime() < nextCheck) continue;
        const auto [total, arrived] = city.GetDownloadStatus();
        const double speed = static_cast<double>(arrived - before.value_or(0)) / interval;
        if (before && speed * maxRemaining < static_cast<double>(total - arrived)) co_return bar->Hide();
        before = arrived;
        nextCheck += interval;
    }
}

// Calls load() after the download. If the download takes too long, calls fail() instead, and the download continues
// in the background. A download that started over Wi-Fi is cancelled when the device switches to mobile data,
// because the player hasn't agreed to that.
CommandEnumerator AfterDownload(ContentHandle city, std::function<void()> load, std::function<void()> fail) {
    const bool isFree = Engine::Platform::IsNetworkFree();
    co_yield WaitForDownload(city);
    if (city.IsDone()) co_return load();
    fail();
    if (!isFree) co_return;
    co_yield Commands::WaitWhile([city] {
        const auto network = Engine::Platform::GetNetworkReachability();
        return !city.IsDone() && network != Engine::NetworkReachability::ReachableViaCarrierDataNetwork;
    });
    DataFramework::Get<AddressableManager>()->ReleaseCompleted(city);
}

void ReportStep(int step) { DataFramework::Get<ScreenObserver>()->FireMenuProgressionEvent(step, false); }

// Returns the components in the order of the road. The names of their parents are numbered from the end of the road to
// its start, so the highest number comes first.
template <class T>
std::vector<Handle<T>> FindNumbered(const Engine::SceneObject& cityMap) {
    auto found = cityMap.GetComponentsInChildren<T>(true);
    std::ranges::stable_sort(found, std::greater(), [](const auto& each) { return each->GetObject().GetParent()->GetName(); });
    return found;
}

// Returns true while a popup or a transition is visible, or another popup is about to follow.
bool IsScreenTaken() {
    const PopupManager& popups = PopupManager::GetInstance();
    const bool isVisible = static_cast<bool>(popups.GetPopupParent().GetComponentInChildren<Popup::PopupBase>());
    // True until the action that follows a closed popup has run. It may open another popup.
    const bool isActionDue = Zuzivaz::DragDetector::IsBlockedBy(UiBlocker::Popup);
    return isVisible || isActionDue || popups.IsExpectingPu() || popups.IsInTransition();
}

}  // namespace

void LevelMapBehaviour::Describe(Engine::Fields& fields) {
    AUTHORED(fields, menuSceneRoot, avatarTemplate, interfaceQuickStartButton, mapUITransition);
}

void LevelMapBehaviour::OnCreate() {
    if (const auto buttons = DataFramework::Get<GoogleBackButtonManager>()) {
        buttons->RegisterListener(this, BackButtonListener::LevelMap);
    }
    DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] { isOutdated = true; });
    lock.changed = [self = Handle(this)](bool isLocked) {
        if (self) self->OnLocked(isLocked);
    };
    hidden.changed = [self = Handle(this)](bool isHidden) {
        if (!self) return;
        if (isHidden) return self->SetUiTransitionForPuIn(false);
        Commands::RunOn(self->ShowUIAfterPopups(), PopupManager::GetInstance());
    };
}

void LevelMapBehaviour::OnDestroy() {
    FollowPopups(false);
    if (DataFramework::IsNull()) return;
    GetPlayer().ProgressChanged().Remove(this, &LevelMapBehaviour::OnProgressChanged);
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

// --- Opening

void LevelMapBehaviour::SetActive(bool active) { GetObject().SetActive(active); }

void LevelMapBehaviour::SetWorldData(WorldRef newWorldData) {
    Assert::IsTrue(newWorldData != nullptr, "worldData != null");
    ReportStep(300);
    RemoveView();
    worldData = std::move(newWorldData);
    cityName = GetConfiguration().GetSelectedCityName();
    if (!worldData) return;
    cityId = GetConfiguration().GetCityId(worldData->worldName);
    isOwnCityAwaited = !IsCurrentWorld() && (isOwnCityAwaited || IsOwnCityOutOfReach());
    if (!IsEOC()) RepairSouvenirClaims();
    GetComponent<EndOfContentMap>()->SetShown(IsEOC());
    AddView();
}

bool LevelMapBehaviour::IsOwnCityOutOfReach() {
    const bool isAtFestival = EndOfContentMap::IsOpen();   // stays true until the game can load a newly released city
    if (isAtFestival || Engine::Platform::IsNetworkReachable()) return false;
    const CityAddressable own(GetConfiguration().GetCityName(GetPlayer().GetProgress().GetCurrentWorld().GetWorldId()));
    return !DataFramework::Get<AddressableManager>()->IsOnDevice(own.GetAddress());
}

// Marks souvenirs as complete if the player has enough of them, but the saved game doesn't say so.
void LevelMapBehaviour::RepairSouvenirClaims() {
    const auto* city = GetConfiguration().GetCity(worldData->worldName);
    if (!city) return;
    auto& collectables = GetWorldSetting().GetCollection().GetCollectables();
    for (int gate = 0; gate < city->GetGateCount(); ++gate) {
        for (const int index : city->GetCollectableIndicesForGate(gate)) {
            CollectableSetting& each = collectables[index];
            if (each.GetAmount() >= city->GetRequiredAmountForCollectable(index)) each.SetClaimed(true);
        }
    }
}

void LevelMapBehaviour::AddView() {
    isLoading = true;
    const int load = ++loads;
    const auto isWanted = [self = Handle(this), load] { return self && self->loads == load; };
    const auto take = [=, this](Engine::SceneObject& cityMap) {
        if (!isWanted()) return;
        TakeView(cityMap);
        const std::string souvenirs = CityAddressable(cityName).GetCityAssetsAssetAddress();
        DataFramework::Get<AddressableManager>()->PreWarmAssets({souvenirs});   // the start popup of a level shows souvenirs
    };
    const auto fail = [=, this] {
        if (isWanted()) isLoading = false;
    };
    const auto finish = [=, this] {
        if (isWanted()) FinishView();
    };
    const auto showDownload = [](const ContentHandle& handle) {
        Commands::RunOn(WaitForDownload(handle), PopupManager::GetInstance());
    };
    if (IsEOC()) return GetComponent<EndOfContentMap>()->LoadLevel(finish);
    const RuntimeCityAddressable city(cityName);
    const auto loadMap = [=](int retries) {
        if (isWanted()) city.GetMapAsync(take, fail, retries, AddressableManager::DefaultTimeout, showDownload);
    };
    const auto content = DataFramework::Get<AddressableManager>();
    const bool isThere = content->IsOnDevice(city.GetCityMapTemplateAddress());
    const auto download = isThere ? std::nullopt : content->CacheBundles({std::make_shared<CityAddressable>(cityName)}, 0);
    if (!download) return loadMap(3);
    cityDownload = *download;
    downloadingCity = GetCityId();
    Commands::RunOn(AfterDownload(cityDownload, [loadMap] { loadMap(2); }, fail), PopupManager::GetInstance());
}

void LevelMapBehaviour::ExplainMissingCity(int city) const {
    if (!IsDownloading(city)) {
        PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::addressableDownloadFailed);
    } else if (const auto* known = GetConfiguration().GetCity(city)) {
        Zuzivaz::ShowNotice(Translate("pu_cityOnItsWay_text"), {}, known->GetLocalizedName());
    }
}

std::set<std::string> LevelMapBehaviour::GetDynamicAddressesToStay() const {
    return levels ? std::set{CityAddressable(cityName).GetCityMapTemplateAddress()} : std::set<std::string>();
}

void LevelMapBehaviour::TakeView(Engine::SceneObject& cityMap) {
    levels = cityMap;
    Engine::Transform& place = cityMap.GetTransform();
    place.SetParent(&GetComponent<MapScroll>()->GetContent(), false);
    place.SetAnchors({0.5f, 0}, {0.5f, 0});
    place.SetAnchoredPosition({0, MapScroll::baseOffset});
    InitButtons();
    UpdateQuickPlayButton();
    UpdateAvatar();

    auto& progressChanged = GetPlayer().ProgressChanged();
    progressChanged.Remove(this, &LevelMapBehaviour::OnProgressChanged);
    progressChanged.Add(this, &LevelMapBehaviour::OnProgressChanged);
    FinishView();
}

void LevelMapBehaviour::FinishView() {
    ReportStep(IsEOC() ? 500 : 600);
    isLoading = false;
    isLevelMapReady = true;
    levelMapReady();
}

void LevelMapBehaviour::InitButtons() {
    constexpr float shortHeight = 2600, fullHeight = 6800;
    levelButtons = FindNumbered<LevelButton>(*levels);
    gateButtons = FindNumbered<CityGate>(*levels);
    landmarks = levels->GetComponentsInChildren<Landmark>(true);
    MapScroll& scroll = *GetComponent<MapScroll>();
    scroll.SetHeight(gateButtons.size() == 1 ? shortHeight : fullHeight);
    FitStrips();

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
    const auto played = GetComponent<LevelEntry>()->levelIndex;   // set if the player returns from a level
    scroll.FocusViewInstantly(played ? *played : GetWorldSetting().GetCurrentLevel().GetIndex());
}

void LevelMapBehaviour::InitLevels() {
    const int startLevelIndex = GetConfiguration().GetCity(GetCityId())->startLevelIndex;
    for (int i = 0; i < static_cast<int>(std::min(levelButtons.size(), worldData->levels.size())); ++i) {
        const auto& level = worldData->levels[i];
        level->Init(worldData->GetCurveValue(i), {GetCityId(), i}, startLevelIndex + i + 1);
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
    if (!levels) return;
    for (const auto& strip : levels->GetComponentsInChildren<LvlBgQuad>(true)) strip->SetWidth(width);
}

void LevelMapBehaviour::SetActivated(bool isActivated) {
    activated = isActivated;
    GetComponent<MapScroll>()->SetEnabledByMap(activated && !IsEOC());
    for (const auto& button : levelButtons) button->SetActivated(activated);
}

void LevelMapBehaviour::RemoveView() {
    if (DataFramework::IsNull()) return;
    GetPlayer().ProgressChanged().Remove(this, &LevelMapBehaviour::OnProgressChanged);
    if (isLevelMapReady || isLoading) ReportStep(400);
    isLevelMapReady = isLoading = activated = false;
    ++loads;
    if (interfaceQuickStartButton) interfaceQuickStartButton->Hide(false);
    ClearView();
}

// Remembers the pictures near the avatar for PreloadPictures(). Loading all pictures of the map would fill the texture memory,
// and evict pictures that the next screens need.
void LevelMapBehaviour::RememberPictures() {
    const auto ground = levels ? levels->GetComponentInChildren<LvlBgQuad>() : nullptr;
    if (!ground || !avatar) return;
    lastPictures.clear();
    const float place = avatar->GetTransform().GetPosition().y;
    const float halfScreen = ground->GetComponent<Engine::SpriteRenderer>()->GetWorldBounds().size.y * 0.4f;
    for (const auto& picture : levels->GetComponentsInChildren<Engine::SpriteRenderer>()) {
        const Engine::Rect bounds = picture->GetWorldBounds();
        const bool isNear = place > bounds.min.y - halfScreen && place < bounds.GetMax().y + halfScreen;
        if (isNear && picture->GetSprite()) lastPictures.push_back(picture->GetSprite());
    }
}

void LevelMapBehaviour::PreloadPictures() {
    for (const auto& picture : lastPictures) {
        if (const auto sprite = picture.lock()) sprite->texture->Preload();
    }
}

void LevelMapBehaviour::ClearView() {
    RememberPictures();
    levelButtons.clear();
    gateButtons.clear();
    landmarks.clear();
    if (avatar) avatar->Destroy();
    avatar = nullptr;
    if (levels) DataFramework::Get<AddressableManager>()->ReleaseInstance(*levels);
    levels = nullptr;
}

void LevelMapBehaviour::ReAddView() { AddView(); }

// --- Objects on the map

bool LevelMapBehaviour::IsEOC() const { return worldData && worldData->isEOCData; }

int LevelMapBehaviour::GetCityId() const {
    return worldData && !worldData->isEOCData ? cityId : WorldLevelIndex::endOfContentWorld;
}

WorldSetting& LevelMapBehaviour::GetWorldSetting() const { return GetPlayer().GetProgress().GetWorld(GetCityId()); }

bool LevelMapBehaviour::IsCurrentWorld() const {
    return worldData && GetPlayer().GetProgress().GetCurrentWorld().GetWorldId() == GetCityId();
}

std::optional<int> LevelMapBehaviour::GetCityToContinueIn() const {
    if (!worldData || IsEOC() || IsCurrentWorld()) return {};
    UserProgress& progress = GetPlayer().GetProgress();
    const auto* next = GetConfiguration().GetNextCity(GetCityId());
    const bool isBeforeNewCity = next && progress.GetMax() == WorldLevelIndex{next->cityId, 0} && progress.GetEOCWorld().IsOpen();
    if (isBeforeNewCity) return EndOfContentMap::IsOpen() ? WorldLevelIndex::endOfContentWorld : next->cityId;
    return isOwnCityAwaited ? std::optional(progress.GetCurrentWorld().GetWorldId()) : std::nullopt;
}

Handle<LevelButton> LevelMapBehaviour::GetButton(int levelIndex) const {
    return levelIndex >= 0 && levelIndex < static_cast<int>(levelButtons.size()) ? levelButtons[levelIndex] : nullptr;
}

Handle<Landmark> LevelMapBehaviour::GetLandmark(int index) const {
    return index >= 0 && index < static_cast<int>(landmarks.size()) ? landmarks[index] : nullptr;
}

int LevelMapBehaviour::GetCurrentLandmarkIndex() const {
    const auto* city = worldData ? GetConfiguration().GetCity(GetCityId()) : nullptr;
    if (!city) return -1;
    const int count = static_cast<int>(std::min(landmarks.size(), city->landmarks.size()));
    for (int i = 0; i < count; ++i) {
        if (!GetWorldSetting().GetLandmarks()[i].GetClaimed()) return i;
    }
    return -1;
}

void LevelMapBehaviour::UpdateAvatar() {
    if (!levels || IsEOC() || !IsCurrentWorld()) {
        if (avatar) avatar->Destroy();
        avatar = nullptr;
        return;
    }
    if (!avatar) avatar = Engine::SceneObject::Instantiate(*avatarTemplate, &levels->GetTransform());
    const int gate = GetWorldSetting().GetProgressAtGateIndex();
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
void LevelMapBehaviour::OnProgressChanged(const SettingTexts&) {
    isOutdated = IsLocked();
    if (isOutdated) return;
    UpdateAvatar();
    UpdateQuickPlayButton();
}

// Shows the large button and the other controls as soon as the player can use the map. They may still be hidden after a level, or
// after a popup that was closed on another page. Controls that the player has hidden stay hidden.
void LevelMapBehaviour::OnUpdate() {
    if (!activated || IsLocked() || hidden.IsHeld() || !PopupManager::GetInstance().IsIdle()) return;
    if (mapUITransition && !mapUITransition->IsManuallyTransited()) mapUITransition->TransitionAllIn();
    if (isOutdated) OnProgressChanged({});
    if (interfaceQuickStartButton && !interfaceQuickStartButton->IsShown()) UpdateQuickPlayButton();
}

// The large button leads to the next level. At a closed gate it shows a lock, and the number of the level behind the gate.
void LevelMapBehaviour::UpdateQuickPlayButton() {
    if (!interfaceQuickStartButton) return;
    UserProgress& progress = GetPlayer().GetProgress();
    const int levelAtEnd = progress.GetEOCWorld().GetEOCLevelIndex().GetValue() + 1;
    if (const auto city = GetCityToContinueIn()) {
        const bool isAtEnd = city == WorldLevelIndex::endOfContentWorld;
        const int levelNumber = isAtEnd ? levelAtEnd : progress.GetCurrentLevelNumber() + progress.IsClosedGateReached();
        return interfaceQuickStartButton->UpdateButton({.levelNumber = levelNumber, .isLastWorldCompleted = isAtEnd});
    }
    const auto button = !IsEOC() && IsCurrentWorld() ? GetButton(GetWorldSetting().GetCurrentLevel().GetIndex()) : nullptr;
    if (!button || !button->GetData()) return interfaceQuickStartButton->Hide(false);
    const Zuzivaz::LevelData& level = *button->GetData();
    const bool isAtGate = progress.IsClosedGateReached();
    constexpr int firstLevelOffered = 2;
    if (!isAtGate && level.absoluteLevelNumber < firstLevelOffered) return interfaceQuickStartButton->Hide(false);

    InterfaceQuickStartButton::Look look;
    look.isMarkedHard = level.IsMarkedHard() && !isAtGate;   // at a gate, the button shows the next level instead
    look.levelIndex = level.worldLevelIndex.levelIndex;
    look.levelNumber = level.absoluteLevelNumber + (isAtGate ? 1 : 0);
    if (progress.IsFinalGateReached() && !GetConfiguration().GetNextCity(GetCityId())) {
        look.isMarkedHard = false;
        look.isLastWorldCompleted = true;
        look.levelNumber = levelAtEnd;
    }
    interfaceQuickStartButton->UpdateButton(look);
}

// --- Input

void LevelMapBehaviour::OnLocked(bool isLocked) {
    blocks.clear();
    if (!isLocked) return;
    blocks.push_back(Zuzivaz::DragDetector::SetActiveBlock(UiBlocker::LevelMapBlockingQueue));
    if (const auto menuUi = GetMenuUi()) blocks.push_back(menuUi->SetUIBlock());
}

bool LevelMapBehaviour::OnGoogleBackButtonPressed() {
    if (!GetObject().IsActive()) return true;
    if (IsLocked()) return false;
    Zuzivaz::AskWhetherToQuit();
    return false;
}

// --- Controls

void LevelMapBehaviour::SetUiTransitionForPuIn(bool transIn) {
    const auto slide = [transIn](const Handle<Zuzivaz::InterfaceTransition>& controls) {
        if (controls && controls->GetObject().IsActive()) transIn ? controls->TransitionAllIn() : controls->TransitionAllOut();
    };
    if (!GetPage() || GetPage()->IsScrolledIn()) slide(mapUITransition);
    if (const auto menuUi = GetMenuUi()) slide(menuUi->GetTransition());
}

void LevelMapBehaviour::FollowPopups(bool follows) {
    PopupManager::firstPopupOpening.Remove(this, &LevelMapBehaviour::OnFirstPuOpening);
    PopupManager::lastPopupClosing.Remove(this, &LevelMapBehaviour::OnLastPuClosing);
    if (!follows) return;
    PopupManager::firstPopupOpening.Add(this, &LevelMapBehaviour::OnFirstPuOpening);
    PopupManager::lastPopupClosing.Add(this, &LevelMapBehaviour::OnLastPuClosing);
}

void LevelMapBehaviour::OnFirstPuOpening() {
    if (!hidden.IsHeld() && GetObject().IsActive()) SetUiTransitionForPuIn(false);
}

void LevelMapBehaviour::OnLastPuClosing() {
    Commands::RunOn(ShowUIAfterPopups(), PopupManager::GetInstance());
    if (hidden.IsHeld() || !GetObject().IsActive()) return;
    if (!IsLocked()) UpdateQuickPlayButton();   // LevelReturn may have hidden the button before the popup opened
}

// Shows the controls as soon as no other popup or level follows. Otherwise they would appear for a moment in between. Runs on
// PopupManager, because the map may be hidden by the time the controls can return.
CommandEnumerator LevelMapBehaviour::ShowUIAfterPopups() {
    const bool isSeen = !PopupManager::GetInstance().IsCovered();   // behind a closed curtain, the controls can return at once
    if (isSeen) co_yield Commands::WaitForFrames(1);                // the next popup may be requested later in this frame
    while (isSeen && IsScreenTaken()) {
        co_yield Commands::WaitWhile(IsScreenTaken);
        // While the map is locked, the next event may be about to open its popup. So wait for up to a second. The player can't use
        // the controls during that time anyway.
        const double limit = Engine::Clock::GetUnscaledTime() + 1;
        co_yield Commands::WaitWhile([=, this] {
            return IsLocked() && !IsScreenTaken() && !GoodsFlight::IsUnderWay() && Engine::Clock::GetUnscaledTime() < limit;
        });
    }
    if (!hidden.IsHeld()) ShowUI();
}

void LevelMapBehaviour::Leave() {
    if (mapUITransition) mapUITransition->TransitionAllOut();
    GetComponent<MapScroll>()->StopMovement();
}

}  // namespace Corvex
