#include "game/maps/LevelReturn.h"

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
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
#include "game/maps/CityRenewal.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/EndOfContentMap.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MainScreenRewardView.h"
#include "game/maps/MapScroll.h"
#include "game/maps/Patience.h"
#include "game/maps/StarLanding.h"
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
#include "game/widgets/input/Haste.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Engine::Vector3;
using Popup::PopupManager;

REGISTER_COMPONENT(LevelReturn)

namespace {

constexpr double pause = 0.5;   // before and after each move of the view
constexpr double secondsToWayOn = 1.5;

CommandLibrary::Token OfferHaste() {
    return Haste::Offer([] { return !PopupManager::GetInstance().IsPlayerBusy(); });
}

}  // namespace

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
        GetComponent<CityRenewal>()->CheckContentAhead();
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

// --- Back to the map

void LevelReturn::LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress) {
    if (!GetComponent<LevelEntry>()->levelIndex) return;
    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = {};
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    GetMap().FollowPopups(false);
    Commands::RunOn(ComeBack(type, newProgress, GetMap().Lock()), PopupManager::GetInstance());
}

CommandEnumerator LevelReturn::ComeBack(LeaveLevelType type, ProgressStruct newProgress, CommandLibrary::Token) {
    const CommandLibrary::Token way = PopupManager::GetInstance().HoldWay();
    LevelMapBehaviour& map = GetMap();
    co_yield WithPatience("TransitionIn", [] {
        return CommandDelegate(PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes));
    });
    map.LoadPicturesAhead();
    map.GetMenuSceneRoot()->SetActive(true);
    map.SetUiTransitionForPuIn(false);
    if (const auto menuUi = map.GetMenuUi()) menuUi->GetSettings()->SetSettingsVisibilityNoSound(false);
    co_yield WithPatience("Unload", [] { return CommandDelegate(Zuzivaz::ZuzivazSceneManager::WaitForUnloaded()); });

    if (WorldMapMenu::IsActive()) {   // he has set off from another page, and had left the city before
        WorldMapMenu::GetInstance()->GetObject().SetActive(false);
        map.SetActive(true);
    }
    const bool isWithdrawn = !map.IsEOC() && !GetConfiguration().GetCity(map.GetCityId());   // his city, while he played
    if (!isWithdrawn) map.ReAddView();
    GetComponent<CityRenewal>()->CheckContentAhead();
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
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Land();   // nobody shows them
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
    next->mayGoOn = newProgress.HasLevelProgress();
    if (!runner.IsRunning()) next->attention.Keep(GetMap().Lock());   // else the present one has it, or has lent it to a lesson
    const auto show = [next, self = Handle(this), way = PopupManager::GetInstance().HoldWay()]() mutable {
        return self->ShowAll(next, std::exchange(way, nullptr));
    };
    runs.Enqueue(Commands::Try(Commands::Routine(show), [self = Handle(this)] {
        if (self) self->EndVisit();
    }));
    if (!runner.IsRunning()) runner = Commands::RunOn(runs, PopupManager::GetInstance());
}

CommandDelegate LevelReturn::Take(const char* name, Show step) {
    return WithPatience(name, [=, self = Handle(this)] { return self->Begin(name, step); });
}

CommandDelegate LevelReturn::Take(const Step& step) {
    TimeLogger::Log(std::string("LevelMapBehaviour.ApplyProgress ") + step.name);
    return Take(step.name, [this, &step] { return CommandDelegate((this->*step.show)()); });
}

// Whatever he turns to on the way ends the news. What he has won, the map then shows at once.
CommandEnumerator LevelReturn::ShowAll(std::shared_ptr<MapVisit> newVisit, CommandLibrary::Token way) {
    TimeLogger::LogStart("LevelMapBehaviour.ApplyProgress Start");
    visit = newVisit;
    visit->attention.Keep(GetMap().Lock());
    co_yield WithPatience("Prepare", [this] { return Prepare(), Commands::None(); });
    GetMap().SetActiveAvatar(true);
    GetMap().ShowUI();   // while the curtain opens
    const CommandLibrary::Token haste = OfferHaste();
    if (visit->leaveType) {
        co_yield WithPatience("TransitionOut",
                              [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    }
    way = nullptr;
    for (const Step& step : changes) {
        if (!visit->attention.IsOver()) co_yield Take(step);
    }
    if (!visit->attention.IsOver()) visit->LetOthersAsk();
    co_yield GetComponent<MapVisits>()->GiveTurns(visit,
                                                  [this](const char* name, Show step) { return Take(name, std::move(step)); });
    co_yield WithPatience("Settle", [this] { return CommandDelegate(Settle()); });
    for (const Step& step : ends) {
        if (!visit->attention.IsOver()) co_yield Take(step);
    }
    EndVisit();
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
    TimeLogger::LogEnd("LevelMapBehaviour.ApplyProgress End");
}

void LevelReturn::EndVisit() {
    GetMap().FollowPopups(true);   // also if what shows the rewards has failed
    if (GetMap().IsActivated()) GetComponent<LevelEntry>()->levelIndex = {};   // else he is in the next one already
    visit = nullptr;
}

// --- Before anything is seen: the map looks as the player left it

void LevelReturn::Prepare() {
    MiniTournamentManager::GetSetting().canProcess = false;   // until its turn comes
    StarLanding& stars = *GetComponent<StarLanding>();
    stars.Settle();
    const bool isSeen = !PopupManager::GetInstance().IsCovered();   // a tap on the map has brought it
    if (GetProgress().HasAnyProgress() || !visit->leaveType) GetMap().GetQuickStartButton()->Hide(isSeen);
    if (!IsOnCityMap()) return;
    const auto level = GetComponent<LevelEntry>()->levelIndex;
    if (const auto button = level ? GetMap().GetButton(*level) : nullptr) stars.Hide(*button, GetProgress());
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Hold(GetProgress());
    if (GetProgress().newLevelUnlocked || GetProgress().closedGateReached) {
        GetComponent<AvatarWalk>()->StandWhereItBegins(GetProgress());
    }
    if (GetProgress().hasLandmarkProgress) ClaimLandmark();
    if (GetProgress().hasGateProgress) GetMap().GetGates().at(GetProgress().unlockedGateIndex)->SetActiveAnimationMode(true);
}

// What it gives is written together with the claim. If its city has just been postponed, or the gift is missing, it waits.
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

// --- The steps

CommandEnumerator LevelReturn::ShowRewards() {
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) {
        if (visit->leaveType == LeaveLevelType::Win) {
            constexpr int longestShow = 1800;   // frames
            co_yield Commands::WaitForCall(
                [this, rewards](Commands::Done done) { rewards->PlayMainScreenRewardsAnimation(GetProgress(), done); },
                longestShow);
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
        constexpr int longestFlight = 180, untilItIsCounted = 2;   // frames
        co_yield PopupManager::GetInstance().ShowPUAndWaitForClose<Zuzivaz::GiftEffect>(std::move(gift));
        // The sign would cover the counters.
        co_yield Commands::WaitWhile(&GoodsFlight::IsUnderWay, longestFlight);
        co_yield Commands::WaitForFrames(untilItIsCounted);
        const auto gold = GetMap().GetMenuSceneRoot()->GetComponentInChildren<InterfaceCurrency>(true);
        co_yield Commands::WaitWhile([gold] { return gold && gold->IsCounting(); }, longestFlight);
    }
    co_yield StampSign();
    MapScroll& scroll = *GetComponent<MapScroll>();
    const float y = landmark->GetTransform().GetParent()->GetLocalPosition().y;
    const float wayOn = scroll.GetOffset(GetMap().GetWorldSetting().GetCurrentLevel().GetIndex());   // he may still be at the last one
    co_yield scroll.FocusViewTo(visit->attention, MapScroll::baseOffset - y - 100);
    co_yield landmark->GetShowLandmardEffectCommands();
    if (landmark->CanBeSelfie()) {
        Commands::RunOn(LeaveLandmark(wayOn), *this);
        co_return;
    }
    co_yield Commands::WaitForSeconds(pause);
    co_yield scroll.FocusViewInTime(visit->attention, wayOn, secondsToWayOn);   // what comes next speaks of the way on
}

// Once he has taken a selfie there, or doesn't care to. Where he has moved the map himself, it stays. If he goes on to a level
// before that, the map goes back beneath its popup.
CommandEnumerator LevelReturn::LeaveLandmark(float wayOn) {
    MapScroll& scroll = *GetComponent<MapScroll>();
    const float place = scroll.GetCurrentOffset();
    constexpr double secondsOfCalm = 1.5, secondsBeneathPopup = 0.5;
    for (double calm = 0; calm < secondsOfCalm; calm += Engine::Clock::GetUnscaledDelta()) {
        co_yield Commands::WaitForFrames(1);
        if (scroll.GetCurrentOffset() != place) co_return;
        if (PopupManager::GetInstance().GetPopup<Zuzivaz::PopupPlay>()) {
            co_yield scroll.FocusViewInTime(Attention::Ask(), wayOn, secondsBeneathPopup);
            co_return;
        }
        if (GetMap().IsLocked() || !Attention::Ask()) calm = 0;
    }
    const Attention attention = Attention::Ask();
    attention.Keep(GetMap().Lock());
    const CommandLibrary::Token haste = OfferHaste();
    co_yield scroll.FocusViewInTime(attention, wayOn, secondsToWayOn);
}

// On the city's sign, unless that can't be had.
CommandEnumerator LevelReturn::StampSign() {
    const auto& worldMap = WorldMapMenu::GetInstance();
    constexpr int longestLoad = 60;   // frames, after those of the gift
    co_yield Commands::WaitWhile([] { return !WorldMapMenu::GetInstance()->GetCurrentCitySign(); }, longestLoad);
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

// It rises out of its widget to be looked at, and shrinks into the gate.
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
    goal->SetActiveAnimationMode(false);
    ticketUi.LandTicket();
    co_yield Commands::PlayAudio(SoundEffectType::GateOpened);
}

CommandEnumerator LevelReturn::LiftTicket(Engine::Image& ticket) {
    constexpr int longestLook = 600;   // frames
    const auto lift = [&ticket](Commands::Done done) {
        const auto place = Engine::Camera::GetMain()->WorldToScreen(ticket.GetTransform().GetPosition());
        PopupManager::GetInstance().ShowPU<Zuzivaz::TicketEffect>().PassTicket(ticket.GetSprite(), place, done);
        ticket.GetTransform().SetLocalScale(Vector3(0));
    };
    co_yield Commands::WaitForCall(lift, longestLook);
}

CommandEnumerator LevelReturn::ShowUnlocked() {
    if (!IsOnCityMap()) co_return;
    if (GetProgress().newWorldUnlocked) {
        visit->mayGoOn = false;
        co_yield GetWorldUnlockCommands(visit->attention, GetProgress());
    } else if (GetProgress().newLevelUnlocked) {
        co_yield GetComponent<AvatarWalk>()->WalkOn(GetProgress(), visit->attention);
        visit->LetOthersAsk();
        co_yield GetComponent<DogOnMap>()->ClaimReachedDog(visit->attention);
    }
}

CommandEnumerator LevelReturn::ShowClosedGate() {
    if (!GetProgress().closedGateReached || !IsOnCityMap()) co_return;
    visit->mayGoOn = false;
    co_yield GetComponent<AvatarWalk>()->WalkOn(GetProgress(), visit->attention);
}

CommandEnumerator LevelReturn::GetWorldUnlockCommands(Attention attention, ProgressStruct unlocked) {
    attention.Keep(GetMap().Lock());
    co_yield Commands::WaitForSeconds(pause);
    WorldMapMenu::GetInstance()->CloseCityMap(attention, unlocked);
}

// Whatever was left behind on the way, the map shows what the player has.
CommandEnumerator LevelReturn::Settle() {
    GetComponent<StarLanding>()->Settle();
    landmarkGift = {};   // counters leave out what it has, until it is shown
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Land();
    if (!GetComponent<MapVisits>()->IsLatest(visit)) co_return;   // what he has opened since, the next one shows
    for (const auto& gate : GetMap().GetGates()) gate->SetActiveAnimationMode(false);
    for (const auto& level : GetMap().GetLevelButtons()) level->SetActiveAnimationMode(false);
    if (const auto& ticket = InterfaceTicketUi::GetInstance()) ticket->LandTicket();
    for (const auto& landmark : GetMap().GetLandmarks()) landmark->SetInTransition(false);
    GetMap().UpdateAvatar();
    co_return;
}

// A slow answer finds the map free, or else him after the next level.
CommandEnumerator LevelReturn::CheckForReloadCity() {
    GetComponent<LevelEntry>()->levelIndex = {};
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    const auto check = Commands::RunOn(GetComponent<CityRenewal>()->TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    co_yield Commands::WaitWhile([=] { return check.IsRunning() && !content->IsCheckingForUpdates(); });
}

// The shop lists what the phone's store doesn't know.
CommandEnumerator LevelReturn::CheckForForceRestart() {
    bool& isNeeded = DataFramework::GetInstance()->forceRestartOnMainScreen;
    if (!isNeeded) co_return;
    visit->mayGoOn = false;
    Zuzivaz::MessageData data;
    data.errorType = Zuzivaz::ErrorType::UnkownProductMeta;
    isNeeded = !(co_yield PopupManager::GetInstance().ShowUnasked<Zuzivaz::PopupMessage>(data));
}

CommandEnumerator LevelReturn::OpenNextLevel() {
    const bool isDue = visit->mayGoOn && !GetProgress().hasGateProgress && !GetProgress().newWorldUnlocked;
    const bool isTurn = visit->attention && !PopupManager::GetInstance().HasUiBlockingCommands();   // those have waited for longer
    if (isTurn && isDue) GetComponent<LevelEntry>()->PlayCurrentLevel();
    co_return;
}

}  // namespace Corvex
