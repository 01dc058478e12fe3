#include "game/maps/DueTutorials.h"

#include "engine/platform/Platform.h"
#include "game/ads/buttons/MapAdButton.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/events/Challenges.h"
#include "game/events/tasks/InterfaceChallengeButton.h"
#include "game/events/tilesets/TileSetEvents.h"
#include "game/events/wheel/SpinWheelEnterButton.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapVisits.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/GenericSign.h"
#include "game/menu/BottomUi.h"
#include "game/menu/ClubPageZuzivaz.h"
#include "game/menu/InterfaceSettingsButton.h"
#include "game/menu/PageEvents.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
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

namespace {

FTUEManager& GetTutorials() { return *FTUEManager::GetInstance(); }

struct Situation {
    const MapVisit& visit;

    const ProgressStruct& progress = visit.progress;
    LevelMapBehaviour& map = visit.map;
    UserDataBehaviour& player = GetPlayer();
    // False until a popup has announced the tournament.
    bool KnowsTournament(TournamentTypes type) const {
        const TournamentHandler& tournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(type);
        return tournament.CanParticipate() && !tournament.GetTournamentSetting().GetStartPopupPending().GetValue();
    }
    bool IsLandmarkReady() const {
        const auto landmark = map.GetLandmark(map.GetCurrentLandmarkIndex());
        return landmark && landmark->IsClaimable();
    }
    // Players can bring a landmark to life before the tutorial about it, because other tutorials may come first.
    bool KnowsLandmarks() const { return player.GetProgress().GetWorld(0).GetLandmarks()[0].GetClaimed(); }
    bool IsTicketOpenable() const {
        const auto& ticket = InterfaceTicketUi::GetInstance();
        return ticket && ticket->IsTicketOpenable();
    }
    // False until the backend has answered. Before that, the game may not know that the player is in a club.
    bool WantsClub() const {
        ClubSettings& club = player.GetSettings().GetClubSettings();
        return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived() && club.HasClubsAccess() &&
               !club.IsInClub();
    }
};

// --- Target buttons

using Button = Engine::Handle<Engine::Button>;
using Find = Button (*)(const LevelMapBehaviour& map);

template <class Thing>
Button FindOnMap(const LevelMapBehaviour& map) {
    const auto thing = map.GetComponentInChildren<Thing>();
    return thing ? thing->template GetComponentInChildren<Engine::Button>() : nullptr;
}

template <class Page>
Button FindInBottomBar(const LevelMapBehaviour&) {
    const auto& bar = BottomUi::GetInstance();
    return bar ? bar->GetElement<Page>()->GetButton() : nullptr;
}

// In the tile set event, players can win several tile sets, which are new pictures for the tiles. Returns true if the device has
// all of them.
bool AreTileSetsOnDevice() {
    for (int slot = 0; slot < TileSetEventSetting::slots; ++slot) {
        const std::string name = GetConfiguration().GetTileSetName(GetPlayer().GetProgress().GetTileSetEvent().GetTileSetId(slot));
        if (name.empty()) return false;
        if (!DataFramework::Get<AddressableManager>()->IsOnDevice(TileSetAddressable(name).GetAddress())) return false;
    }
    return true;
}

// Returns the button to which the tutorial about the tile set event points. It opens the page on which players can win new pictures
// for the tiles. Returns null if the page couldn't show these pictures, or if the player has no life for the level to which the
// tutorial leads. The tutorial then doesn't start.
Button FindTileSets(const LevelMapBehaviour& map) {
    const bool canShowPictures = Engine::Platform::IsNetworkReachable() || AreTileSetsOnDevice();
    const bool hasLife = GetPlayer().GetConsumables().GetHearts() >= 1;
    return canShowPictures && hasLife ? FindInBottomBar<PageEvents>(map) : nullptr;
}

Button FindSelfie(const LevelMapBehaviour& map) {
    const auto landmark = map.GetLandmark(0);
    return landmark ? landmark->GetSelfieButton() : nullptr;
}

template <class FTUE, Find find>
bool Start(LevelMapBehaviour& map, const Attention& attention) {
    return GetTutorials().TryStartFTUE<FTUE>(attention, [&](FTUE& tutorial) { tutorial.button = find(map); });
}

// --- Tutorials

// Some tutorials can't start directly after a level of the tile set event, or after the player has claimed a landmark.
enum class After { Any, AnyButTileSetLevel, AnyButTileSetLevelOrLandmark };

struct Tutorial {
    After after;
    bool (*hasReason)(const Situation& now);
    std::string (*getName)();   // null if the tutorial can start again and again
    DueTutorials::Start start;
    Find findTarget = nullptr;   // returns the target button; the tutorial can't start while it is null

    bool CanRepeat() const { return !getName; }
    // Returns true if the tutorial can start after what the player has just done: they have played a level, or claimed a landmark.
    bool CanFollow(const ProgressStruct& progress) const {
        switch (after) {
            case After::Any: return true;
            case After::AnyButTileSetLevel: return !progress.playedTileSetEventLevel;
            case After::AnyButTileSetLevelOrLandmark: return !progress.playedTileSetEventLevel && !progress.hasLandmarkProgress;
        }
        return false;
    }
};

template <class FTUE, Find find>
constexpr Tutorial Make(After after, bool (*hasReason)(const Situation& now)) {
    return {after, hasReason, GetFTUEName<FTUE>, Start<FTUE, find>, find};
}

constexpr Tutorial startGame = {
    After::Any,
    [](const Situation& now) { return GetTutorials().IsLevelOf<StartGameFTUE>(now.player.GetProgress().GetMax()); },
    /*getName=*/nullptr,   // so the tutorial starts again and again until the player has won the level
    [](LevelMapBehaviour& map, const Attention& attention) {
        return GetTutorials().TryStartFTUE<StartGameFTUE>(attention, [&](StartGameFTUE& tutorial) {
            const auto level = map.GetButton(map.GetWorldSetting().GetCurrentLevel().GetIndex());
            if (level) tutorial.levelButton = level->GetComponent<Engine::Button>();
            tutorial.avatarObject = map.GetAvatar();
        });
    }};

constexpr WorldLevelIndex firstLevelWithFreeGold = {0, 14};
constexpr Tutorial freeGold = {
    After::Any,
    [](const Situation& now) { return now.player.GetProgress().GetMax() >= firstLevelWithFreeGold; },
    [] { return GetFTUEName<RewardedVideoFTUE>() + "FreeGold"; },
    [](LevelMapBehaviour& map, const Attention& attention) {
        return GetTutorials().TryStartFTUE<RewardedVideoFTUE>(attention, [&](RewardedVideoFTUE& tutorial) {
            tutorial.clickTarget = FindOnMap<Zuzivaz::MapAdButton>(map);
            tutorial.rewardedVideoType = RewardedVideoType::FreeGold;
        }, "FreeGold");
    },
    FindOnMap<Zuzivaz::MapAdButton>};

constexpr Tutorial profile = {
    After::AnyButTileSetLevelOrLandmark,
    [](const Situation& now) {
        const bool hasName = now.player.GetSettings().GetProfile().GetDisplayName() != Translate("profileName_guest");
        return Engine::Platform::IsNetworkReachable() && !hasName &&   // the tutorial asks for the player's name
               now.player.GetProgress().GetMax() >= FTUEData::GetProfileFTUEIndex();
    },
    GetFTUEName<ProfileFTUE>,
    [](LevelMapBehaviour& map, const Attention& attention) {
        return GetTutorials().TryStartFTUE<ProfileFTUE>(attention, [&](ProfileFTUE& tutorial) {
            const auto& settings = map.GetMenuUi()->GetSettings();
            tutorial.settingsButton = settings->GetComponent<Engine::Toggle>();
            tutorial.infoButton = settings->GetOptionButton(OptionType::Info)->GetButton();
        });
    }};

constexpr Tutorial dog = {
    After::AnyButTileSetLevelOrLandmark,
    [](const Situation& now) { return static_cast<bool>(now.map.GetComponent<DogOnMap>()->GetDog()); },
    GetFTUEName<DogFTUE>,
    [](LevelMapBehaviour& map, const Attention& attention) {
        const auto place = map.GetComponent<DogOnMap>();
        Commands::RunOn(place->ShowDog(attention), map);
        return GetTutorials().TryStartFTUE<DogFTUE>(attention, [&](DogFTUE& tutorial) { tutorial.dog = place->GetDog(); });
    }};

constexpr auto blueStars = Make<BlueStarTournamentFTUE, FindOnMap<TournamentButton>>(
    After::AnyButTileSetLevelOrLandmark, [](const Situation& now) { return now.KnowsTournament(TournamentTypes::UserBlueStar); });
constexpr auto firstWins = Make<FirstWinsTournamentFTUE, FindOnMap<TournamentButton>>(
    After::AnyButTileSetLevelOrLandmark, [](const Situation& now) { return now.KnowsTournament(TournamentTypes::UserFirstWins); });
constexpr auto club = Make<ClubFTUE, FindInBottomBar<ClubPageZuzivaz>>(
    After::Any, [](const Situation& now) { return now.WantsClub(); });
constexpr Tutorial endOfContent = {
    After::Any,
    [](const Situation& now) { return now.map.IsLanternFestival() || now.progress.isEOCLevel; },
    GetFTUEName<EOCFTUE>,
    [](LevelMapBehaviour& map, const Attention& attention) {
        return GetTutorials().TryStartFTUE<EOCFTUE>(attention, [&](EOCFTUE& tutorial) {
            tutorial.button = FindOnMap<InterfaceQuickStartButton>(map);
            if (const auto ranking = FindOnMap<Zuzivaz::EOCMenuContainer>(map)) tutorial.eocRankingContainer = ranking->GetObject();
        });
    }};
constexpr Tutorial tileSets = {
    After::Any,
    [](const Situation& now) {
        const TileSetEventSetting& event = now.player.GetProgress().GetTileSetEvent();
        const bool hasFoundLevels = event.GetLevelsPlayed() > 0;   // on their own, while other tutorials came first
        return Zuzivaz::TileSetEvents::IsMinTileSetsEventLevelReached() && event.HasLevelToPlay() && !hasFoundLevels;
    },
    GetFTUEName<TileSetsStartFTUE>,
    [](LevelMapBehaviour& map, const Attention& attention) {
        if (!Start<TileSetsStartFTUE, FindTileSets>(map, attention)) return false;
        map.GetMenuUi()->GetComponentInChildren<PageEvents>(/*withInactive=*/true)->ScrollToTop();   // the tile sets are at the top
        return true;
    },
    FindTileSets};

constexpr Tutorial afterGameStart[] = {blueStars, firstWins, club, endOfContent, startGame, tileSets};
constexpr Tutorial aboutNews[] = {endOfContent, blueStars, firstWins};   // can start even while the player is already on the map

// After a level, only these tutorials can start until the game has asked for permission to send notifications.
constexpr Tutorial beforePermission[] = {
    Make<PiggyBankFTUE, FindOnMap<PiggyBankButton>>(
        After::AnyButTileSetLevel, [](const Situation& now) { return now.player.GetConsumables().GetPiggyBankGold() >= 1; }),
    {After::Any, [](const Situation& now) { return now.map.enableSelfieFTUE && now.map.GetCurrentLandmarkIndex() == 1; },
     GetFTUEName<SelfieFTUE>,
     [](LevelMapBehaviour& map, const Attention& attention) {
         const bool hasStarted = Start<SelfieFTUE, FindSelfie>(map, attention);
         if (hasStarted) map.enableSelfieFTUE = false;
         return hasStarted;
     }},
};

// These tutorials explain what to do next, for example at a closed gate. So they start even
// if the player has already seen several popups.
constexpr Tutorial aboutNextStep[] = {
    Make<ClosedBarrierReachedFTUE, FindOnMap<InterfaceTicketUi>>(
        After::AnyButTileSetLevel, [](const Situation& now) { return now.progress.closedGateReached && !now.IsTicketOpenable(); }),
    {After::AnyButTileSetLevel, [](const Situation& now) { return now.IsLandmarkReady() && !now.KnowsLandmarks(); },
     GetFTUEName<LandMarkFixedFTUE>,
     [](LevelMapBehaviour& map, const Attention& attention) {
         const bool hasStarted = Start<LandMarkFixedFTUE, FindOnMap<InterfaceLandmarkUi>>(map, attention);
         map.enableSelfieFTUE |= hasStarted;
         return hasStarted;
     }},
    Make<OpenGateFTUE, FindOnMap<InterfaceTicketUi>>(After::AnyButTileSetLevel,
                                                     [](const Situation& now) { return now.IsTicketOpenable(); }),
};

constexpr Tutorial aboutFeatures[] = {
    Make<SpinFTUE, FindOnMap<SpinWheelEnterButton>>(After::AnyButTileSetLevelOrLandmark, [](const Situation& now) {
        const LuckyWheelSetting& wheel = now.player.GetProgress().GetEvent<LuckyWheelSetting>();
        return DataFramework::Get<AWSCognitoLambda>()->HasSeenServer() && wheel.HasFreeTurn() && !wheel.HasEverTurned();
    }),
    freeGold,
    Make<ChallengesFTUE, FindOnMap<InterfaceChallengeButton>>(After::AnyButTileSetLevelOrLandmark, [](const Situation&) {
        return Challenges::IsMinDailyChallengesLevelReached() && DataFramework::Get<Challenges>()->HasDailyChallenges();
    }),
    profile,
    dog,
    blueStars,
    firstWins,
    club,
    tileSets,
    endOfContent,
};

// Returns false if the player has already played or interrupted the tutorial, or if the button at which it points isn't there.
bool CanStart(const Tutorial& tutorial, const LevelMapBehaviour& map) {
    const bool wasPlayedOrInterrupted = !tutorial.CanRepeat() && !GetTutorials().IsDue(tutorial.getName());
    if (wasPlayedOrInterrupted) return false;
    return !tutorial.findTarget || tutorial.findTarget(map);
}

// Each tutorial has a reason, for example that the player has reached a closed gate. Adds the tutorials that can start now to
// `starts`, as functions that start them.
void AddStartable(DueTutorials::Starts& starts, const auto& tutorials, const MapVisit& visit) {
    const Situation now{visit};
    for (const Tutorial& tutorial : tutorials) {
        const bool canStartAfterLastLevel = tutorial.CanFollow(visit.progress);   // some don't start after every kind of level
        if (canStartAfterLastLevel && tutorial.hasReason(now) && CanStart(tutorial, visit.map)) starts.push_back(tutorial.start);
    }
}

void PointAtTicket(TicketFTUE& tutorial) { tutorial.button = InterfaceTicketUi::GetInstance()->GetButton(); }

}  // namespace

// Returns the tutorials that can start on the map now, the most important first, as functions that start them. The caller starts
// only one of them. Which tutorials fit depends on the occasion: the game has just started, something new has become available, or
// the player has returned from a level.
DueTutorials::Starts DueTutorials::GetDue(const MapVisit& visit) {
    Starts starts;
    if (!GetTutorials().areTutorialsEnabled) return starts;   // tools can turn off all tutorials
    if (visit.occasion == MapOccasion::GameStart) AddStartable(starts, afterGameStart, visit);
    if (visit.occasion == MapOccasion::NewsOnMap) AddStartable(starts, aboutNews, visit);
    if (visit.occasion != MapOccasion::LevelReturn) return starts;

    // In the first levels of the game, only a few tutorials can start. After the last of these levels, the game asks for permission
    // to send notifications, but not if a tutorial has started. So more tutorials would delay that question.
    AddStartable(starts, beforePermission, visit);
    const bool areFirstLevelsOver = GetPlayer().GetSettings().GetPushPermissionLevelReached();
    if (!areFirstLevelsOver) return starts;
    AddStartable(starts, aboutNextStep, visit);   // for example, how to open a closed gate
    if (visit.mayAnnounceNews) AddStartable(starts, aboutFeatures, visit);   // false if the player has already seen several popups
    return starts;
}

void DueTutorials::ShowTicket(const Attention& attention) {
    GetTutorials().TryStartFTUE<ClickTicketUiFTUE>(attention, PointAtTicket);
}

// Explains that the ticket opens the next gate. Does nothing if the ticket isn't complete yet, or the player already knows this.
void DueTutorials::ShowOpenGate() {
    if (GetTutorials().HasPlayedFTUE<OpenGateFTUE>() || !InterfaceTicketUi::GetInstance()->IsTicketOpenable()) return;
    GetTutorials().TryStartFTUE<OpenGateFTUE>(Attention::IfPlayerIsFree(), PointAtTicket);
}

// Shows the player how to open a city that was just unlocked. They only need this tutorial once.
void DueTutorials::ShowNewCity(const GenericSign& sign) {
    if (GetTutorials().HasPlayedFTUE<WorldUnlockedFTUE>()) return;
    GetTutorials().TryStartFTUE<WorldUnlockedFTUE>([&](auto& tutorial) { tutorial.button = sign.GetCityButton(); });
}

}  // namespace Corvex
