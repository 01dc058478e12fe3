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

UserNonPersistent& GetSelected() { return GetPlayer().GetNonPersistent(); }
void MarkSign(const char* what, int cityId) {
    TimeLogger::Log(fmt::format("WorldMapMenu.UpdateButtons {} City {}", what, cityId));
}
template <class Sign>
void Remove(Handle<Sign>& sign) {
    if (sign) sign->GetObject().Destroy();
    sign = nullptr;
}
bool ShowsEndOfContent() { return DataFramework::Get<GameConfigBehaviour>()->GetUI().eocTournaments.show; }

}  // namespace

void WorldMapMenu::Describe(Engine::Fields& fields) {
    AUTHORED(fields, scrollRect, backButton, loadingSignTemplate, comingSoonSignTemplate, endOfContentSignTemplate, seaTemplate);
}

LevelMapBehaviour& WorldMapMenu::GetLevelMap() const {
    return *GetObject().GetParent()->GetComponentInChildren<LevelMapBehaviour>(true);
}

void WorldMapMenu::OnCreate() {
    instance = this;
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(this, BackButtonListener::WorldMap);
    backButton->clicked.Add(*this, [this] { OnGoogleBackButtonPressed(); });
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] {
        if (!IsActive()) return;
        UpdateButtons();
        if (activated && SelectOpenCity()) InstantFocus(GetSelected().GetSelectedWorldId());
    });
    Popup::SceneTransition::abandoned.Add(this, &WorldMapMenu::OnTransitionAbandoned);
    scrollRect->changed.Add(*this, [this](Engine::Vector2) {
        if (const auto menuUi = GetComponentInParent<MenuUI>()) menuUi->GetSettings()->SetSettingsVisibilityNoSound(false);
    });
}

void WorldMapMenu::OnEnable() { DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this); }

void WorldMapMenu::OnDisable() {
    if (DataFramework::IsNotNull()) DataFramework::Get<AddressableManager>()->RemoveAddressesRegister(*this);
}

void WorldMapMenu::OnDestroy() { blocks.clear(); }

void WorldMapMenu::OnUpdate() {
    if (!activated) return;
    for (const auto& [place, slot] : slots) {
        if (IsCloseToView(place)) LoadSign(place);
    }
}

void WorldMapMenu::SetShown(bool isShown) { GetObject().SetActive(isShown); }

void WorldMapMenu::SetActivated(bool isActivated) {
    activated = isActivated;
    scrollRect->SetEnabled(activated);
    for (const auto& [place, slot] : slots) {
        if (slot.loadedCitySign) slot.loadedCitySign->SetActivated(activated);
        slot.loadingCitySign->UpdateLockedState(GetPlayer().GetProgress().GetWorld(slot.id).GetUnlocked());
    }
    if (endOfContentSign) endOfContentSign->SetActivated(activated);
    if (activated && comingSoonSign) comingSoonSign->CheckForRelease();
}

void WorldMapMenu::SetBlocked(bool isBlocked) {
    blocks.clear();
    if (!isBlocked) return;
    // Keep the player from opening another page while a city is about to open.
    blocks.push_back(DragDetector::SetActiveBlock(UiBlocker::Screen));
    if (const auto menuUi = GetComponentInParent<MenuUI>()) blocks.push_back(menuUi->SetUIBlock());
}

// --- Signs

// Adds signs for new cities. Signs of withdrawn cities stay until the next start of the game. Clears the configuration's cache
// first, because cities may have been released since the last call.
void WorldMapMenu::UpdateButtons() {
    const TimedSection timed("WorldMapMenu.UpdateButtons");
    GetConfiguration().contentContainer->ClearCachedRunningCities();
    const auto cities = GetConfiguration().GetCities(true);
    if (cities.size() < slots.size()) return;
    const int count = static_cast<int>(cities.size());
    for (int place = 0; place < count; ++place) {
        const auto found = slots.find(place);
        if (found != slots.end() && found->second.id == cities[place]->cityId) continue;
        AddSlot(place, cities[place]->cityId);
    }
    scrollRect->content->SetHeight(Engine::Canvas::referenceSize.y - GetOffset(count));
    AddEnd(count);
}

void WorldMapMenu::AddSlot(int place, int cityId) {
    MarkSign("UpdateCityAndDownload Start", cityId);
    Slot& slot = slots[place];
    if (slot.loadedCitySign) DataFramework::Get<AddressableManager>()->ReleaseInstance(slot.loadedCitySign->GetObject());
    if (!slot.loadingCitySign) {
        PlaceSea(Engine::SceneObject::Instantiate(*seaTemplate).GetTransform(), place);
        slot.loadingCitySign = Engine::SceneObject::Instantiate(*loadingSignTemplate).GetComponent<LoadingCitySign>();
        Place(*slot.loadingCitySign, place);
    }
    slot = {.id = cityId, .loadingCitySign = slot.loadingCitySign};
    slot.loadingCitySign->Setup(GetConfiguration().GetCity(cityId)->GetLocalizedName(), [self = Handle(this), place] {
        if (!self) return;
        self->slots[place].manualReload = true;
        self->slots[place].failedLoading = false;
    });
    slot.loadingCitySign->UpdateLockedState(GetPlayer().GetProgress().GetWorld(cityId).GetUnlocked());
    const int furthest = GetPlayer().GetProgress().GetMaxWorld();
    if (cityId == furthest || cityId == furthest + 1 || cityId == GetSelected().GetSelectedWorldId()) LoadSign(place);
}

void WorldMapMenu::AddEnd(int place) {
    if (!seaBehindEnd) seaBehindEnd = Engine::SceneObject::Instantiate(*seaTemplate).GetTransform();
    PlaceSea(*seaBehindEnd, place);
    if (ShowsEndOfContent()) {
        Remove(comingSoonSign);
        if (!endOfContentSign) {
            auto& sign = Engine::SceneObject::Instantiate(*endOfContentSignTemplate);
            endOfContentSign = sign.GetComponent<GenericSign>();
            endOfContentSign->GetCityButton()->clicked.Add(*this, [this] { if (!IsBlocked()) OpenCityMap(endOfContent); });
        }
        endOfContentSign->Init(endOfContent, place);
        Place(*endOfContentSign, place);
        return;
    }
    Remove(endOfContentSign);
    if (!comingSoonSign) {
        comingSoonSign = Engine::SceneObject::Instantiate(*comingSoonSignTemplate).GetComponent<ComingSoonSign>();
        comingSoonSign->Init(place, [self = Handle(this)] { if (self) self->UpdateButtons(); });
    }
    Place(*comingSoonSign, place);
}

void WorldMapMenu::LoadCitySign(int cityId) {
    if (slots.empty()) UpdateButtons();
    for (const auto& [place, slot] : slots) {
        if (slot.id == cityId) LoadSign(place);
    }
}

void WorldMapMenu::LoadSign(int place) {
    Slot& slot = slots[place];
    if (slot.isLoading || slot.failedLoading || slot.loadedCitySign) return;
    slot.isLoading = true;
    MarkSign("Download Start", slot.id);
    slot.loadingCitySign->GetObject().SetActive(true);
    const auto isWanted = [self = Handle(this), place, id = slot.id] { return self && self->slots[place].id == id; };
    const auto take = [=, this](Engine::SceneObject& object) {
        if (isWanted()) TakeSign(place, object);
    };
    const auto fail = [=, this] {
        if (!isWanted()) return;
        Slot& failed = slots[place];
        MarkSign("Download Fail", failed.id);
        failed.isLoading = false;
        failed.failedLoading = true;
        failed.loadingCitySign->FailedLoading(std::exchange(failed.manualReload, false));
    };
    const auto showDownload = [=, this](const ContentHandle& handle) {
        if (isWanted()) slots[place].loadingCitySign->ShowDownload(handle);
    };
    constexpr int retries = 3;
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(slot.id));
    if (slot.manualReload) DataFramework::Get<AddressableManager>()->AllowRetry(city.GetCitySignTemplateAddress());
    city.GetSignAsync(take, fail, retries, AddressableManager::DefaultTimeout, showDownload);
}

void WorldMapMenu::TakeSign(int place, Engine::SceneObject& object) {
    Slot& slot = slots[place];
    MarkSign("Download End", slot.id);
    slot.isLoading = slot.manualReload = false;
    slot.loadedCitySign = object.GetComponent<GenericSign>();
    slot.loadingCitySign->GetObject().SetActive(false);
    Place(*slot.loadedCitySign, place);
    slot.loadedCitySign->Init(slot.id, place);
    slot.loadedCitySign->SetActivated(activated);
    slot.loadedCitySign->GetCityButton()->clicked.Add(*this, [this, id = slot.id] {
        if (IsBlocked()) return;
        const auto* city = GetConfiguration().GetCity(id);
        if (city && city->levelCount > 0) return OpenCityMap(id);
        Zuzivaz::ShowNotice(Translate("pu_message_lastLevelWon"));
    });
}

Handle<GenericSign> WorldMapMenu::GetCitySign(int cityId) const {
    for (const auto& [place, slot] : slots) {
        if (slot.id == cityId) return slot.loadedCitySign;
    }
    return endOfContentSign;
}

Handle<GenericSign> WorldMapMenu::GetCurrentCitySign() const { return GetCitySign(GetSelected().GetSelectedWorldId()); }

std::set<std::string> WorldMapMenu::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    for (const auto& [place, slot] : slots) {
        const bool isSelected = slot.id == GetSelected().GetSelectedWorldId();
        if (!isSelected && !IsCloseToView(place)) continue;
        addresses.insert(CityAddressable(GetConfiguration().GetCityName(slot.id)).GetCitySignTemplateAddress());
    }
    return addresses;
}

// --- Positions

float WorldMapMenu::GetOffset(int place) const { return firstSignOffset - signSpacing * static_cast<float>(place); }

void WorldMapMenu::Place(Engine::Component& sign, int place) const {
    Engine::Transform& transform = sign.GetTransform();
    transform.SetParent(&*scrollRect->content, false);
    transform.SetAnchors({0.5f, 0}, {0.5f, 0});
    transform.SetAnchoredPosition({0, Engine::Canvas::referenceSize.y / 2 - GetOffset(place)});
}

void WorldMapMenu::PlaceSea(Engine::Transform& sea, int place) const {
    Place(sea, place);
    sea.SetLocalScale({place % 2 == 1 ? -1 : 1, 1, 1});   // mirrors every second picture, to hide the repetition
}

bool WorldMapMenu::IsCloseToView(int place) const {
    const float height = scrollRect->GetTransform().GetSize().y;
    return std::abs(GetOffset(place) - scrollRect->content->GetAnchoredPosition().y) <= height;
}

void WorldMapMenu::InstantFocus(int cityId) {
    const auto slot = std::ranges::find(slots, cityId, [](const auto& each) { return each.second.id; });
    const int end = endOfContentSign ? endOfContentSign->GetIndex() : 0;
    const float offset = GetOffset(slot != slots.end() ? slot->first : end);   // the city's sign may not be loaded yet
    scrollRect->StopMovement();
    const float lowest = scrollRect->GetTransform().GetSize().y - scrollRect->content->GetSize().y;
    scrollRect->content->SetAnchoredPosition({0, glm::clamp(offset, lowest, 0.0f)});
}

CommandEnumerator WorldMapMenu::FocusView(int place) {
    const CommandLibrary::Ref<float> y([this] { return scrollRect->content->GetAnchoredPosition().y; },
                                       [this](float value) { scrollRect->content->SetAnchoredPosition({0, value}); });
    const float lowest = scrollRect->GetTransform().GetSize().y - scrollRect->content->GetSize().y;
    const float target = glm::clamp(GetOffset(place), lowest, 0.0f);
    const double seconds = std::max(std::abs(target - y.GetValue()) / speedToNextCity, 0.2f);
    co_yield Commands::ChangeTo(y, target, seconds, Ease::InOutHermite(0, 0));
}

// --- Opening a city

void WorldMapMenu::ReopenCityMap() {
    SelectOpenCity();
    OpenCityMap(GetSelected().GetSelectedWorldId());
}

// If the selected city can't be opened any more, for example because it was withdrawn, selects the furthest city that the player
// has reached.
bool WorldMapMenu::SelectOpenCity() {
    UserProgress& progress = GetPlayer().GetProgress();
    const int selected = GetSelected().GetSelectedWorldId();
    const bool isOpen = selected == endOfContent
                            ? EndOfContentMap::IsOpen()
                            : GetConfiguration().GetCity(selected) && progress.GetWorld(selected).GetUnlocked();
    if (!isOpen) GetSelected().SetSelectedWorldId(progress.GetCurrentWorld().GetWorldId());
    return !isOpen;
}

void WorldMapMenu::OpenCityMap(int cityId) {
    ++openings;
    if (cityId != std::exchange(lastCityId, cityId)) timeout = firstTimeout;
    cityBefore = GetSelected().GetSelectedWorldId();
    GetSelected().SetSelectedWorldId(cityId);
    Commands::RunOn(UnblockOnFailure(Open(cityId)), *DataFramework::Get<MainThreadDispatcher>());
}

CommandEnumerator WorldMapMenu::Open(int cityId) {
    const TimedSection timed("OpenCityMap");
    const CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    buttonHold.emplace();
    SetBlocked(true);
    SetActivated(false);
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
    if (!download->world) co_return;

    map.SetActive(true);
    map.SetWorldData(download->world);
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    if (!map.IsLevelMapReady()) {
        map.SetActive(false);
        ReturnAfterFailure(true);
        co_return;
    }
    SetShown(false);
    map.SetActivated(true);
    SetBlocked(false);
    map.LevelMapEntered();
    if (map.IsEOC()) map.GetComponent<MapVisits>()->ScheduleLatecomers();   // opens the tutorial about the festival
    buttonHold.reset();
    co_yield Commands::WaitForFrames(5);
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
}

// Downloads and loads the city's data. If that needs mobile data, asks the player first.
CommandEnumerator WorldMapMenu::LoadCity(int cityId, DownloadRef download) {
    TimedSection timed("OpenCityMap.DownloadCity");
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(cityId));
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    const bool isThere = content->HasCity(cityId);
    if (isThere) timed.outcome = " With Available";
    // If the city is already being downloaded over mobile data, the player has agreed to that before.
    const bool hasAgreed = GetLevelMap().IsDownloading(cityId) && Engine::Platform::IsNetworkReachable();
    if (!isThere && !hasAgreed && !Engine::Platform::IsNetworkFree()) {
        const auto answer = std::make_shared<std::optional<bool>>();
        co_yield AskForDownload(answer);
        if (*answer != true) {
            timed.outcome = " With Fail";
            ReturnAfterFailure(false);
            co_return;
        }
    }
    const double deadline = Engine::Clock::GetRealtime() + timeout;
    if (!isThere) content->AllowRetry(city.GetAddress());
    if (!isThere) co_yield Renew(cityId, timeout);
    city.GetDataAsync([download](const auto& world) { download->world = world; },
                      [download] { download->hasFailed = true; }, 0,
                      std::max(deadline - Engine::Clock::GetRealtime(), minTimeout),
                      [download](const ContentHandle& handle) { download->handle = handle; });
    co_yield Commands::WaitWhile([download] {
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(download->handle);
        return !download->world && !download->hasFailed;
    });
    if (download->hasFailed) ReturnAfterFailure(true);
}

// If the city isn't on the device yet, only updates its level data. Everything else is downloaded with its map.
CommandEnumerator WorldMapMenu::Renew(int cityId, int seconds) {
    const auto content = DataFramework::Get<AddressableManager>();
    const auto city = std::make_shared<CityAddressable>(GetConfiguration().GetCityName(cityId));
    const auto levels = std::make_shared<CityLevelsAddressable>(*city);
    const bool isNew = cityId != endOfContent && !content->IsOnDevice(city->GetAddress());
    if (isNew && !content->IsOnDevice(levels->GetAddress())) co_return;
    const auto renewal = isNew ? content->CacheBundles({levels}, timeoutForLevels, false)
                               : content->CacheBundles({city}, seconds, false);
    if (!renewal) co_return;
    co_yield Commands::WaitWhile([renewal] {
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(*renewal);
        return !renewal->IsDone();
    });
    content->ReleaseCompleted(*renewal);
    if (content->HasNewer(*levels)) content->ReleaseAssets(Addressables{levels});   // an older version may be in memory
}

CommandEnumerator WorldMapMenu::AskForDownload(std::shared_ptr<std::optional<bool>> answer) {
    buttonHold.reset();
    Zuzivaz::AskForDownload([answer](bool isYes) { *answer = isYes; });
    co_yield Commands::WaitWhile([answer] { return !*answer; });
    buttonHold.emplace();
}

// Returns to the world map because the city couldn't be opened. If that took too long, the next attempt gets more time.
void WorldMapMenu::ReturnAfterFailure(bool wasSlow) {
    if (wasSlow) timeout += addedAfterFailure;
    GetSelected().SetSelectedWorldId(cityBefore);
    RevealWorldMap();
    if (lastCityId == GetPlayer().GetProgress().GetCurrentWorld().GetWorldId()) GetLevelMap().AwaitOwnCity();
    GetLevelMap().ExplainMissingCity(lastCityId);
}

void WorldMapMenu::RevealWorldMap() {
    SetShown(true);
    SetBlocked(false);
    SetActivated(true);
    PopupManager::GetInstance().GetDownloadProgressBar()->Hide();
    PopupManager::GetInstance().TransitionOut();
    buttonHold.reset();
}

// --- Errors

// If `steps` fail, lets the player use the current screen again. While the curtain is closed, OnTransitionAbandoned() handles
// errors instead.
CommandDelegate WorldMapMenu::UnblockOnFailure(Steps steps) {
    return Commands::Try(std::move(steps), [self = Handle(this)] {
        if (!self) return;
        self->SetBlocked(false);
        self->SetActivated(IsActive());
        self->buttonHold.reset();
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

CommandEnumerator WorldMapMenu::RecoverOnWorldMap() {
    const CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    co_yield Zuzivaz::ZuzivazSceneManager::WaitForUnloaded();
    LevelMapBehaviour& map = GetLevelMap();
    map.GetMenuSceneRoot()->SetActive(true);
    map.RemoveView();
    map.SetActive(false);
    map.FollowPopups(true);
    map.GetComponent<LevelEntry>()->levelIndex = {};
    GetPlayer().GetProgress().GetTileSetEvent().SetIsInLevel(false);
    AudioController::GetInstance().FadeOutMusic();
    AudioController::GetInstance().FadeInMenuMusic();
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    Engine::Guard([this] {
        UpdateButtons();
        InstantFocus(GetSelected().GetSelectedWorldId());
    });
    RevealWorldMap();
    ShowPage();
    PopupManager::GetInstance().ShowErrorPU(Zuzivaz::ErrorType::Unknown);
}

// Opens the page with the map.
bool WorldMapMenu::ShowPage() {
    const auto& bar = BottomUi::GetInstance();
    if (!bar || bar->IsSelected<PageMaps>()) return false;
    bar->SelectElement(bar->GetIndex<PageMaps>());
    return true;
}

// --- Leaving a city

void WorldMapMenu::CloseCityMap(const Attention& attention, const ProgressStruct& progress) {
    if (attention) Commands::RunOn(UnblockOnFailure(Return(attention, progress, false)), PopupManager::GetInstance());
}

void WorldMapMenu::ReloadCity() {
    Commands::RunOn(UnblockOnFailure(Return(Attention::Take(), {}, true)), PopupManager::GetInstance());
}

CommandEnumerator WorldMapMenu::Return(Attention attention, ProgressStruct progress, bool isReloading) {
    const TimedSection timed("CloseCityMap");
    CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    if (ShowPage()) attention = Attention::Take();
    attention.Keep(GetLevelMap().Lock());
    GetLevelMap().Leave();
    SetActivated(false);
    SetBlocked(true);
    int target = progress.didLoadDifferentProgress ? GetPlayer().GetProgress().GetMaxWorld() : GetSelected().GetSelectedWorldId();

    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    GetLevelMap().GetComponent<DogOnMap>()->Remove();
    GetLevelMap().RemoveView();
    GetLevelMap().SetActive(false);
    if (isReloading) {
        const auto city = std::make_shared<CityAddressable>(GetConfiguration().GetSelectedCityName());
        DataFramework::Get<AddressableManager>()->ReleaseAssets(Addressables{city});
    }
    SetShown(true);
    UpdateButtons();
    // If the player leaves the festival or a withdrawn city, continue at the furthest city that they can play. That may be a new
    // city.
    const int current = GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    if (!GetConfiguration().GetCity(target)) target = current;
    if (GetSelected().GetSelectedWorldId() != endOfContent && !GetConfiguration().GetSelectedCity()) {
        GetSelected().SetSelectedWorldId(current);
    }
    LoadCitySign(target);
    const auto* next = progress.newWorldUnlocked ? GetConfiguration().GetNextCity(target) : nullptr;
    const int opening = next ? next->cityId : endOfContent;
    if (next) LoadCitySign(opening);
    const double deadline = Engine::Clock::GetUnscaledTime() + maxSignSeconds;
    co_yield Commands::WaitWhile([=, this] {
        const bool isThere = GetCitySign(target) && (opening == endOfContent || GetCitySign(opening));
        return !isThere && Engine::Clock::GetUnscaledTime() < deadline;
    });
    InstantFocus(target);
    SetActivated(true);
    const auto sign = progress.newWorldUnlocked ? GetCitySign(opening) : nullptr;
    if (sign) sign->PrepareUnlockAnimation();
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
    transition = nullptr;
    if (sign) {
        co_yield WithTimeout("UnlockCity", [=, this] { return CommandDelegate(UnlockCity(sign)); });
        sign->EndUnlockAnimation();   // in case the animation has failed
    } else if (progress.newWorldUnlocked && opening == endOfContent && !ShowsEndOfContent()) {
        Zuzivaz::ShowNotice(Translate("pu_message_theEnd"), OpenFlags::ShowBGRays);
    }
    SetBlocked(false);
    attention.ReleaseKept();
    if (sign && opening != endOfContent) DueTutorials::ShowNewCity(*sign);
    attention = {};
    if (isReloading) {
        ReopenCityMap();
        --openings;   // `openings` only counts cities that the player has opened
    }
}

CommandEnumerator WorldMapMenu::UnlockCity(Handle<GenericSign> sign) {
    const CommandLibrary::Token fastForward = FastForward::Offer([] { return !PopupManager::GetInstance().IsPlayerBusy(); });
    co_yield Commands::WaitForSeconds(0.5);
    co_yield FocusView(sign->GetIndex());
    co_yield sign->GetUnlockCommands();
}

bool WorldMapMenu::OnGoogleBackButtonPressed() {
    if (!GetObject().IsActive()) return true;
    if (!IsBlocked() && GetComponentInParent<PageMaps>()->IsScrolledIn()) ReopenCityMap();   // otherwise another page is visible
    return false;
}

}  // namespace Corvex
