#include "game/maps/EndOfContentMap.h"

#include "engine/core/Log.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/commands/Holders.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageMaps.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/EOCTournament.h"

namespace Corvex {

using Popup::PopupManager;
using Zuzivaz::AllLevelsData;
using Zuzivaz::EOCTournament;

REGISTER_COMPONENT(EndOfContentMap)

namespace {

constexpr int retries = 3;

EOCWorldSetting& GetFestival() { return GetPlayer().GetProgress().GetEOCWorld(); }

// The Lantern Festival, which follows the last city, has a new tournament every week. Saves which one the player takes part in, and
// makes sure that the game shows its ranking.
void EnterTournament(TournamentHandler& tournament) {
    const int currentTournament = tournament.GetIdOfSavedScores();   // scores are only saved for the current tournament
    GetFestival().GetEnteredTournamentId().SetValue(currentTournament);
    const TournamentData* data = tournament.GetTournamentData();
    const std::string newRanking = data ? data->tournamentInfo.GetLeaderboardId() : "";
    const bool hasSameRanking = tournament.rankingsLeaderboardId == newRanking;
    if (hasSameRanking) return;
    tournament.rankingsLeaderboardId = newRanking;
    tournament.ResetRankingInfo();   // removes last week's ranking
}

// False after a new tournament has begun, until the player enters it.
bool IsInCurrentTournament() {
    return GetFestival().GetEnteredTournamentId().GetValue() == EOCTournament::Get().GetIdOfSavedScores();
}

}  // namespace

void EndOfContentMap::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, eocContentGO, cityWidgets, eocPlayButton, mapIconSprites, eocIconSprites);
}

void EndOfContentMap::OnCreate() {
    eocPlayButton->onQuickStartClicked.Add(*this, [this](int) { Play(/*force=*/false); });
    // The weekly tournament can end while the player is here.
    TournamentHandler::stateChanged.Add(*this, [this](auto&) {
        if (level) ShowButton();
    });
}

// Players who have finished all cities play at the Lantern Festival until a new city is released. Returns true if the player's next
// level is at the festival.
bool EndOfContentMap::IsOpen() {
    const bool hasFinishedAllCities = GetFestival().GetUnlocked();
    if (hasFinishedAllCities) return true;
    // After the release of a new city, players can return to the festival until they have won a level in that city. But their next
    // level is in the new city, unless the game can't load it, for example without a network.
    if (!GetFestival().CanBeVisited()) return false;
    const int newCity = GetPlayer().GetProgress().GetMaxWorld();
    const bool canLoadNewCity = DataFramework::Get<ZuzivazAddressableManager>()->HasCity(newCity);
    return !canLoadNewCity;
}

// Players who have finished all cities play at the Lantern Festival, which has a new tournament every week. It uses the same screen
// as the maps of the cities. Switches this screen to the festival, or back to a city. In names, "EOC" (end of content) means the
// festival.
void EndOfContentMap::SetShown(bool isShown) {
    if (isShown) EnterTournament(EOCTournament::Get());   // of this week
    eocContentGO->SetActive(isShown);
    for (const auto& widget : cityWidgets) widget->SetActive(!isShown);
    if (const auto& bar = BottomUi::GetInstance()) {
        bar->GetElement<PageMaps>()->SetSprites(isShown ? eocIconSprites : mapIconSprites);
    }
}

// At the Lantern Festival, players get random levels from all cities. Chooses the next one from AllLevelsData, and loads it
// from the data of its city.
void EndOfContentMap::LoadLevel(std::function<void()> onFinished) {
    isLoading = true;
    level = nullptr;
    const auto finish = [self = Engine::Handle(this), onFinished](std::shared_ptr<Zuzivaz::LevelData> newLevel) {
        if (self) self->OnLevelLoaded(std::move(newLevel), onFinished);
    };
    const auto fail = [finish] {
        Engine::Log::Error("Failed to load WorldData");
        finish(nullptr);
    };
    const auto loadRandomLevel = [finish, fail](const std::shared_ptr<const AllLevelsData>& allLevels) {
        const WorldLevelIndex index = allLevels->FetchRandomEOCLevel();
        const RuntimeCityAddressable city(GetConfiguration().GetCityName(index.worldIndex));
        city.GetDataAsync([finish, index](const auto& world) { finish(world->levels.at(index.levelIndex)); }, fail, retries);
    };
    DataFramework::Get<AddressableManager>()->LoadAddressableAsset<AllLevelsData>("fallbacks/alllevels/AllLevelsData.asset",
                                                                                  loadRandomLevel, fail, retries);
}

namespace {

// At the Lantern Festival, the player gets random levels from all cities. Gives such a level the player's next number at the
// festival, instead of its number in its own city.
void GiveFestivalNumber(Zuzivaz::LevelData& level) {
    const int levelIndex = GetFestival().GetEOCLevelIndex().GetValue();
    // The festival's first level has the same number as the last level of the last city. Keep it like this, because analytics
    // already has results under these numbers.
    const int lastCityLevelNumber = GetConfiguration().GetLastAbsoluteLevelIndex(/*releasedContentOnly=*/true) + 1;
    const float winChance = level.curveValue;   // stays the same
    level.Init(winChance, {WorldLevelIndex::endOfContentWorld, levelIndex}, lastCityLevelNumber + levelIndex);
}

}  // namespace

// Called when the player's next level at the Lantern Festival was loaded. `newLevel` is null if that has failed.
void EndOfContentMap::OnLevelLoaded(std::shared_ptr<Zuzivaz::LevelData> newLevel, const std::function<void()>& onFinished) {
    isLoading = false;
    level = std::move(newLevel);
    if (level) GiveFestivalNumber(*level);
    ShowButton();   // the large button that starts the level
    if (onFinished) onFinished();
}

// Updates the large button that starts the next level of the Lantern Festival. If that isn't possible, the button shows why: the
// weekly tournament has ended, or the level couldn't be loaded.
void EndOfContentMap::ShowButton() {
    const int levelIndex = GetFestival().GetEOCLevelIndex().GetValue();
    eocPlayButton->UpdateButton({
        .isAtFestival = true,
        .isMarkedHard = level && level->IsMarkedHard(),
        .levelIndex = levelIndex,
        .levelNumber = levelIndex + 1,
        .isMasterLevel = true,   // players know the festival's levels as master levels
        .isTournamentEnded = !IsInCurrentTournament(),
        .isLevelLoaded = level != nullptr,
    });
}

// Players who have finished all cities play at the Lantern Festival until a new city is released. Called when they want to play on.
// Takes them to the new city, if there is one. Returns false if they stay here, because there is none, or it must be downloaded. Over
// Wi-Fi, also starts the download.
bool EndOfContentMap::GoToNewCity() {
    GetConfiguration().contentContainer->ClearCachedRunningCities();   // a city may have been released since the last call
    const int nextPlace = GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();   // where the player's next level is
    const bool isNewCity = nextPlace != WorldLevelIndex::endOfContentWorld;
    if (!isNewCity) return false;
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    if (!content->HasCity(nextPlace)) {
        constexpr double noTimeout = 0;
        const auto newCity = std::make_shared<CityAddressable>(GetConfiguration().GetCityName(nextPlace));
        if (Engine::Platform::IsOnWifi()) content->CacheBundles({newCity}, noTimeout);
        return false;
    }
    // Start the world map at the city before the new one, so that it shows how the new city is unlocked.
    const auto* previousCity = GetConfiguration().GetPreviousCity(nextPlace);
    if (previousCity) GetPlayer().GetNonPersistent().SetSelectedWorldId(previousCity->cityId);
    nextCityFound();   // opens the world map
    return true;
}

// Called when the player taps the large button at the Lantern Festival. Starts the next level. If a new city was released, goes to
// this city instead. The festival has a new tournament each week. If the player's tournament is over, the tap only takes them to
// the next tournament, and a popup tells them so. With `force`, the level starts even if the map is locked: see
// LevelEntry::ShowPlayPopup().
void EndOfContentMap::Play(bool force) {
    if (isLoading) return;   // the game is still busy with the previous tap
    if (!IsInCurrentTournament()) {
        EnterNewTournament();
        return ExplainNewTournament();
    }
    if (!GoToNewCity()) PlayLevel(force);
}

// The Lantern Festival has a new tournament each week. Called when last week's tournament is over. Lets the player take part in the
// new one.
void EndOfContentMap::EnterNewTournament() {
    // The handler keeps the data of last week's tournament. These arguments make it read the data of the new one.
    TournamentHandler& tournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(
        TournamentTypes::UserEOC, /*replaceNullData=*/true, /*skipCache=*/true);
    EnterTournament(tournament);
    tournament.requiresRefresh = true;          // the ranking on the device is outdated, so it isn't shown
    tournament.UpdateStateWithForceRefresh();   // updates everything that shows the tournament
}

// Tells the player that last week's tournament at the Lantern Festival has ended. After that, they go to a new city if there is
// one. If there is none, loads their first level in the new tournament, which they start by tapping the large button again.
void EndOfContentMap::ExplainNewTournament() {
    Zuzivaz::MessageData data;
    data.messageType = Zuzivaz::PopupMessageType::Notice;
    data.uniqueMessage = Translate("eoc_tournamentEnded_v2");
    const auto goOn = [self = Engine::Handle(this)] {
        if (self && !self->GoToNewCity()) self->LoadLevel(/*onFinished=*/{});
    };
    data.afterClose = goOn;
    data.onUnopenable = goOn;
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupMessage>(Popup::OpenFlags::None, data);
}

// Opens the popup that starts the next level of the Lantern Festival. Tries again if that level couldn't be loaded before.
void EndOfContentMap::PlayLevel(bool force) {
    if (level) {
        GiveFestivalNumber(*level);   // again, because the tile set event may have borrowed the same level from its city meanwhile
        const auto context = std::make_shared<Zuzivaz::EOCLevelContext>();
        context->levelNumber = GetFestival().GetEOCLevelIndex().GetValue() + 1;
        context->difficultyFactor = EOCTournament::GetDifficulty();
        context->tournamentId = EOCTournament::Get().GetIdOfSavedScores();
        return GetComponent<Zuzivaz::ILevelStartLocation>()->ShowPlayPopup(level, context, force);
    }
    const CommandLibrary::UntilAnswered spinner(PopupManager::GetInstance().ShowSpinner());   // visible until LoadLevel() answers
    LoadLevel(spinner.Then([self = Engine::Handle(this), force] {
        if (self && self->level) return self->PlayLevel(force);
        PopupManager::GetInstance().ShowErrorPopup(Zuzivaz::ErrorType::NoInternetConnection);
    }));
}

}  // namespace Corvex
