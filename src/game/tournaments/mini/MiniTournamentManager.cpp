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

// Opens the popup as soon as the player isn't busy, and waits until they have closed it. Tries again until the player has
// seen it. Otherwise the next race would begin before the player has seen the result of the last one.
template <class Popup>
CommandEnumerator ShowUntilSeen(PopupData data) {
    bool isSeen = false;
    while (!isSeen) {
        co_yield Commands::WaitWhile([] { return !IsPlayerFree(); });   // the popup with the race may still be closing
        isSeen = co_yield GetPopups().ShowIfFree<Popup>(data);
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

// Adds the boats of the computer to a race, with the names and pictures of random players.
void AddBots(MiniTournamentSetting& setting, const MiniTournament& event, const MiniTournament::StageConfig& stage) {
    const auto profiles = GenericEnumerableExtensions::ToShuffledArray(PlayerProfile::all);
    const std::int64_t start = Clock::GetUnixMilliseconds();
    int number = 0;
    for (const BotType type : {BotType::Hard, BotType::Medium, BotType::Easy}) {
        const auto config = std::ranges::find(event.bots, type, &MiniTournament::BotConfig::GetBotType);
        if (config == event.bots.end()) continue;   // the event has no boats of this type
        for (int i = 0; i < CountBots(stage, type); ++i) {
            const PlayerProfile& profile = profiles[number % profiles.size()];
            BotSetting& bot = setting.AddBot(number);
            bot.SetBotType(static_cast<int>(type));
            bot.SetStartTime(start);
            bot.SetMinutesPerWin(Bot::DrawPace(*config, /*letsPlayerWin=*/setting.GetIsWinFavorable()));
            bot.SetBotName(profile.name);
            bot.SetProfileId(profile.profileId);
            ++number;
        }
    }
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

// Returns the bots, which steer the other boats in the current race. If the player has declined to race, there are none.
std::vector<Bot> MiniTournamentManager::GetCurrentStageBots() const {
    std::vector<Bot> bots;
    if (GetSetting().GetOptOut()) return bots;
    for (const auto [number, saved] : GetSetting().GetBotData()) bots.emplace_back(saved);
    return bots;
}

// Decides by chance whether the other boats are slow in the next race, so that the player can win. In spite of its name,
// `winPercentage` isn't the chance. The configuration was made for this formula:
//     winPercentage     0    20    50    80    90   100
//     real chance     100%   97%   84%   69%   63%  100%
bool MiniTournamentManager::DrawIsWinFavorable(int winPercentage) {
    constexpr int draws = 10'000;
    int hits = 0;
    for (int i = 0; i < draws; ++i) hits += Engine::Random::Range(0, 101) <= winPercentage;
    const double hitPercentage = static_cast<double>(hits) / draws * 100;
    return hitPercentage >= winPercentage;
}

// Starts a new race against computer-controlled boats, called bots. Each stage of the event has its own number of boats and its own
// prize. Players who lose can get a smaller prize as a consolation.
void MiniTournamentManager::StartRace() {
    MiniTournamentSetting& setting = GetSetting();
    const MiniTournament& event = *setting.GetCurrentConfig();
    const auto& stage = *setting.GetCurrentStage();
    // From the third stage on, the configuration has a separate percentage for players who have already won the grand prize.
    constexpr int thirdStage = 2;
    const bool canWinGrandPrizeAgain = setting.GetPlayerCurrentStage() >= thirdStage && setting.GetWonGrandPrize();
    const int winPercentage = canWinGrandPrizeAgain ? stage.secondWinPercentage : stage.firstWinPercentage;
    setting.ClearBots();
    setting.SetIsWinFavorable(DrawIsWinFavorable(winPercentage));

    AddBots(setting, event, stage);   // they are slower if the win is favorable
    setting.SetPlayerCurrentStreak(0);
    setting.SetPlayerLastSeenPosition(0);
    setting.SetWon(false);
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

// Shows what is due on the map: the end of the event, the next race, or the start of a new event.
CommandEnumerator MiniTournamentManager::ShowOnMap(bool levelMapReady) {
    MiniTournamentSetting& setting = GetSetting();
    setting.canRaceEnd = levelMapReady;   // lets OnUpdate() end the race when another boat reaches the finish
    co_yield WaitUntilRaceEndIsSeen();
    const bool hasLeftMap = raceEndShow.IsRunning();   // the wait then ends early
    if (hasLeftMap) co_return;
    if (setting.IsActive()) setting.TryValidate();   // the event may have ended while the game was in the background
    co_yield EventNews::ShowLateGifts();
    if (setting.showEndProcess && !setting.GetHasSeenEventCompleted()) {
        co_yield ShowTournamentEnd();
    } else if (setting.IsActive()) {
        co_yield ShowMiniTournamentProgress();
    } else {
        co_yield DataFramework::Get<EventManager>()->TryActivateEvent(setting, Placements::None, /*fitsExtraChecks=*/{},
                                                                      [this] { return ShowMiniTournamentProgress(); });
    }
}

// Called when the player returns to the map from a level. `leaveType` tells how the level has ended. To win a race, the player has
// to win several levels in a row, and to be quicker than the other boats.
CommandEnumerator MiniTournamentManager::ComeBack(std::optional<LeaveLevelType> leaveType) {
    MiniTournamentSetting& setting = GetSetting();
    co_yield WaitUntilRaceEndIsSeen();
    const bool hasLeftMap = raceEndShow.IsRunning();   // the wait then ends early
    if (hasLeftMap) co_return;
    const bool hasRaceBegun = setting.IsActive() && setting.GetHasSeenIntro();
    const bool isEventOver = setting.showEndProcess || (IsOver() && !setting.GetWon());   // winners still get their prize
    if (!hasRaceBegun || isEventOver) {
        co_yield ShowOnMap(/*levelMapReady=*/true);   // introduces the next race, or tells the player that the event is over
        co_return;
    }
    setting.NotifyRaceChanged();   // the map's button shows the player's new position
    setting.SetHasNewsForMap(false);
    setting.canRaceEnd = true;   // lets OnUpdate() end the race when another boat reaches the finish
    const bool hasDeclinedToRace = setting.GetOptOut();
    if (!hasDeclinedToRace) co_yield EndRaceAfterLevel(leaveType);
}

// Ends the race if the player has reached the finish, or has lost a level after winning others. `leaveType` is empty if there was
// no level.
CommandEnumerator MiniTournamentManager::EndRaceAfterLevel(std::optional<LeaveLevelType> leaveType) {
    const bool hasLostLevel = leaveType && leaveType != LeaveLevelType::Win;
    if (GetSetting().HasReachedFinish()) {
        EndRaceAndShowResult();
        co_yield WaitUntilRaceEndIsSeen();
    } else if (hasLostLevel && GetSetting().GetPlayerCurrentStreak() > 0) {
        RecordLostRace();
        co_yield GetPopups().ShowIfFree<MiniTournamentRaceLostPU>();
        co_yield ShowMiniTournamentProgress();
    }
}

CommandEnumerator MiniTournamentManager::ShowMiniTournamentProgress() {
    if (!raceEndShow.IsRunning()) co_yield StartOrEndRace();
}

// Introduces the next race if it hasn't begun. Ends the race if the player or a boat has reached the finish.
CommandEnumerator MiniTournamentManager::StartOrEndRace() {
    MiniTournamentSetting& setting = GetSetting();
    const bool hasDeclinedToRace = setting.GetOptOut();
    if (!setting.IsActive() || hasDeclinedToRace) co_return;
    const bool isEventRunning = setting.TryValidate();   // ends the event if its time is up
    if (!isEventRunning) co_return;
    if (!setting.GetHasSeenIntro()) co_yield Introduce(/*fromGamePlay=*/false);
    setting.NotifyRaceChanged();   // the map's button shows the player's position
    const bool isDecided = setting.HasReachedFinish() || setting.HasOpponentReachedFinish();
    if (!IsRacing() || !isDecided) co_return;
    EndRaceAndShowResult();
    co_yield WaitUntilRaceEndIsSeen();
}

// Creates the boats for a new race. Then opens an introduction, the help if the player hasn't seen it yet, and the race
// itself. If fromGamePlay is true, a level is open instead of the map, and only the introduction opens.
CommandEnumerator MiniTournamentManager::Introduce(bool fromGamePlay) {
    MiniTournamentSetting& setting = GetSetting();
    if (!setting.IsActive() || IsOver()) co_return;   // the event may have ended while the previous popup was open
    StartRace();   // IsRacing() is only true when the player has seen the introduction
    setting.canRaceEnd = !fromGamePlay;   // on the map, OnUpdate() ends the race when another boat reaches the finish
    MiniTournamentIntroPopupData data;
    data.currentStage = setting.GetPlayerCurrentStage();
    data.onSeen = [&setting] { setting.SetHasSeenIntro(true); };
    if (fromGamePlay) {
        co_yield GetPopups().ShowPopupAndWait<MiniTournamentIntroPU>(data);
        co_return;
    }
    co_yield GetPopups().ShowIfFree<MiniTournamentIntroPU>(data);
    if (!IsRacing()) co_return;   // the player has declined to race, or was too busy for the introduction
    if (!setting.GetInfoOnceShown()) {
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

// Ends a race after the player or another boat has reached the finish, and grants the player's prize. Players who have won go on to
// the next stage. All this is saved before the player sees it.
MiniTournamentManager::StageEnd MiniTournamentManager::RecordRaceEnd() {
    MiniTournamentSetting& setting = GetSetting();
    const auto& stage = *setting.GetCurrentStage();
    StageEnd end{.stage = setting.GetPlayerCurrentStage(), .playerWin = setting.GetWon()};
    if (end.playerWin) {
        end.reward = stage.rewardBundles;
    } else if (setting.CanReceiveConsolationPrize()) {
        end.reward = stage.consolationPrize;
    }
    if (!end.reward.empty()) end.goods = setting.GrantPrize(end.reward, end.playerWin);

    if (end.playerWin) {
        setting.SetReceivedConsolationCount(0);
        setting.SetPlayerCurrentStage(std::min(end.stage + 1, setting.GetLastStage()));
    } else if (!end.reward.empty()) {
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
CommandEnumerator MiniTournamentManager::WatchRace(double seconds) {
    co_yield Commands::WaitWhile([end = Clock::GetTime() + seconds] { return IsRaceShown() && Clock::GetTime() < end; });
    if (const auto race = GetPopups().GetPopup<MiniTournamentEventPU>()) race->ClosePopup();
}

// Shows the end of the race, then the result, and then the next race. Whenever the player is busy, for example in a
// level, this function waits until they are back on the map.
CommandEnumerator MiniTournamentManager::ShowRaceEnd(StageEnd end) {
    co_yield Commands::WaitForSeconds(1);   // a short pause, so that no popup opens as soon as the player is back on the map
    co_yield Commands::WaitWhile([] { return !CanPlayerWatchRace(); });
    if (!IsRaceShown()) {
        MiniTournamentEventPUData data;
        data.currentStage = end.stage;
        data.playerWin = end.playerWin;
        const auto race = Commands::RunOn(GetPopups().ShowIfFree<MiniTournamentEventPU>(data), *this);
        co_yield Commands::WaitWhile([race] {   // ends when the popup has opened, or couldn't open because the player is busy
            const bool isStillOpening = race.IsRunning() && !IsRaceShown();
            return isStillOpening;
        });
    }
    // Closes the popup after some seconds. It stays longer after a win, because it also congratulates the player.
    co_yield WatchRace(end.playerWin ? 8.5 : 6.5);

    if (end.playerWin) {
        GiftEffectData data;
        data.gift = {.goods = end.goods, .giftType = MiniTournamentSetting::GetBox(end.stage)};
        // There are no goods if the configuration doesn't contain the bundle yet. The player then gets the prize later.
        if (!end.goods.IsEmpty()) co_yield ShowUntilSeen<GiftEffect>(data);
    } else {
        MiniTournamentEndPUData data;
        data.rewardId = end.reward;
        co_yield ShowUntilSeen<MiniTournamentLostPU>(data);
        end.goods.MarkAsSeen();   // updates the counters if the player got a consolation prize; GiftEffect does the same
    }
    co_yield StartOrEndRace();   // starts the next race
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
