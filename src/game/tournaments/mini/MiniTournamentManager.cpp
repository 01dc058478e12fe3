#include "game/tournaments/mini/MiniTournamentManager.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/events/EventNews.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/mini/PlayerProfile.h"
#include "game/tournaments/mini/popups/MiniTournamentPopups.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Clock;
using Extension::GenericEnumerableExtensions;
using Popup::PopupManager;
using namespace Zuzivaz;
using BotType = MiniTournament::BotType;

REGISTER_COMPONENT(MiniTournamentManager)

namespace {

PopupManager& GetPopups() { return PopupManager::GetInstance(); }

bool IsPlayerFree() { return static_cast<bool>(Attention::IfPlayerIsFree()); }
bool IsRaceShown() { return dynamic_cast<MiniTournamentEventPU*>(GetPopups().GetCurrentPopup().Get()) != nullptr; }
bool CanPlayerWatchRace() { return IsRaceShown() || IsPlayerFree(); }

// Each race begins with an introduction, and runs until this is reset.
void EndRace(MiniTournamentSetting& setting) { setting.SetHasSeenIntro(false); }

// Opens a popup that the player must see before the next race begins, for example because it contains their prize. Waits until they
// have closed it.
template <class Popup>
CommandEnumerator ShowUntilSeen(PopupData data) {
    bool isSeen = false;
    while (!isSeen) {
        co_yield Commands::WaitWhile([] { return !IsPlayerFree(); });
        isSeen = co_yield GetPopups().ShowIfFree<Popup>(data);   // false if the player has started something else in this moment
    }
}

// Returns how many boats of this type take part in the races of a stage.
int CountBots(const MiniTournament::StageConfig& stage, BotType type) {
    switch (type) {
        case BotType::Hard: return stage.numberOfHardBots;
        case BotType::Medium: return stage.numberOfMediumBots;
        case BotType::Easy: return stage.numberOfEasyBots;
    }
    return 0;
}

// Adds the player's opponents to a new race. They are bots: boats that the computer controls, with the names and pictures of
// invented players. `stage` tells how many there are of each type, and `event` how fast each type is.
void AddBots(MiniTournamentSetting& setting, const MiniTournament& event, const MiniTournament::StageConfig& stage) {
    const auto profiles = GenericEnumerableExtensions::ToShuffledArray(PlayerProfile::all);
    const std::int64_t start = Clock::GetUnixMilliseconds();
    const bool letsPlayerWin = setting.GetIsWinFavorable();   // makes all bots slower
    int number = 0;
    for (const BotType type : {BotType::Hard, BotType::Medium, BotType::Easy}) {
        const auto config = std::ranges::find(event.bots, type, &MiniTournament::BotConfig::GetBotType);
        if (config == event.bots.end()) continue;   // this event has no bots of this type
        for (int i = 0; i < CountBots(stage, type); ++i) {
            const PlayerProfile& profile = profiles[number % profiles.size()];
            BotSetting& bot = setting.AddBot(number);
            bot.SetBotType(static_cast<int>(type));
            bot.SetStartTime(start);
            bot.SetMinutesPerWin(Bot::DrawPace(*config, letsPlayerWin));   // how often the boat moves forward
            bot.SetBotName(profile.name);
            bot.SetProfileId(profile.profileId);
            ++number;
        }
    }
}

// Returns the number in the configuration that decides how often the player can win this stage: see DrawIsWinFavorable(). From the
// third stage on, there is a separate number for players who have won the grand prize before.
int GetWinPercentage(const MiniTournamentSetting& setting, const MiniTournament::StageConfig& stage) {
    constexpr int thirdStage = 2;
    const bool canWinGrandPrizeAgain = setting.GetPlayerCurrentStage() >= thirdStage && setting.GetWonGrandPrize();
    return canWinGrandPrizeAgain ? stage.secondWinPercentage : stage.firstWinPercentage;
}

// Returns the bundle that the player gets after a race, or an empty text if they get nothing. The winner gets the prize of the
// stage. Players who lose can get a smaller prize as a consolation.
std::string FindPrize(const MiniTournamentSetting& setting) {
    const auto& stage = *setting.GetCurrentStage();
    if (setting.GetWon()) return stage.rewardBundles;
    return setting.CanReceiveConsolationPrize() ? stage.consolationPrize : "";
}

}  // namespace

MiniTournamentSetting& MiniTournamentManager::GetSetting() {
    return GetPlayer().GetProgress().GetEvent<MiniTournamentSetting>();
}

bool MiniTournamentManager::IsOver() const { return DataFramework::Get<EventManager>()->CanDisable(GetSetting()); }

bool MiniTournamentManager::IsRacing() const {
    const MiniTournamentSetting& setting = GetSetting();
    return setting.GetHasSeenIntro() && !setting.GetOptOut() && setting.IsActive() && !IsOver();
}

// --- Boats

// Returns the player's opponents in the current race. They are bots: boats that the computer controls. There are none if the player
// has declined to race ("opted out").
std::vector<Bot> MiniTournamentManager::GetCurrentStageBots() const {
    std::vector<Bot> bots;
    if (GetSetting().GetOptOut()) return bots;
    for (const auto [number, saved] : GetSetting().GetBotData()) bots.emplace_back(saved);
    return bots;
}

// Decides by chance whether the player's opponents are slow in the next race, so that the player can win. In spite of its name,
// `winPercentage` isn't this chance. Don't correct the formula, because the numbers in the configuration were made for it.
bool MiniTournamentManager::DrawIsWinFavorable(int winPercentage) {
    // winPercentage                  0    20    50    80    90   100
    // chance of slow opponents     100%   97%   84%   69%   63%  100%
    constexpr int draws = 10'000;
    int hits = 0;
    for (int i = 0; i < draws; ++i) hits += Engine::Random::Range(0, 101) <= winPercentage;
    const double hitPercentage = static_cast<double>(hits) / draws * 100;   // close to winPercentage, and usually a little above it
    return hitPercentage >= winPercentage;
}

// Prepares a new race of the regatta: the player and new opponents start from the beginning. Only changes the saved data. The race
// counts as running when the player has seen its introduction.
void MiniTournamentManager::StartRace() {
    MiniTournamentSetting& setting = GetSetting();
    const MiniTournament& event = *setting.GetCurrentConfig();
    const auto& stage = *setting.GetCurrentStage();
    const int winPercentage = GetWinPercentage(setting, stage);
    setting.ClearBots();   // the opponents in the last race
    const bool areNewOpponentsSlow = DrawIsWinFavorable(winPercentage);   // a random decision
    setting.SetIsWinFavorable(areNewOpponentsSlow);
    AddBots(setting, event, stage);
    setting.SetPlayerCurrentStreak(0);   // levels that the player has won in this race
    setting.SetPlayerLastSeenPosition(0);
    setting.SetWon(false);
    // Players who lose can get a consolation prize. Each stage has its own rules for that.
    setting.SetMinLevelConsolation(stage.minLevelConsolation);
    setting.SetMaxConsolationCount(stage.maxConsolationCount);
    setting.SetConsolationReward(stage.consolationPrize);
}

// --- On the map

void MiniTournamentManager::OnUpdate() {
    if (!GetSetting().canRaceEnd || raceEndShow.IsRunning() || !IsRacing()) return;
    if (CanPlayerWatchRace() && GetSetting().HasOpponentReachedFinish()) EndRaceAndShowResult();
}

// Waits until the player has seen the end of the last race, or has left the map. In the second case, ShowRaceEnd() continues when
// they are back.
CommandEnumerator MiniTournamentManager::WaitUntilRaceEndIsSeen() {
    co_yield Commands::WaitWhile([this] {
        const auto& map = GetPopups().GetLevelMap();   // null while the map is loading
        const bool hasLeftMap = map && !map->IsInView();
        return raceEndShow.IsRunning() && !hasLeftMap;
    });
}

// The regatta is an event in which the player's boat races against others. Called when the player is on the map, to show how the
// event has started, gone on or ended. `levelMapReady` is false if the city couldn't be loaded, so that the player sees the world
// map instead.
CommandEnumerator MiniTournamentManager::ShowOnMap(bool levelMapReady) {
    MiniTournamentSetting& setting = GetSetting();
    setting.canRaceEnd = levelMapReady;   // lets OnUpdate() end the race when an opponent reaches the finish
    co_yield WaitUntilRaceEndIsSeen();
    const bool isRaceEndUnseen = raceEndShow.IsRunning();
    if (isRaceEndUnseen) co_return;   // the player has left the map, and will see the end of the last race when they are back
    if (setting.IsActive()) setting.TryValidate();   // the event may have ended while the game was in the background
    co_yield EventNews::ShowLateGifts();
    const bool mustAnnounceEnd = setting.showEndProcess && !setting.GetHasSeenEventCompleted();
    if (mustAnnounceEnd) {
        co_yield ShowTournamentEnd();
    } else if (setting.IsActive()) {
        co_yield ShowMiniTournamentProgress();
    } else {   // start the next event, if there is one
        co_yield DataFramework::Get<EventManager>()->TryActivateEvent(setting, Placements::None, /*fitsExtraChecks=*/{},
                                                                      [this] { return ShowMiniTournamentProgress(); });
    }
}

// Called when the player returns to the map, usually from a level. `leaveType` tells how the level has ended. In the regatta, each
// level that the player wins moves their boat forward, and a lost level can end the race.
CommandEnumerator MiniTournamentManager::ComeBack(std::optional<LeaveLevelType> leaveType) {
    MiniTournamentSetting& setting = GetSetting();
    co_yield WaitUntilRaceEndIsSeen();
    const bool isRaceEndUnseen = raceEndShow.IsRunning();
    if (isRaceEndUnseen) co_return;   // the player has left the map, and will see the end of the last race when they are back
    const bool hasRaceBegun = setting.IsActive() && setting.GetHasSeenIntro();
    const bool hasEventEnded = setting.showEndProcess;     // and the player doesn't know it yet
    const bool isTimeUp = IsOver() && !setting.GetWon();   // players who have just won the race still get their prize below
    if (!hasRaceBegun || hasEventEnded || isTimeUp) {
        co_yield ShowOnMap(/*levelMapReady=*/true);   // introduces the next race, or tells the player that the event is over
        co_return;
    }
    setting.NotifyRaceChanged();   // the map's button shows the player's new position
    setting.SetHasNewsForMap(false);   // the button needn't announce the player's last win any more
    setting.canRaceEnd = true;   // lets OnUpdate() end the race when an opponent reaches the finish
    const bool hasDeclinedToRace = setting.GetOptOut();
    if (!hasDeclinedToRace) co_yield EndRaceAfterLevel(leaveType);
}

// Called when the player returns to the map. To win a race, they need several wins in a row. Ends the race if they have that many,
// or if a lost level has ended their streak. `leaveType` is empty if the player hasn't played a level.
CommandEnumerator MiniTournamentManager::EndRaceAfterLevel(std::optional<LeaveLevelType> leaveType) {
    const bool hasLostLevel = leaveType && leaveType != LeaveLevelType::Win;
    const bool hasWonLevels = GetSetting().GetPlayerCurrentStreak() > 0;   // without a streak, a lost level changes nothing
    if (GetSetting().HasReachedFinish()) {
        EndRaceAndShowResult();
        co_yield WaitUntilRaceEndIsSeen();
    } else if (hasLostLevel && hasWonLevels) {
        RecordLostRace();
        co_yield GetPopups().ShowIfFree<MiniTournamentRaceLostPU>();
        co_yield ShowMiniTournamentProgress();
    }
}

CommandEnumerator MiniTournamentManager::ShowMiniTournamentProgress() {
    if (!raceEndShow.IsRunning()) co_yield StartOrEndRace();
}

// Called when the player is on the map. The regatta consists of several races. Starts the next one if none is running, or ends the
// running one if a boat has reached the finish.
CommandEnumerator MiniTournamentManager::StartOrEndRace() {
    MiniTournamentSetting& setting = GetSetting();
    const bool hasDeclinedToRace = setting.GetOptOut();
    if (!setting.IsActive() || hasDeclinedToRace) co_return;
    const bool isEventRunning = setting.TryValidate();   // ends the event if its time is up
    if (!isEventRunning) co_return;
    const bool hasRaceBegun = setting.GetHasSeenIntro();
    if (!hasRaceBegun) co_yield Introduce(/*fromGamePlay=*/false);
    setting.NotifyRaceChanged();   // the button on the map shows who leads, and the other boats may have moved
    const bool isDecided = setting.HasReachedFinish() || setting.HasOpponentReachedFinish();
    if (!IsRacing() || !isDecided) co_return;
    EndRaceAndShowResult();
    co_yield WaitUntilRaceEndIsSeen();
}

// Prepares the next race of the regatta, and introduces it to the player, who can decline to take part. On the map, then shows the
// help for new players, and the race. `fromGamePlay` is true if the player is in a level. There, only the introduction opens.
CommandEnumerator MiniTournamentManager::Introduce(bool fromGamePlay) {
    MiniTournamentSetting& setting = GetSetting();
    if (!setting.IsActive() || IsOver()) co_return;   // the event may have ended while the previous popup was open
    StartRace();   // only prepares the race, which begins when the player has seen the introduction
    setting.canRaceEnd = !fromGamePlay;   // on the map, OnUpdate() ends the race when an opponent reaches the finish
    MiniTournamentIntroPopupData data;
    data.currentStage = setting.GetPlayerCurrentStage();
    data.onSeen = [&setting] { setting.SetHasSeenIntro(true); };   // from now on, IsRacing() can be true
    if (fromGamePlay) {
        co_yield GetPopups().ShowPopupAndWait<MiniTournamentIntroPU>(data);
        co_return;
    }
    co_yield GetPopups().ShowIfFree<MiniTournamentIntroPU>(data);
    if (!IsRacing()) co_return;   // the player has declined to race, or was too busy for the introduction
    const bool hasSeenHelp = setting.GetInfoOnceShown();
    if (!hasSeenHelp) {
        PopupDataBase help;
        help.onSeen = [&setting] { setting.SetInfoOnceShown(true); };
        co_yield GetPopups().ShowIfFree<MiniTournamentHelpPU>(help);
    }
    co_yield GetPopups().ShowIfFree<MiniTournamentEventPU>();
}

// --- The end of a race

// Ends the current race because the player has lost a level. Only changes the saved state, and reports the result to analytics.
void MiniTournamentManager::RecordLostRace() {
    MiniTournamentSetting& setting = GetSetting();
    setting.TrackStageEnd(setting.GetPlayerCurrentStreak(), setting.GetPlayerCurrentStage(), /*result=*/"Loser",
                          /*reasonForLosing=*/"StreakLoss", /*streakLoss=*/true, /*eventEndShown=*/false);
    EndRace(setting);
}

// A lost level only ends the race if the player has already won a level in this race, and hasn't reached the finish.
bool MiniTournamentManager::CanLoseInLevel() const {
    return IsRacing() && GetSetting().GetPlayerCurrentStreak() > 0 && !GetSetting().HasReachedFinish();
}

// Called when the player has lost a level, and is about to try again. A lost level also ends their race, so the next race begins at
// once.
CommandEnumerator MiniTournamentManager::LoseInLevel() {
    if (!CanLoseInLevel()) co_return;
    RecordLostRace();
    co_yield GetPopups().ShowPopupAndWait<MiniTournamentRaceLostPU>();
    co_yield Introduce(/*fromGamePlay=*/true);
}

// Called when the player or an opponent has reached the finish. Grants the player's prize, and saves that the race is over. Players
// who have won go on to the next stage of the regatta. Returns the result, so that the caller can show it.
MiniTournamentManager::StageEnd MiniTournamentManager::RecordRaceEnd() {
    MiniTournamentSetting& setting = GetSetting();
    StageEnd end{.stage = setting.GetPlayerCurrentStage(), .playerWin = setting.GetWon(), .reward = FindPrize(setting)};
    const bool hasPrize = !end.reward.empty();
    if (hasPrize) end.goods = setting.GrantPrize(end.reward, end.playerWin);
    if (end.playerWin) {
        setting.SetReceivedConsolationCount(0);   // until their next win, players only get a limited number of consolation prizes
        setting.SetPlayerCurrentStage(std::min(end.stage + 1, setting.GetLastStage()));   // the last stage can be played again
    } else if (hasPrize) {
        setting.SetReceivedConsolationCount(setting.GetReceivedConsolationCount() + 1);
    }

    // Report this before SetIsFinalStageRepeat(). From then on, analytics count further races of the last stage as an extra stage.
    setting.TrackStageEnd(setting.GetPlayerCurrentStreak(), end.stage, /*result=*/end.playerWin ? "Winner" : "Loser",
                          /*reasonForLosing=*/end.playerWin ? "" : "BotWin", /*streakLoss=*/false, /*eventEndShown=*/false);
    const bool hasWonLastStage = end.playerWin && end.stage >= setting.GetLastStage();
    if (hasWonLastStage) setting.SetIsFinalStageRepeat(true);
    EndRace(setting);
    setting.canRaceEnd = false;   // OnUpdate() has nothing to do until the next race
    return end;
}

void MiniTournamentManager::EndRaceAndShowResult() { raceEndShow = Commands::RunOn(ShowRaceEnd(RecordRaceEnd()), *this); }

// Closes the popup with the race after some seconds, unless the player closes it earlier.
CommandEnumerator MiniTournamentManager::CloseRaceAfter(double seconds) {
    co_yield Commands::WaitWhile([end = Clock::GetTime() + seconds] { return IsRaceShown() && Clock::GetTime() < end; });
    if (const auto race = GetPopups().GetPopup<MiniTournamentEventPU>()) race->ClosePopup();
}

// Lets the player see how the last race has ended, and then starts the next one. If the player is busy, for example in a level,
// waits until they are back on the map.
CommandEnumerator MiniTournamentManager::ShowRaceEnd(StageEnd end) {
    co_yield Commands::WaitForSeconds(1);   // a short pause, so that no popup opens as soon as the player is back on the map
    co_yield ShowFinish(end);    // the boats sail to the finish
    co_yield ShowResult(end);    // a popup with the prize, or one that says that the player has lost
    co_yield StartOrEndRace();   // starts the next race
}

// Lets the player watch how the boats reach the finish, in the popup that shows the race. It may be open already. If not, opens it.
CommandEnumerator MiniTournamentManager::ShowFinish(StageEnd end) {
    co_yield Commands::WaitWhile([] { return !CanPlayerWatchRace(); });
    if (!IsRaceShown()) {
        MiniTournamentEventPUData data;
        data.currentStage = end.stage;
        data.playerWin = end.playerWin;
        // This routine runs until the popup has closed. It ends at once if the popup can't open because the player is busy.
        const auto popup = Commands::RunOn(GetPopups().ShowIfFree<MiniTournamentEventPU>(data), *this);
        co_yield Commands::WaitWhile([popup] {
            const bool isOpening = popup.IsRunning() && !IsRaceShown();
            return isOpening;
        });
    }
    constexpr double secondsAfterWin = 8.5, secondsAfterDefeat = 6.5;   // after a win, the popup also congratulates the player
    co_yield CloseRaceAfter(end.playerWin ? secondsAfterWin : secondsAfterDefeat);   // doesn't wait if the popup isn't open
}

// Shows how the player gets the prize for winning a race, or tells them that they have lost it. They already own the prize, but the
// counters on the screen only include it when the player has seen it.
CommandEnumerator MiniTournamentManager::ShowResult(StageEnd end) {
    if (end.playerWin) {
        GiftEffectData data;
        data.gift = {.goods = end.goods, .giftType = MiniTournamentSetting::GetBox(end.stage)};
        if (!end.goods.IsEmpty()) co_yield ShowUntilSeen<GiftEffect>(data);   // also updates the counters
    } else {
        MiniTournamentEndPUData data;
        data.rewardId = end.reward;   // a consolation prize, or empty
        co_yield ShowUntilSeen<MiniTournamentLostPU>(data);
        end.goods.MarkAsSeen();   // updates the counters
    }
}

// --- The end of the event

// Tells the player that the event is over. If they are busy, the event stays active, and the next visit to the map tries again.
CommandEnumerator MiniTournamentManager::ShowTournamentEnd() {
    MiniTournamentSetting& setting = GetSetting();
    MiniTournamentEndPUData data;
    data.onSeen = [&setting] {
        setting.SetHasSeenEventCompleted(true);
        setting.showEndProcess = false;
        setting.TrackStageEnd(setting.GetPlayerCurrentStreak(), setting.GetPlayerCurrentStage(), /*result=*/"EventEnd",
                              /*reasonForLosing=*/"EventEnd", /*streakLoss=*/false, /*eventEndShown=*/true);
    };
    const bool isSeen = co_yield GetPopups().ShowIfFree<MiniTournamentEndPU>(data);
    if (isSeen) DataFramework::Get<EventManager>()->EndIfOver(setting, Placements::None);
}

}  // namespace Corvex
