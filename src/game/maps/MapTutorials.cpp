#include "game/maps/MapTutorials.h"

#include "engine/platform/Platform.h"
#include "engine/ui/Button.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"
#include "game/words/RewardedVideoType.h"

namespace Corvex {

// They find on the map what they point at.
struct PiggyBankFTUE;
struct SelfieFTUE;
struct ClosedBarrierReachedFTUE;
struct LandMarkFixedFTUE;
struct OpenGateFTUE;
struct SpinFTUE;
struct RewardedVideoFTUE;
struct ChallengesFTUE;
struct ProfileFTUE;
struct DogFTUE;
struct BlueStarTournamentFTUE;
struct FirstWinsTournamentFTUE;
struct ClubFTUE;
struct TileSetsStartFTUE;
struct EOCFTUE;

namespace {

struct Situation {
    const ProgressStruct& progress;
    LevelMapBehaviour& map;

    UserDataBehaviour& player = *DataFramework::Get<UserDataBehaviour>();
    bool IsOfMap() const { return !progress.playedTileSetEventLevel; }
    bool IsQuiet() const { return IsOfMap() && !progress.hasLandmarkProgress; }
    bool CanParticipate(TournamentTypes type) const {
        return DataFramework::Get<LeaderboardBehaviour>()->GetTournament(type).CanParticipate();
    }
    bool IsLandmarkReady() const {
        const auto landmark = map.GetLandmark(map.GetCurrentLandmarkIndex());
        return landmark && landmark->IsClaimable();
    }
    bool WantsClub() const {
        ClubSettings& club = player.GetSettings().GetClubSettings();
        return club.HasClubsAccess() && !club.IsInClub();
    }
};

struct Tutorial {
    bool (*isDue)(const Situation& now);
    bool (*canStart)();
    void (*start)(LevelMapBehaviour& map);
};

template <class FTUE>
constexpr Tutorial Make(bool (*isDue)(const Situation& now)) {
    return {isDue,
            [] {
                const FTUEManager& tutorials = *FTUEManager::GetInstance();
                return tutorials.CanStartFTUE<FTUE>() && !tutorials.HasPlayedFTUE<FTUE>();
            },
            [](LevelMapBehaviour&) {}};
}

bool IsBeforeFirstLevel(const Situation& now) {
    return FTUEManager::GetInstance()->HasLevelBoundFTUE<StartGameFTUE>(now.player.GetProgress().GetMax());
}
void StartGame(LevelMapBehaviour& map) {
    const auto level = map.GetButton(map.GetWorldSetting().GetCurrentLevel().GetIndex());
    if (!level) return;
    FTUEManager::GetInstance()->TryStartFTUE<StartGameFTUE>([&](StartGameFTUE& tutorial) {
        tutorial.levelButton = level->GetComponent<Engine::Button>();
        tutorial.avatarObject = map.GetAvatar();
    });
}

bool CanPlayBlueStars(const Situation& now) { return now.IsQuiet() && now.CanParticipate(TournamentTypes::UserBlueStar); }
bool CanPlayFirstWins(const Situation& now) { return now.IsQuiet() && now.CanParticipate(TournamentTypes::UserFirstWins); }
bool WantsClub(const Situation& now) { return now.WantsClub(); }

constexpr Tutorial atStart[] = {
    Make<BlueStarTournamentFTUE>(CanPlayBlueStars),
    Make<FirstWinsTournamentFTUE>(CanPlayFirstWins),
    Make<ClubFTUE>(WantsClub),
    Make<EOCFTUE>([](const Situation& now) { return now.map.IsEOC(); }),
    {IsBeforeFirstLevel, [] { return FTUEManager::GetInstance()->CanStartFTUE<StartGameFTUE>(); }, StartGame},
    Make<TileSetsStartFTUE>([](const Situation&) { return true; }),
};

constexpr WorldLevelIndex firstLevelWithFreeGold = {0, 14};

constexpr Tutorial afterLevels[] = {
    Make<PiggyBankFTUE>([](const Situation& now) {
        return now.IsOfMap() && now.player.GetConsumables().GetPiggyBankGold() >= 1;
    }),
    Make<SelfieFTUE>([](const Situation& now) { return now.map.GetCurrentLandmarkIndex() == 1; }),
    Make<ClosedBarrierReachedFTUE>([](const Situation& now) {
        return now.IsOfMap() && now.progress.closedGateReached && !now.map.GetTicketUi()->IsTicketOpenable();
    }),
    Make<LandMarkFixedFTUE>([](const Situation& now) { return now.IsOfMap() && now.IsLandmarkReady(); }),
    Make<OpenGateFTUE>([](const Situation& now) {
        return now.IsOfMap() && now.map.GetTicketUi()->IsTicketOpenable();
    }),
    Make<SpinFTUE>([](const Situation& now) {
        return now.IsQuiet() && DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession() &&
               now.player.GetProgress().GetLuckyWheelSettings().IsClaimable();
    }),
    Make<RewardedVideoFTUE>([](const Situation& now) {
        return now.player.GetSettings().GetShopTier() <= 0 && now.player.GetProgress().GetMax() >= firstLevelWithFreeGold &&
               !now.player.GetProgress().GetRewardedVideoFTUEPlayedSetting("FreeGold");
    }),
    Make<ChallengesFTUE>([](const Situation& now) { return now.IsQuiet(); }),
    Make<ProfileFTUE>([](const Situation& now) { return now.IsQuiet() && Engine::Platform::IsNetworkReachable(); }),
    Make<DogFTUE>([](const Situation& now) { return now.IsQuiet() && now.map.GetComponent<DogOnMap>()->HasDog(); }),
    Make<BlueStarTournamentFTUE>(CanPlayBlueStars),
    Make<FirstWinsTournamentFTUE>(CanPlayFirstWins),
    Make<ClubFTUE>(WantsClub),
    Make<TileSetsStartFTUE>([](const Situation&) { return true; }),
    Make<EOCFTUE>([](const Situation& now) { return now.progress.isEOCLevel; }),
};

MapTutorials::Start Choose(const auto& tutorials, const Situation& now) {
    for (const Tutorial& tutorial : tutorials) {
        if (tutorial.canStart() && tutorial.isDue(now)) return [&map = now.map, start = tutorial.start] { start(map); };
    }
    return nullptr;
}

}  // namespace

MapTutorials::Start MapTutorials::ChooseAtStart(LevelMapBehaviour& map) { return Choose(atStart, {{}, map}); }

MapTutorials::Start MapTutorials::ChooseAfter(const ProgressStruct& progress, LevelMapBehaviour& map) {
    return Choose(afterLevels, {progress, map});
}

}  // namespace Corvex
