#include "game/maps/LevelReturn.h"

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "game/ads/IAdProvider.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/audio/AudioController.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/AvatarWalk.h"
#include "game/maps/CityUpdate.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/EndOfContentMap.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MainScreenRewardView.h"
#include "game/maps/MapScroll.h"
#include "game/maps/StarLanding.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/city/CityGate.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/effects/StampEffect.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/popups/rewards/TicketEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/piggybank/PiggyBankButton.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Engine::Vector3;
using Popup::PopupManager;

REGISTER_COMPONENT(LevelReturn)

const LevelReturn::Step LevelReturn::changes[] = {
    {"Rewards", &LevelReturn::ShowRewards},
    {"PiggyBank", &LevelReturn::ShowPiggyBank},
    {"Landmark", &LevelReturn::ShowLandmark},
    {"Gate", &LevelReturn::ShowGate},
    {"Unlocked", &LevelReturn::ShowUnlocked},
    {"ClosedGate", &LevelReturn::ShowClosedGate},
};

const LevelReturn::Step LevelReturn::ends[] = {
    {"CheckForReloadCity", &LevelReturn::CheckForReloadCity},
    {"ForceRestart", &LevelReturn::CheckForForceRestart},
    {"AutoStartPlayPU", &LevelReturn::OpenNextLevel},
};

LevelMapBehaviour& LevelReturn::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

void LevelReturn::OnCreate() {
    GetMap().claimed.Add(*this, [this](const ProgressStruct& progress) {
        GetComponent<CityUpdate>()->PrefetchContent();
        ApplyProgress(progress);
    });
    GetComponent<EndOfContentMap>()->nextCityFound.Add(*this, [this] {
        Commands::RunOn(GetWorldUnlockCommands(Attention::Take(), {.newWorldUnlocked = true}), PopupManager::GetInstance());
    });
}

void LevelReturn::ShowPlayPU(std::shared_ptr<Zuzivaz::LevelData> level, std::shared_ptr<Zuzivaz::LevelContext> context,
                             bool force) {
    GetComponent<LevelEntry>()->ShowPlayPU(std::move(level), std::move(context), force);
}

// --- Return to the map

void LevelReturn::LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress) {
    if (!GetComponent<LevelEntry>()->levelIndex) return;
    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = {};
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    GetMap().FollowPopups(false);
    Commands::RunOn(ComeBack(type, newProgress, GetMap().Lock()), PopupManager::GetInstance());
}

CommandEnumerator LevelReturn::ComeBack(LeaveLevelType type, ProgressStruct newProgress, CommandLibrary::Token) {
    const CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    LevelMapBehaviour& map = GetMap();
    co_yield WithTimeout("TransitionIn", [] {
        return CommandDelegate(PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes));
    });
    map.PreloadPictures();
    map.GetMenuSceneRoot()->SetActive(true);
    map.SetUiTransitionForPuIn(false);
    if (const auto menuUi = map.GetMenuUi()) menuUi->GetSettings()->SetSettingsVisibilityNoSound(false);
    co_yield WithTimeout("Unload", [] { return CommandDelegate(Zuzivaz::ZuzivazSceneManager::WaitForUnloaded()); });

    if (WorldMapMenu::IsActive()) {   // the level was started from another page, while the world map was open
        WorldMapMenu::GetInstance()->GetObject().SetActive(false);
        map.SetActive(true);
    }
    const bool isWithdrawn = !map.IsEOC() && !GetConfiguration().GetCity(map.GetCityId());   // can happen during a level
    if (!isWithdrawn) map.ReAddView();
    GetComponent<CityUpdate>()->PrefetchContent();
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    co_yield Commands::WaitForFrames(1);
    AudioController::GetInstance().FadeOutMusic();
    AudioController::GetInstance().FadeInMenuMusic();
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    if (map.IsLevelMapReady()) {
        map.SetActivated(true);
        ApplyProgress(newProgress, type);
        co_return;
    }
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Land();   // without an animation
    GetComponent<LevelEntry>()->levelIndex = {};
    map.FollowPopups(true);
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::Take(), newProgress);
    if (!isWithdrawn) PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::addressableDownloadFailed);
}

void LevelReturn::ApplyProgress(const ProgressStruct& newProgress, std::optional<LeaveLevelType> type) {
    const auto next = GetComponent<MapVisits>()->Begin(MapOccasion::LevelReturn);
    next->attention = Attention::Take();
    next->progress = newProgress;
    next->leaveType = type;
    next->mayOpenNextLevel = newProgress.HasLevelProgress();
    if (!runner.IsRunning()) next->attention.Keep(GetMap().Lock());   // a queued visit locks the map later, in ShowAll()
    const auto show = [next, self = Handle(this), transition = PopupManager::GetInstance().HoldTransition()]() mutable {
        return self->ShowAll(next, std::exchange(transition, nullptr));
    };
    runs.Enqueue(Commands::Try(Commands::Routine(show), [self = Handle(this)] {
        if (self) self->EndVisit();
    }));
    if (!runner.IsRunning()) runner = Commands::RunOn(runs, PopupManager::GetInstance());
}

CommandDelegate LevelReturn::RunStep(const char* name, Show step) {
    return WithTimeout(name, [=, self = Handle(this)] { return self->Begin(name, step); });
}

CommandDelegate LevelReturn::RunStep(const Step& step) {
    TimeLogger::Log(std::string("LevelMapBehaviour.ApplyProgress ") + step.name);
    return RunStep(step.name, [this, &step] { return CommandDelegate((this->*step.show)()); });
}

// Shows all changes on the map, step by step. If the player does something else meanwhile, skips the remaining steps.
// Settle() then shows the final state without animations.
CommandEnumerator LevelReturn::ShowAll(std::shared_ptr<MapVisit> newVisit, CommandLibrary::Token transition) {
    TimeLogger::LogStart("LevelMapBehaviour.ApplyProgress Start");
    visit = newVisit;
    visit->attention.Keep(GetMap().Lock());
    co_yield WithTimeout("Prepare", [this] { return Prepare(), Commands::None(); });
    GetMap().SetActiveAvatar(true);
    GetMap().ShowUI();   // the controls slide in while the curtain opens
    const CommandLibrary::Token fastForward = FastForward::Offer([] { return !PopupManager::GetInstance().IsPlayerBusy(); });
    if (visit->leaveType) {
        co_yield WithTimeout("TransitionOut",
                              [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    }
    transition = nullptr;
    for (const Step& step : changes) {
        if (!visit->attention.IsOver()) co_yield RunStep(step);
    }
    if (!visit->attention.IsOver()) visit->YieldAttention();
    co_yield GetComponent<MapVisits>()->RunTurns(visit,
                                                  [this](const char* name, Show step) { return RunStep(name, std::move(step)); });
    co_yield WithTimeout("Settle", [this] { return CommandDelegate(Settle()); });
    for (const Step& step : ends) {
        if (!visit->attention.IsOver()) co_yield RunStep(step);
    }
    EndVisit();
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
    TimeLogger::LogEnd("LevelMapBehaviour.ApplyProgress End");
}

void LevelReturn::EndVisit() {
    GetMap().FollowPopups(true);   // usually done by ShowRewards(), which may have failed
    if (GetMap().IsActivated()) GetComponent<LevelEntry>()->levelIndex = {};   // otherwise the player has entered the next level
    visit = nullptr;
}

// --- Preparation

// Makes the map look as it did before the level, so that the steps can animate the changes.
void LevelReturn::Prepare() {
    MiniTournamentManager::GetSetting().canProcess = false;   // stays false until MapVisits lets the tournament show its progress
    StarLanding& stars = *GetComponent<StarLanding>();
    stars.Settle();
    const bool isSeen = !PopupManager::GetInstance().IsCovered();   // false after a level, because the curtain is still closed
    if (GetProgress().HasAnyProgress() || !visit->leaveType) GetMap().GetQuickStartButton()->Hide(isSeen);
    if (!IsOnCityMap()) return;
    const auto level = GetComponent<LevelEntry>()->levelIndex;
    if (const auto button = level ? GetMap().GetButton(*level) : nullptr) stars.Hide(*button, GetProgress());
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Hold(GetProgress());
    if (GetProgress().newLevelUnlocked || GetProgress().closedGateReached) {
        GetComponent<AvatarWalk>()->PlaceAtStart(GetProgress());
    }
    if (GetProgress().hasLandmarkProgress) ClaimLandmark();
    if (GetProgress().hasGateProgress) GetMap().GetGates().at(GetProgress().unlockedGateIndex)->SetActiveAnimationMode(true);
}

// Claims the landmark and grants its gift, which ShowLandmark() shows later. Both are saved at the same time, so the gift is
// neither lost nor granted twice. If the configuration lacks the gift, the player can still claim the landmark another time.
void LevelReturn::ClaimLandmark() {
    const int index = GetProgress().GetUnlockedLandmarkIndex();
    LandmarkSetting& landmark = GetMap().GetWorldSetting().GetLandmarks()[index];
    if (landmark.GetClaimed()) return;
    const auto& picture = GetMap().GetLandmarks().at(index);
    const auto goods = picture->FindGift();
    visit->progress.hasLandmarkProgress = goods.has_value();
    if (!goods) return;
    picture->SetInTransition(true);
    landmark.SetClaimed(true);
    Zuzivaz::GiftEffectData gift;
    gift.gift = {.goods = *goods, .giftType = GiftType::Landmark};
    BundleContents::RandomizeGoods(gift.gift.goods, GetPlayer(), 0);
    using namespace AnalyticsDataDispatching;
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::Landmark, ItemReceivedReasonGroup::Landmark}, gift.gift.goods);
    landmarkGift = std::move(gift);
}

// --- Steps

CommandEnumerator LevelReturn::ShowRewards() {
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) {
        if (visit->leaveType == LeaveLevelType::Win) {
            constexpr int maxFrames = 1800;
            co_yield Commands::WaitForCall(
                [this, rewards](Commands::Done done) { rewards->PlayMainScreenRewardsAnimation(GetProgress(), done); },
                maxFrames);
        } else {
            rewards->UpdateButtonStatesNoRewardsWon();
        }
    }
    DataFramework::Get<Ads::IAdProvider>()->UpdateSmartAds();
    GetMap().FollowPopups(true);
    const auto stars = GetComponent<StarLanding>();
    stars->LandGolden();
    stars->LandBlue();
    co_yield Commands::WaitWhile([stars] { return !stars->IsOver(); });
}

CommandEnumerator LevelReturn::ShowPiggyBank() {
    if (GetProgress().piggyBankCoinsOld == GetProgress().piggyBankCoinsNew) co_return;
    if (const auto bank = GetComponentInChildren<PiggyBankButton>(true)) {
        co_yield bank->UpdateProgress(GetProgress().piggyBankCoinsNew);
    }
}

CommandEnumerator LevelReturn::ShowLandmark() {
    if (!GetProgress().hasLandmarkProgress || !IsOnCityMap()) co_return;
    const auto landmark = GetMap().GetLandmark(GetProgress().GetUnlockedLandmarkIndex());
    WorldMapMenu::GetInstance()->LoadCitySign(GetMap().GetCityId());
    InterfaceLandmarkUi::GetInstance()->ShowOpenAnimation();
    co_yield Commands::WaitForSeconds(1.1);
    if (auto gift = std::exchange(landmarkGift, {})) {
        constexpr int maxFlightFrames = 180, framesUntilCounting = 2;
        co_yield PopupManager::GetInstance().ShowPUAndWaitForClose<Zuzivaz::GiftEffect>(std::move(gift));
        // Wait until the counters have counted up, because StampSign() covers them.
        co_yield Commands::WaitWhile(&GoodsFlight::IsUnderWay, maxFlightFrames);
        co_yield Commands::WaitForFrames(framesUntilCounting);
        const auto gold = GetMap().GetMenuUi()->GetGoldCounter();
        co_yield Commands::WaitWhile([gold] { return gold && gold->IsCounting(); }, maxFlightFrames);
    }
    co_yield StampSign();
    MapScroll& scroll = *GetComponent<MapScroll>();
    const float y = landmark->GetTransform().GetParent()->GetLocalPosition().y;
    const float currentLevelOffset = scroll.GetOffset(GetMap().GetWorldSetting().GetCurrentLevel().GetIndex());
    co_yield scroll.FocusViewTo(visit->attention, MapScroll::baseOffset - y - 100);
    co_yield landmark->GetShowLandmardEffectCommands();
    Commands::RunOn(ScrollBack(currentLevelOffset), *this);
}

// Scrolls from the landmark back to the player's level. Waits until the player has been idle for 1.5 seconds, so that they can
// take a selfie first. A touch interrupts the scrolling until the player is idle again. If they open the popup of a level, the
// map scrolls at once. If they scroll the map themselves, it stays there.
CommandEnumerator LevelReturn::ScrollBack(float currentLevelOffset) {
    MapScroll& scroll = *GetComponent<MapScroll>();
    constexpr double requiredIdleSeconds = 1.5, scrollSeconds = 1.5, secondsBelowPopup = 0.5;
    const auto isTouched = [] { return !Engine::Input::GetTouches().empty(); };
    double idleSeconds = 0;
    for (float place = scroll.GetCurrentOffset(); place != currentLevelOffset; place = scroll.GetCurrentOffset()) {
        co_yield Commands::WaitForFrames(1);
        if (scroll.GetCurrentOffset() != place) co_return;
        if (PopupManager::GetInstance().GetPopup<Zuzivaz::PopupPlay>()) {
            co_yield scroll.FocusViewInTime(Attention::Ask(), currentLevelOffset, secondsBelowPopup);
            co_return;
        }
        const bool isIdle = !isTouched() && !GetMap().IsLocked() && Attention::Ask();
        idleSeconds = isIdle ? idleSeconds + Engine::Clock::GetUnscaledDelta() : 0;
        if (idleSeconds < requiredIdleSeconds) continue;
        Engine::RunningRoutine scrolling =
            Commands::RunOn(scroll.FocusViewInTime(Attention::Ask(), currentLevelOffset, scrollSeconds), *this);
        co_yield Commands::WaitWhile([=] { return scrolling.IsRunning() && !isTouched(); });
        scrolling.Stop();
        idleSeconds = 0;
    }
}

// Shows how the city's sign gets the stamp of the new landmark. Does nothing if the sign can't be loaded.
CommandEnumerator LevelReturn::StampSign() {
    const auto& worldMap = WorldMapMenu::GetInstance();
    constexpr int maxLoadFrames = 60;   // short, because the sign started loading before the gift was shown
    co_yield Commands::WaitWhile([] { return !WorldMapMenu::GetInstance()->GetCurrentCitySign(); }, maxLoadFrames);
    Zuzivaz::StampEffectData data;
    data.signTemplate = dynamic_cast<CitySign*>(worldMap->GetCurrentCitySign().Get());
    data.landmarkIndex = GetProgress().GetUnlockedLandmarkIndex();
    if (data.signTemplate) co_yield PopupManager::GetInstance().ShowPUAndWaitForClose<Zuzivaz::StampEffect>(data);
}

CommandEnumerator LevelReturn::ShowGate() {
    if (!GetProgress().hasGateProgress || !IsOnCityMap()) co_return;
    InterfaceTicketUi::GetInstance()->ShowOpenAnimation();
    co_yield Commands::WaitForSeconds(0.25);
    const auto gate = GetMap().GetGates().at(GetProgress().unlockedGateIndex);
    MapScroll& scroll = *GetComponent<MapScroll>();
    co_yield scroll.FocusViewTo(visit->attention, scroll.GetOffsetOf(gate->GetTransform().GetLocalPosition().y));
    co_yield FlyTicket(GetProgress().unlockedGateIndex);
    co_yield Commands::WaitForSeconds(0.3);
}

// The ticket grows in the middle of the screen, and then shrinks into the gate.
CommandEnumerator LevelReturn::FlyTicket(int gate) {
    InterfaceTicketUi& ticketUi = *InterfaceTicketUi::GetInstance();
    const auto ticket = ticketUi.GetTicket();
    const auto goal = GetMap().GetGates().at(gate);
    Engine::Transform& place = ticket->GetTransform();
    co_yield LiftTicket(*ticket);
    place.SetPosition(Engine::Camera::GetMain()->ScreenToWorld(Engine::Screen::GetSize() / 2.0f));
    place.SetLocalScale(Vector3(2.4f));
    const Vector3 end = goal->GetTransform().TransformPoint({0, 206, 0});
    co_yield Commands::Parallel(Commands::MoveToSeparateEase(place, end, 0.5, Ease::InSin(), Ease::OutSin()),
                                Commands::ScaleTo(place, 0.7f, 0.5, Ease::OutSin()));
    goal->Open();
    ticketUi.LandTicket();
    co_yield Commands::PlayAudio(SoundEffectType::GateOpened);
}

CommandEnumerator LevelReturn::LiftTicket(Engine::Image& ticket) {
    constexpr int maxFrames = 600;
    const auto lift = [&ticket](Commands::Done done) {
        const auto place = Engine::Camera::GetMain()->WorldToScreen(ticket.GetTransform().GetPosition());
        PopupManager::GetInstance().ShowPU<Zuzivaz::TicketEffect>().PassTicket(ticket.GetSprite(), place, done);
        ticket.GetTransform().SetLocalScale(Vector3(0));
    };
    co_yield Commands::WaitForCall(lift, maxFrames);
}

CommandEnumerator LevelReturn::ShowUnlocked() {
    if (!IsOnCityMap()) co_return;
    if (GetProgress().newWorldUnlocked) {
        visit->mayOpenNextLevel = false;
        co_yield GetWorldUnlockCommands(visit->attention, GetProgress());
    } else if (GetProgress().newLevelUnlocked) {
        co_yield GetComponent<AvatarWalk>()->WalkOn(GetProgress(), visit->attention);
        visit->YieldAttention();
        co_yield GetComponent<DogOnMap>()->ClaimReachedDog(visit->attention);
    }
}

CommandEnumerator LevelReturn::ShowClosedGate() {
    if (!GetProgress().closedGateReached || !IsOnCityMap()) co_return;
    visit->mayOpenNextLevel = false;
    co_yield GetComponent<AvatarWalk>()->WalkOn(GetProgress(), visit->attention);
}

CommandEnumerator LevelReturn::GetWorldUnlockCommands(Attention attention, ProgressStruct unlocked) {
    attention.Keep(GetMap().Lock());
    attention.Keep(GetMap().HideControls());   // until the new city is unlocked on the world map
    co_yield Commands::WaitForSeconds(0.5);
    WorldMapMenu::GetInstance()->CloseCityMap(attention, unlocked);
}

// Shows the final state of everything on the map, in case steps were skipped or have failed.
CommandEnumerator LevelReturn::Settle() {
    GetComponent<StarLanding>()->Settle();
    landmarkGift = {};   // the counters include the gift from now on
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Land();
    if (!GetComponent<MapVisits>()->IsLatest(visit)) co_return;   // a newer visit is going to animate the map
    for (const auto& gate : GetMap().GetGates()) gate->SetActiveAnimationMode(false);
    for (const auto& level : GetMap().GetLevelButtons()) level->SetActiveAnimationMode(false);
    if (const auto& ticket = InterfaceTicketUi::GetInstance()) ticket->LandTicket();
    for (const auto& landmark : GetMap().GetLandmarks()) landmark->SetInTransition(false);
    GetMap().UpdateAvatar();
    co_return;
}

// Offers to reload the city if there is a newer version. Doesn't wait for a slow server: the question then appears
// later, on the idle map or after the next level.
CommandEnumerator LevelReturn::CheckForReloadCity() {
    GetComponent<LevelEntry>()->levelIndex = {};
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    const auto check = Commands::RunOn(GetComponent<CityUpdate>()->TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    co_yield Commands::WaitWhile([=] { return check.IsRunning() && !content->IsCheckingForUpdates(); });
}

// Asks the player to restart the game if the app store doesn't know some of the game's products.
CommandEnumerator LevelReturn::CheckForForceRestart() {
    bool& isNeeded = DataFramework::GetInstance()->forceRestartOnMainScreen;
    if (!isNeeded) co_return;
    visit->mayOpenNextLevel = false;
    Zuzivaz::MessageData data;
    data.errorType = Zuzivaz::ErrorType::UnkownProductMeta;
    isNeeded = !(co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupMessage>(data));
}

CommandEnumerator LevelReturn::OpenNextLevel() {
    const bool isDue = visit->mayOpenNextLevel && !GetProgress().hasGateProgress && !GetProgress().newWorldUnlocked;
    const bool isTurn = visit->attention && !PopupManager::GetInstance().HasUiBlockingCommands();   // queued commands come first
    if (isTurn && isDue) GetComponent<LevelEntry>()->PlayCurrentLevel();
    co_return;
}

}  // namespace Corvex
