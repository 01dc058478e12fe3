#include "game/maps/DueTutorials.h"

#include "engine/platform/Platform.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/ads/buttons/MapAdButton.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/events/Challenges.h"
#include "game/events/tasks/InterfaceChallengeButton.h"
#include "game/events/tilesets/TileSetEvents.h"
#include "game/events/wheel/SpinWheelEnterButton.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/GenericSign.h"
#include "game/menu/BottomUi.h"
#include "game/menu/InterfaceSettingsButton.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/store/piggybank/PiggyBankButton.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/EOCMenuContainer.h"
#include "game/tournaments/views/TournamentButton.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex {

using CommandLibrary::Commands;
using Zuzivaz::Challenges;
using Zuzivaz::FreeGoldAdManager;

namespace {

FTUEManager& GetTutorials() { return *FTUEManager::GetInstance(); }

struct Situation {
    const ProgressStruct& progress;
    LevelMapBehaviour& map;

    UserDataBehaviour& player = GetPlayer();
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

// --- What they point at. While it can't be seen, they wait.

using Button = Engine::Handle<Engine::Button>;
using Find = Button (*)(const LevelMapBehaviour& map);

template <class Thing>
Button FindOnMap(const LevelMapBehaviour& map) {
    const auto thing = map.GetComponentInChildren<Thing>();
    return thing ? thing->template GetComponentInChildren<Engine::Button>() : nullptr;
}

enum BottomButton { EventsPage = 1, ClubPage = 3 };
template <BottomButton page>
Button FindBelow(const LevelMapBehaviour&) {
    const auto& bar = BottomUi::GetInstance();
    return bar ? bar->GetElements().at(page)->GetButton() : nullptr;
}

Button FindSelfie(const LevelMapBehaviour& map) {
    const auto landmark = map.GetLandmark(0);
    return landmark && landmark->CanBeSelfie() ? landmark->GetSelfieButton() : nullptr;
}

Engine::Handle<InterfaceSettingsButton> FindSettings(const LevelMapBehaviour& map) {
    return map.GetMenuUi() ? map.GetMenuUi()->GetComponentInChildren<InterfaceSettingsButton>() : nullptr;
}

// --- When it is their turn

struct Tutorial {
    bool (*isDue)(const Situation& now);
    bool (*canStart)(const LevelMapBehaviour& map);
    DueTutorials::Start start;
};

template <class FTUE>
bool IsNew(const std::string& subType = {}) {
    return GetTutorials().CanStartFTUE<FTUE>() && !GetTutorials().HasPlayedFTUE<FTUE>(subType);
}

template <class FTUE, Find find>
constexpr Tutorial Make(bool (*isDue)(const Situation& now)) {
    return {isDue, [](const LevelMapBehaviour& map) { return IsNew<FTUE>() && find(map); },
            [](LevelMapBehaviour& map, const Attention& attention) {
                GetTutorials().TryStartFTUE<FTUE>(attention, [&](FTUE& tutorial) { tutorial.button = find(map); });
            }};
}

constexpr Tutorial startGame = {
    [](const Situation& now) { return GetTutorials().HasLevelBoundFTUE<StartGameFTUE>(now.player.GetProgress().GetMax()); },
    [](const LevelMapBehaviour& map) {
        return GetTutorials().CanStartFTUE<StartGameFTUE>() && map.GetButton(0);
    },
    [](LevelMapBehaviour& map, const Attention& attention) {
        GetTutorials().TryStartFTUE<StartGameFTUE>(attention, [&](StartGameFTUE& tutorial) {
            tutorial.levelButton = map.GetButton(map.GetWorldSetting().GetCurrentLevel().GetIndex())->GetComponent<Engine::Button>();
            tutorial.avatarObject = map.GetAvatar();
        });
    }};

constexpr WorldLevelIndex firstLevelWithFreeGold = {0, 14};
constexpr Tutorial freeGold = {
    [](const Situation& now) {
        return now.player.GetSettings().GetShopTier() <= 0 && now.player.GetProgress().GetMax() >= firstLevelWithFreeGold &&
               DataFramework::Get<FreeGoldAdManager>()->ShowButton();
    },
    [](const LevelMapBehaviour& map) { return IsNew<RewardedVideoFTUE>("FreeGold") && FindOnMap<Zuzivaz::MapAdButton>(map); },
    [](LevelMapBehaviour& map, const Attention& attention) {
        GetTutorials().TryStartFTUE<RewardedVideoFTUE>(attention, [&](RewardedVideoFTUE& tutorial) {
            tutorial = {FindOnMap<Zuzivaz::MapAdButton>(map), RewardedVideoType::FreeGold};
        }, "FreeGold");
    }};

constexpr Tutorial profile = {
    [](const Situation& now) {
        return now.IsQuiet() && Engine::Platform::IsNetworkReachable() &&
               now.player.GetProgress().GetMax() >= FTUEData::GetProfileFTUEIndex();
    },
    [](const LevelMapBehaviour& map) {
        const auto settings = FindSettings(map);
        return IsNew<ProfileFTUE>() && settings && settings->GetOptionButton(OptionType::Info);
    },
    [](LevelMapBehaviour& map, const Attention& attention) {
        GetTutorials().TryStartFTUE<ProfileFTUE>(attention, [&](ProfileFTUE& tutorial) {
            tutorial.settingsButton = FindSettings(map)->GetComponent<Engine::Toggle>();
            tutorial.infoButton = FindSettings(map)->GetOptionButton(OptionType::Info)->GetButton();
        });
    }};

constexpr Tutorial dog = {
    [](const Situation& now) { return now.IsQuiet() && now.map.GetComponent<DogOnMap>()->HasDog(); },
    [](const LevelMapBehaviour&) { return IsNew<DogFTUE>(); },
    [](LevelMapBehaviour& map, const Attention& attention) {
        Commands::RunOn(map.GetComponent<DogOnMap>()->ShowDog(attention), map);
        GetTutorials().TryStartFTUE<DogFTUE>(attention, {});
    }};

constexpr auto blueStars = Make<BlueStarTournamentFTUE, FindOnMap<TournamentButton>>(
    [](const Situation& now) { return now.IsQuiet() && now.CanParticipate(TournamentTypes::UserBlueStar); });
constexpr auto firstWins = Make<FirstWinsTournamentFTUE, FindOnMap<TournamentButton>>(
    [](const Situation& now) { return now.IsQuiet() && now.CanParticipate(TournamentTypes::UserFirstWins); });
constexpr auto club = Make<ClubFTUE, FindBelow<ClubPage>>([](const Situation& now) { return now.WantsClub(); });
constexpr Tutorial endOfContent = {
    [](const Situation& now) { return now.map.IsEOC() || now.progress.isEOCLevel; },
    [](const LevelMapBehaviour& map) { return IsNew<EOCFTUE>() && FindOnMap<InterfaceQuickStartButton>(map); },
    [](LevelMapBehaviour& map, const Attention& attention) {
        GetTutorials().TryStartFTUE<EOCFTUE>(attention, [&](EOCFTUE& tutorial) {
            tutorial.button = FindOnMap<InterfaceQuickStartButton>(map);
            if (const auto ranking = FindOnMap<Zuzivaz::EOCMenuContainer>(map)) tutorial.eocRankingContainer = ranking->GetObject();
        });
    }};
constexpr auto tileSets = Make<TileSetsStartFTUE, FindBelow<EventsPage>>(
    [](const Situation&) { return Zuzivaz::TileSetEvents::IsMinTileSetsEventLevelReached(); });

constexpr Tutorial atStart[] = {blueStars, firstWins, club, endOfContent, startGame, tileSets};

// The others don't come before the game has asked whether it may send reminders.
constexpr Tutorial beforeReminders[] = {
    Make<PiggyBankFTUE, FindOnMap<PiggyBankButton>>([](const Situation& now) {
        return now.IsOfMap() && now.player.GetConsumables().GetPiggyBankGold() >= 1;
    }),
    Make<SelfieFTUE, FindSelfie>([](const Situation& now) { return now.map.GetCurrentLandmarkIndex() == 1; }),
};

// They show the way on, so they never wait.
constexpr Tutorial onTheWay[] = {
    Make<ClosedBarrierReachedFTUE, FindOnMap<InterfaceTicketUi>>([](const Situation& now) {
        return now.IsOfMap() && now.progress.closedGateReached && !InterfaceTicketUi::GetInstance()->IsTicketOpenable();
    }),
    Make<LandMarkFixedFTUE, FindOnMap<InterfaceLandmarkUi>>([](const Situation& now) {
        return now.IsOfMap() && now.IsLandmarkReady();
    }),
    Make<OpenGateFTUE, FindOnMap<InterfaceTicketUi>>([](const Situation& now) {
        return now.IsOfMap() && InterfaceTicketUi::GetInstance()->IsTicketOpenable();
    }),
};

constexpr Tutorial afterLevels[] = {
    Make<SpinFTUE, FindOnMap<SpinWheelEnterButton>>([](const Situation& now) {
        return now.IsQuiet() && DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession() &&
               now.player.GetProgress().GetEvent<LuckyWheelSetting>().IsClaimable();
    }),
    freeGold,
    Make<ChallengesFTUE, FindOnMap<InterfaceChallengeButton>>([](const Situation& now) {
        return now.IsQuiet() && Challenges::IsMinDailyChallengesLevelReached();
    }),
    profile,
    dog,
    blueStars,
    firstWins,
    club,
    tileSets,
    endOfContent,
};

void PointAtTicket(TicketFTUE& tutorial) { tutorial.button = InterfaceTicketUi::GetInstance()->GetButton(); }

DueTutorials::Start Choose(const auto& tutorials, const Situation& now) {
    for (const Tutorial& tutorial : tutorials) {
        if (tutorial.canStart(now.map) && tutorial.isDue(now)) return tutorial.start;
    }
    return nullptr;
}

}  // namespace

DueTutorials::Start DueTutorials::ChooseAtStart(LevelMapBehaviour& map) { return Choose(atStart, {{}, map}); }

DueTutorials::Start DueTutorials::ChooseAfter(const ProgressStruct& progress, LevelMapBehaviour& map, bool hasRoomForNews) {
    const Situation now{progress, map};
    if (const auto early = Choose(beforeReminders, now)) return early;
    if (!now.player.GetSettings().GetPushPermissionLevelReached()) return nullptr;
    if (const auto next = Choose(onTheWay, now)) return next;
    return hasRoomForNews ? Choose(afterLevels, now) : nullptr;
}

void DueTutorials::ShowTicket(const Attention& attention) { GetTutorials().TryStartFTUE<ClickTicketUiFTUE>(attention, PointAtTicket); }

void DueTutorials::ShowOpenGate() {
    if (!IsNew<OpenGateFTUE>() || !InterfaceTicketUi::GetInstance()->IsTicketOpenable()) return;
    GetTutorials().TryStartFTUE<OpenGateFTUE>(Attention::Ask(), PointAtTicket);
}

void DueTutorials::ShowNewCity(const GenericSign& sign) {
    if (!IsNew<WorldUnlockedFTUE>()) return;
    GetTutorials().TryStartFTUE<WorldUnlockedFTUE>([&](auto& tutorial) { tutorial.button = sign.GetCityButton(); });
}

}  // namespace Corvex
