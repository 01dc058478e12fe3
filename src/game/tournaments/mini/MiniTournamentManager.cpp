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

using CommandLibrary::CommandDelegate;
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

bool IsEventPopupOnTop() { return dynamic_cast<MiniTournamentEventPU*>(GetPopups().GetCurrentPopup().Get()) != nullptr; }
bool IsWatching() { return IsEventPopupOnTop() || Attention::Ask(); }

// What follows waits, too: the next race would begin before he knows how the last one has ended.
template <class Popup>
CommandEnumerator ShowOnceFree(PopupData data) {
    do co_yield Commands::WaitWhile([] { return !Attention::Ask(); });   // the race itself may still have to close
    while (!(co_yield GetPopups().ShowUnasked<Popup>(data)));
}

int CountBots(const MiniTournament::StageConfig& stage, BotType type) {
    switch (type) {
        case BotType::Hard: return stage.numberOfHardBots;
        case BotType::Medium: return stage.numberOfMediumBots;
        case BotType::Easy: return stage.numberOfEasyBots;
    }
    return 0;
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

// --- The boats

std::vector<Bot> MiniTournamentManager::GetCurrentStageBots() const {
    std::vector<Bot> bots;
    if (GetSetting().GetOptOut()) return bots;
    for (const auto [number, saved] : GetSetting().GetBotData()) bots.emplace_back(saved);
    return bots;
}

bool MiniTournamentManager::CalculateWinCondition(int winPercentage) {
    constexpr int draws = 10'000;
    int hits = 0;
    for (int i = 0; i < draws; ++i) hits += Engine::Random::Range(0, 101) <= winPercentage;
    return static_cast<double>(hits) / draws * 100 >= winPercentage;
}

void MiniTournamentManager::CreateBots() {
    MiniTournamentSetting& setting = GetSetting();
    const MiniTournament& event = *setting.GetCurrentConfig();
    const auto& stage = *setting.GetCurrentStage();
    const bool isSecondTry = setting.GetPlayerCurrentStage() >= 2 && setting.GetWonGrandPrize();
    setting.ClearBots();
    setting.SetIsWinFavorable(CalculateWinCondition(isSecondTry ? stage.secondWinPercentage : stage.firstWinPercentage));

    const auto profiles = GenericEnumerableExtensions::ToShuffledArray(PlayerProfile::all);
    const std::int64_t start = Clock::GetUnixMilliseconds();
    int number = 0;
    for (const BotType type : {BotType::Hard, BotType::Medium, BotType::Easy}) {
        const auto config = std::ranges::find(event.bots, type, &MiniTournament::BotConfig::GetBotType);
        if (config == event.bots.end()) continue;   // then the stage goes without them
        for (int i = 0; i < CountBots(stage, type); ++i) {
            const PlayerProfile& profile = profiles[number % profiles.size()];
            BotSetting& bot = setting.AddBot(number++);
            bot.SetBotType(static_cast<int>(type));
            bot.SetStartTime(start);
            bot.SetTickValue(Bot::DrawPace(*config, setting.GetIsWinFavorable()));
            bot.SetBotName(profile.name);
            bot.SetProfileId(profile.profileId);
        }
    }
    setting.SetPlayerCurrentStreak(0);
    setting.SetPlayerLastSeenPosition(0);
    setting.SetWon(false);
    setting.SetMinLevelConsolation(stage.minLevelConsolation);
    setting.SetMaxConsolationCount(stage.maxConsolationCount);
    setting.SetConsolationReward(stage.consolationPrize);
}

// --- On the map

void MiniTournamentManager::OnUpdate() {
    if (GetSetting().canProcess && !ceremony.IsRunning() && IsRacing() && IsWatching() && GetSetting().HasBoatReachedFinish()) {
        EndStage();
    }
}

// One that ended while he was on his way elsewhere has waited for the map. If he leaves before it has begun, nothing waits for it
// there: it comes when he is back.
CommandEnumerator MiniTournamentManager::WaitForCeremony() {
    co_yield Commands::WaitWhile([this] {
        const auto& map = GetPopups().GetLevelMap();
        return ceremony.IsRunning() && (!map || map->IsInView());
    });
}

CommandEnumerator MiniTournamentManager::CanMakeAvailable(bool levelMapReady) {
    MiniTournamentSetting& setting = GetSetting();
    setting.canProcess = levelMapReady;
    co_yield WaitForCeremony();
    if (ceremony.IsRunning()) co_return;
    if (setting.IsActive()) setting.TryValidate();   // it may have ended while the game slept
    co_yield EventNews::ShowLateGifts();
    if (setting.showEndProcess && !setting.GetHasSeenEventCompleted()) {
        co_yield ShowTournamentEnd();
    } else if (setting.IsActive()) {
        co_yield ShowMiniTournamentProgress();
    } else {
        co_yield DataFramework::Get<EventManager>()->TryActivateEvent(setting, Placements::None, {},
                                                                      [this] { return ShowMiniTournamentProgress(); });
    }
}

CommandEnumerator MiniTournamentManager::ComeBack(std::optional<LeaveLevelType> leaveType) {
    MiniTournamentSetting& setting = GetSetting();
    co_yield WaitForCeremony();
    if (ceremony.IsRunning()) co_return;
    const bool hasNoNextRace = IsOver() && !setting.GetWon();
    if (!setting.IsActive() || setting.showEndProcess || !setting.GetHasSeenIntro() || hasNoNextRace) {
        co_yield CanMakeAvailable(true);
        co_return;
    }
    setting.RefreshEvent();
    setting.SetShowMenuProgress(false);
    setting.canProcess = true;
    if (setting.GetOptOut()) co_return;
    if (leaveType && leaveType != LeaveLevelType::Win && setting.GetPlayerCurrentStreak() > 0 && !setting.HasReachedFinish()) {
        BookLostRace();
        co_yield GetPopups().ShowUnasked<MiniTournamentRaceLostPU>();
        co_yield ShowMiniTournamentProgress();
    } else if (setting.HasReachedFinish()) {
        EndStage();
        co_yield WaitForCeremony();
    }
}

CommandEnumerator MiniTournamentManager::ShowMiniTournamentProgress() {
    if (!ceremony.IsRunning()) co_yield ShowRace();
}

CommandEnumerator MiniTournamentManager::ShowRace() {
    MiniTournamentSetting& setting = GetSetting();
    if (!setting.IsActive() || setting.GetOptOut() || !setting.TryValidate()) co_return;
    if (!setting.GetHasSeenIntro()) co_yield Introduce(false);
    setting.RefreshEvent();
    if (!IsRacing() || (!setting.HasReachedFinish() && !setting.HasBoatReachedFinish())) co_return;
    EndStage();
    co_yield WaitForCeremony();
}

// The first time it leads to the help; then to the race, unless a level goes on.
CommandEnumerator MiniTournamentManager::Introduce(bool fromGamePlay) {
    MiniTournamentSetting& setting = GetSetting();
    if (!setting.IsActive() || IsOver()) co_return;   // he has read for long that the last one is lost
    CreateBots();
    setting.canProcess = !fromGamePlay;
    MiniTournamentIntroPopupData data;
    data.currentStage = setting.GetPlayerCurrentStage();
    data.onSeen = [&setting] { setting.SetHasSeenIntro(true); };
    co_yield fromGamePlay ? CommandDelegate(GetPopups().ShowPUAndWaitForClose<MiniTournamentIntroPU>(data))
                          : GetPopups().ShowUnasked<MiniTournamentIntroPU>(data);
    if (fromGamePlay || !IsRacing()) co_return;
    if (!setting.GetInfoOnceShown()) {
        PopupDataBase help;
        help.onSeen = [&setting] { setting.SetInfoOnceShown(true); };
        co_yield GetPopups().ShowUnasked<MiniTournamentHelpPU>(help);
    }
    co_yield GetPopups().ShowUnasked<MiniTournamentEventPU>();
}

// --- The end of a race

void MiniTournamentManager::BookLostRace() {
    MiniTournamentSetting& setting = GetSetting();
    setting.TrackStageEnd(setting.GetPlayerCurrentStreak(), setting.GetPlayerCurrentStage(), "Loser", "StreakLoss", true, false);
    setting.SetHasSeenIntro(false);
}

// Without a win there is nothing to lose, and after the last one its end is still to be shown.
bool MiniTournamentManager::CanLoseInLevel() const {
    return IsRacing() && GetSetting().GetPlayerCurrentStreak() > 0 && !GetSetting().HasReachedFinish();
}

CommandEnumerator MiniTournamentManager::LoseInLevel() {
    if (!CanLoseInLevel()) co_return;
    BookLostRace();
    co_yield GetPopups().ShowPUAndWaitForClose<MiniTournamentRaceLostPU>();
    co_yield Introduce(true);
}

MiniTournamentManager::StageEnd MiniTournamentManager::BookStageEnd() {
    MiniTournamentSetting& setting = GetSetting();
    const auto& stage = *setting.GetCurrentStage();
    const int streak = setting.GetPlayerCurrentStreak();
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
    // This tells, too, whether another consolation may follow.
    setting.TrackStageEnd(streak, end.stage, end.playerWin ? "Winner" : "Loser", end.playerWin ? "" : "BotWin", false, false);
    if (end.playerWin && end.stage >= setting.GetLastStage()) setting.SetIsFinalStageRepeat(true);
    setting.SetHasSeenIntro(false);
    setting.canProcess = false;
    return end;
}

void MiniTournamentManager::EndStage() { ceremony = Commands::RunOn(ShowStageEnd(BookStageEnd()), *this); }

// The race comes to its end, unless he closes it before.
CommandEnumerator MiniTournamentManager::WatchRace(double seconds) {
    co_yield Commands::WaitWhile([until = Clock::GetTime() + seconds] { return IsEventPopupOnTop() && Clock::GetTime() < until; });
    if (const auto race = GetPopups().GetPopup<MiniTournamentEventPU>()) race->ClosePU();
}

// He may set off for his next level meanwhile, or be given the gift of the day: then it goes on when he is back.
CommandEnumerator MiniTournamentManager::ShowStageEnd(StageEnd end) {
    co_yield Commands::WaitForSeconds(1);
    co_yield Commands::WaitWhile([] { return !IsWatching(); });
    if (!IsEventPopupOnTop()) {
        MiniTournamentEventPUData data;
        data.currentStage = end.stage;
        data.playerWin = end.playerWin;
        const auto race = Commands::RunOn(GetPopups().ShowUnasked<MiniTournamentEventPU>(data), *this);
        co_yield Commands::WaitWhile([race] { return race.IsRunning() && !IsEventPopupOnTop(); });
    }
    co_yield WatchRace(end.playerWin ? 8.5 : 6.5);

    if (end.playerWin) {
        GiftEffectData data;
        data.gift = {.goods = end.goods, .giftType = MiniTournamentSetting::GetBox(end.stage)};
        if (!end.goods.IsEmpty()) co_yield ShowOnceFree<GiftEffect>(data);   // else it is still owed
    } else {
        MiniTournamentEndPUData data;
        data.rewardId = end.reward;
        co_yield ShowOnceFree<MiniTournamentLostPU>(data);
        end.goods.CountAsSeen();
    }
    co_yield ShowRace();   // the next one
}

// --- The end of the event

CommandEnumerator MiniTournamentManager::ShowTournamentEnd() {
    MiniTournamentSetting& setting = GetSetting();
    MiniTournamentEndPUData data;
    data.onSeen = [&setting] {
        setting.SetHasSeenEventCompleted(true);
        setting.showEndProcess = false;
        setting.TrackStageEnd(setting.GetPlayerCurrentStreak(), setting.GetPlayerCurrentStage(), "EventEnd", "EventEnd", false,
                              true);
    };
    const bool isSeen = co_yield GetPopups().ShowUnasked<MiniTournamentEndPU>(data);
    if (isSeen) DataFramework::Get<EventManager>()->TryDisableEvent(setting, Placements::None);
}

}  // namespace Corvex
