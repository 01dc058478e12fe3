#include "game/events/EventNews.h"

#include "engine/core/KnownDate.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/backend/GameConfigLoader.h"
#include "game/events/EventManager.h"
#include "game/events/PopupSurvey.h"
#include "game/events/boosters/SuperBoosterButton.h"
#include "game/events/boosters/SuperBoosterEventPopup.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/events/streak/PopupStreakEventInfo.h"
#include "game/events/streak/StreakEventLook.h"
#include "game/events/week/PopupWelcomeWeek.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/LateGifts.h"
#include "game/state/events/PLBAdsSetting.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/events/PlainEventSettings.h"
#include "game/state/events/ShortLevelABTestSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/events/SurveySetting.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/piggybank/PiggyBankManager.h"
#include "game/store/piggybank/PopupPiggyBankSale.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Zuzivaz::PopupStreakEvent;
using Zuzivaz::PopupStreakEventInfo;
using Zuzivaz::PopupStreakEventIntro;
using Zuzivaz::SuperBoosterEventEnd;
using Zuzivaz::SuperBoosterEventEndData;
using Zuzivaz::SuperBoosterEventPopup;
using Zuzivaz::SuperBoosterEventPopupData;

namespace {

EventManager& GetManager() { return *DataFramework::Get<EventManager>(); }

template <class Setting>
Setting& GetEvent() { return GetPlayer().GetProgress().GetEvent<Setting>(); }

// --- The lighthouse

// Opens the popup that announces the lighthouse. Players who don't know this event yet get an explanation and a tutorial instead.
CommandEnumerator AnnounceStreakEvent() {
    const bool knowsEvent = FTUEManager::GetInstance()->HasPlayedFTUE<StreakEventFTUE>();
    if (knowsEvent) {
        co_yield PopupManager::GetInstance().ShowIfFree<PopupStreakEventIntro>();
    } else {
        const bool hasOpened = co_yield PopupManager::GetInstance().ShowIfFree<PopupStreakEventInfo>();
        if (hasOpened) FTUEManager::GetInstance()->TryStartFTUE<StreakEventFTUE>(/*initializer=*/{});
    }
}

// Returns true while the popup of the lighthouse event (PopupStreakEvent) is open, or while any popup is about to open.
bool IsLighthouseOpenOrExpected() {
    const PopupManager& popups = PopupManager::GetInstance();
    return popups.IsExpectingPopup() || popups.GetPopup<PopupStreakEvent>();
}

// In the lighthouse event, the player climbs a tower by winning levels, and falls by losing them. Called when the player is on the
// map while this event is running. If the event is new, announces it. If the player has climbed or fallen since the last time,
// opens the lighthouse (PopupStreakEvent), which shows that.
CommandEnumerator ShowStreakProgress() {
    StreakEventSetting& lighthouse = GetEvent<StreakEventSetting>();
    const bool hasProgress = lighthouse.GetHasSeenIntro() && lighthouse.GetRequireVisualUpdate();   // "intro": the announcement
    if (hasProgress) co_yield PopupManager::GetInstance().ShowIfFree<PopupStreakEvent>();

    const bool needsPictures = !lighthouse.GetHasSeenIntro() && lighthouse.IsActive();
    if (needsPictures) co_yield StreakEventLook::Load();   // for the announcement
    const bool isRunning = lighthouse.TryValidate();       // the event may have ended while the lighthouse was open
    if (!isRunning) co_return;
    if (!lighthouse.GetHasSeenIntro()) co_yield AnnounceStreakEvent();
    lighthouse.RefreshEvent();             // updates the event's button on the map
    lighthouse.SetHasNewsForMap(false);    // the button needn't tell the player about their progress any more
    // When the player closes the announcement, the lighthouse opens. Nothing else may start until they have closed it, too.
    co_yield Commands::WaitWhile(&IsLighthouseOpenOrExpected);
}

// --- The super booster

// Returns the data for the event's popup. A badge flies there from the event's button on the map. So the popup needs the button's
// position, converted to the camera of the popups.
SuperBoosterEventPopupData MakePopupData() {
    SuperBoosterEventPopupData data;
    const auto& button = SuperBoosterButton::GetInstance();
    const auto& camera = PopupManager::GetInstance().GetPopupCamera();
    if (!button || !camera || !Engine::Camera::GetMain()) return data;
    const auto onScreen = Engine::Camera::GetMain()->WorldToScreen(button->GetTransform().GetPosition());
    data.badgePos = camera->ScreenToWorld(onScreen);
    return data;
}

// In this event, players earn a strong booster by winning several levels. Tells the player that the event is over. `wasUsedUp` is
// true if they have earned the booster as often as possible, and false if the event's time is up.
CommandEnumerator ShowSuperBoosterEnd(bool wasUsedUp) {
    SuperBoosterEventEndData data;
    data.onSeen = [wasUsedUp] {   // the popup opens again on other occasions until the player has seen it
        SuperBoosterSetting& setting = GetEvent<SuperBoosterSetting>();
        setting.SetEndPopupPending(false);
        if (wasUsedUp) setting.EndForPlayer();   // the event's time isn't up yet, but this player can't earn the booster again
    };
    data.wasUsedUp = wasUsedUp;
    data.boosterType = GetPlayer().GetProgress().GetLastSuperBoosterType();
    co_yield PopupManager::GetInstance().ShowIfFree<SuperBoosterEventEnd>(data);
}

// Starts the tutorial that leads the player to the event's popup for the first time. Returns false if the tutorial isn't due, or if
// the player is busy.
template <class FTUE>
bool TryStartTutorial(const char* boosterType) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const bool isDue = tutorials.IsDue<FTUE>() && GetEvent<SuperBoosterSetting>().GetCurrentBoosterType() == boosterType;
    // IfPlayerIsFree() returns an object that is false while the player is busy. Then TryStartFTUE() doesn't start the tutorial.
    return isDue && tutorials.TryStartFTUE<FTUE>(Attention::IfPlayerIsFree(), [](FTUE& tutorial) {
        if (const auto& button = SuperBoosterButton::GetInstance()) {
            tutorial.button = button->template GetComponentInChildren<Engine::Button>();
        }
    });
}

// There are two kinds of super boosters. Each has its own tutorial.
bool TryStartSuperBoosterTutorial() {
    return TryStartTutorial<SuperBoosterFTUE>("Bomb") || TryStartTutorial<SuperBoosterStormFTUE>("Storm");
}

// In this event, players earn a strong booster by winning several levels. Called when the player is on the map. Opens a popup if
// there is something new: the event has started or ended, or the player has earned the booster.
CommandEnumerator ShowSuperBoosterProgress() {
    SuperBoosterSetting& setting = GetEvent<SuperBoosterSetting>();
    const bool isRunning = setting.TryValidate();   // ends the event if its time is up, and then returns false
    if (!isRunning) {
        setting.SetEndPopupPending(true);   // if the popup can't open now, it opens another time
        co_yield ShowSuperBoosterEnd(/*wasUsedUp=*/false);
        co_return;
    }
    setting.HandleUnfinishedLevel();   // takes the booster away if the game was closed while the player used it in a level
    const bool isNew = !setting.GetHasSeenIntro();
    setting.SetHasNewsForMap(false);   // the button on the map needn't announce the progress any more
    if (const auto& button = SuperBoosterButton::GetInstance()) button->UpdateUI();
    const bool canEarnNoMore = setting.GetIsUsedUp();   // the player has earned the booster as often as possible
    if (canEarnNoMore) {
        co_yield ShowSuperBoosterEnd(/*wasUsedUp=*/true);
        co_return;
    }
    const bool isTutorialRunning = isNew && TryStartSuperBoosterTutorial();
    if (isTutorialRunning) {   // it leads the player to the popup
        co_yield Commands::WaitWhile([] { return PopupManager::GetInstance().IsPlayerBusy(); });
        co_return;
    }
    const bool hasBooster = setting.GetBoosterActivated();
    const bool hasNews = hasBooster ? !setting.GetHasSeenActivation() : isNew;
    if (hasNews) co_yield PopupManager::GetInstance().ShowIfFree<SuperBoosterEventPopup>(MakePopupData());
}

// --- The gift of the day

// Returns true if a new day has begun since the player claimed their last gift. There are no gifts in the first two levels.
bool HasNewGiftDayBegun() {
    const UserProgress& progress = GetPlayer().GetProgress();
    const bool isNewcomer = progress.GetMaxWorld() == 0 && progress.GetMaxLevel() <= 1;
    return !isNewcomer && GetEvent<WelcomeWeekSetting>().IsNewDay();
}

// Starts or ends the event that gives the player a gift on each day. The calendar can mark the event as "ending". From then on, it
// doesn't start for new players, and all others can still finish their current week of gifts.
CommandEnumerator UpdateWelcomeWeek(WelcomeWeekSetting& setting) {
    const WelcomeWeek* week = setting.GetCurrentConfig();
    if (!week) {   // the event isn't running
        const auto canStart = [](const CorvexEvent& event) { return !dynamic_cast<const WelcomeWeek&>(event).isEnding; };
        co_yield GetManager().TryActivateEvent(setting, Placements::None, canStart);
        co_return;
    }
    const bool canEnd = setting.CanDisableConfigurable(*week);   // it is ending, and the player has no unfinished week
    if (canEnd) GetManager().EndIfOver(setting, Placements::None);
}

// Returns the name of the event in which the player earned the gift. The gift's popup shows this name, because the event can be
// over by the time the popup opens.
std::string GetEventName(GiftType gift) {
    switch (gift) {
        case GiftType::MiniTournamentStage1Gift:
        case GiftType::MiniTournamentStage2Gift:
        case GiftType::MiniTournamentStage3Gift: return Translate("pu_miniTournament_header");
        case GiftType::StreakEventRegular:
        case GiftType::StreakEventFinal: return Translate("streak_event_title");
        case GiftType::Dog: return Translate("pu_dog_header");
        default: return {};
    }
}

// Players can double the gift of the day by watching a video.
void LoadDoublingVideo() {
    auto& video = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    if (video.AllowShow() && !video.IsLoaded() && !video.IsLoading()) video.LoadAd();
}

}  // namespace

// Shows gifts that couldn't be shown when the player earned them, for example because the event was already over.
CommandEnumerator EventNews::ShowLateGifts() {
    while (const auto gift = GetPlayer().GetProgress().GetLateGifts().TakeNext()) {
        Zuzivaz::GiftEffectData data;
        data.gift = {.goods = gift->goods, .giftType = gift->type};
        data.message = GetEventName(gift->type);
        co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(data);
    }
}

// Players get a gift on each day. Called when the player is on the map. Opens the popup with today's gift, if they haven't claimed
// it yet. In code, this event is called WelcomeWeek.
CommandEnumerator EventNews::ShowGiftOfDay() {
    // Players could otherwise get more gifts by changing the phone's clock. The date is only unknown if the phone was restarted, and
    // the backend hasn't answered since.
    const bool isDateKnown = Engine::KnownDate::IsThere();
    if (!isDateKnown || !HasNewGiftDayBegun()) co_return;
    co_yield GetPlayer().GetCloudSync().LearnOfOtherDevices();
    if (GetPlayer().GetCloudSync().MustPlayerChoose()) co_return;

    WelcomeWeekSetting& setting = GetEvent<WelcomeWeekSetting>();
    const bool isCalendarKnown = DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
    if (isCalendarKnown) co_yield UpdateWelcomeWeek(setting);   // starts or ends the event
    const WelcomeWeek* week = setting.GetCurrentConfig();
    if (!week) co_return;   // the event isn't running
    LoadDoublingVideo();    // players can double the gift by watching this video, which takes some time to load
    const bool isEventOver = setting.CanDisableConfigurable(*week);   // possible if UpdateWelcomeWeek() wasn't called above
    if (isEventOver) co_return;
    const bool isGiftReady = setting.PrepareTodaysGift();
    if (isGiftReady) co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupWelcomeWeek>();
}

// In the lighthouse event, the player climbs a tower by winning levels. Called when the player is on the map. Starts the event if
// it is time for that, and shows what is new in it. In code, the event is called StreakEvent.
CommandEnumerator EventNews::TryShowStreakEvent() {
    StreakEventSetting& setting = GetEvent<StreakEventSetting>();
    if (!setting.IsActive()) {
        co_yield GetManager().TryActivateEvent(setting);   // first ends the previous lighthouse event, if its time is up
        co_yield ShowLateGifts();   // the rewards of the previous event that the player hasn't claimed
    }
    const bool hasEvent = setting.IsActive();   // false if there is no lighthouse event at the moment
    if (hasEvent) co_yield ShowStreakProgress();
}

// In this event, players earn a stronger booster by winning several levels. Shows the event's progress or its end, or starts the
// next event.
CommandEnumerator EventNews::TryShowSuperBoosterEvent() {
    SuperBoosterSetting& setting = GetEvent<SuperBoosterSetting>();
    if (setting.IsActive()) {
        co_yield ShowSuperBoosterProgress();
    } else if (setting.IsEventOver()) {
        setting.SetBoosterActivated(false);   // the player loses their booster when the event ends
        co_yield ShowSuperBoosterEnd(/*wasUsedUp=*/false);
    } else {
        // If the event starts, this function runs again to show it. The event is active then, so it isn't started a second time.
        const auto showNewEvent = [] { return TryShowSuperBoosterEvent(); };
        co_yield GetManager().TryActivateEvent(setting, Placements::None, /*fitsExtraChecks=*/{}, showNewEvent);
    }
}

// Announces that the piggy bank is on sale, if the player hasn't seen that in this session.
CommandEnumerator EventNews::CheckForPiggySale() {
    const bool isOnSale = GetEvent<PiggySaleSetting>().GetCurrentSale();
    if (isOnSale && !Zuzivaz::PopupPiggyBankSale::shownThisSession) {
        co_yield DataFramework::Get<PiggyBankManager>()->ShowPiggyBankSale();
    }
}

// Asks the player to take a survey, but only once in a session, and not again before the survey's pause is over.
CommandEnumerator EventNews::TryToShowSurvey() {
    SurveySetting& survey = GetEvent<SurveySetting>();
    co_yield GetManager().TryActivateEvent(survey);
    if (!survey.IsDue()) co_return;
    Zuzivaz::PopupDataBase data;
    data.onSeen = [&survey] { survey.CountAsked(); };
    co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupSurvey>(data);
}

// Starts the next sale of the piggy bank, if one is due. CheckForPiggySale() announces it.
CommandEnumerator EventNews::BeginPiggySale() {
    const auto onStart = []() -> CommandEnumerator {
        Zuzivaz::PopupPiggyBankSale::shownThisSession = false;   // the player hasn't seen the popup for the new sale yet
        co_return;
    };
    return GetManager().TryActivateEvent(GetEvent<PiggySaleSetting>(), Placements::None, /*fitsExtraChecks=*/{}, onStart);
}

CommandEnumerator EventNews::TuneLevels() {
    co_yield GetManager().TryActivateEvent(GetEvent<LevelDifficultyABTestSetting>());
    co_yield GetManager().TryActivateEvent(GetEvent<PLBAdsSetting>());
    co_yield GetManager().TryActivateEvent(GetEvent<DifficultyParamsSetting>());
}

CommandEnumerator EventNews::ChooseCities() { return GetManager().TryActivateEvent(GetEvent<ShortLevelABTestSetting>()); }

}  // namespace Corvex
