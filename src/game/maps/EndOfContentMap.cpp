#include "game/maps/EndOfContentMap.h"

#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/DownloadProgressBar.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageMaps.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/EOCTournament.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Zuzivaz::AllLevelsData;
using Zuzivaz::EOCTournament;

REGISTER_COMPONENT(EndOfContentMap)

namespace {

constexpr int retries = 3;
constexpr double maxWaitSeconds = 20;   // for the download of a new city

EOCWorldSetting& GetWorld() { return GetPlayer().GetProgress().GetEOCWorld(); }

// Enters the player in this week's tournament.
void Follow(TournamentHandler& tournament) {
    GetWorld().GetEOCTournamentId().SetValue(tournament.GetCurrentId());
    const TournamentData* data = tournament.GetTournamentData();
    const std::string board = data ? data->tournamentInfo.GetLeaderboardId() : "";
    // Remove last week's rankings.
    if (std::exchange(tournament.rankingsLeaderboardId, board) != board) tournament.ResetRankingInfo();
}

}  // namespace

void EndOfContentMap::Describe(Engine::Fields& fields) {
    AUTHORED(fields, eocContentGO, cityWidgets, eocPlayButton, mapIconSprites, eocIconSprites);
}

void EndOfContentMap::OnCreate() {
    eocPlayButton->onQuickStarClicked.Add(*this, [this](int) { Play(); });
}

// When a new city is released, the festival stays open until the game can load that city.
bool EndOfContentMap::IsOpen() {
    const auto hasNewCity = [] {
        return DataFramework::Get<ZuzivazAddressableManager>()->HasCity(GetPlayer().GetProgress().GetMaxWorld());
    };
    return GetWorld().GetUnlocked() || (GetWorld().IsOpen() && !hasNewCity());
}

void EndOfContentMap::SetShown(bool isShown) {
    if (isShown) Follow(EOCTournament::Get());
    eocContentGO->SetActive(isShown);
    for (const auto& widget : cityWidgets) widget->SetActive(!isShown);
    if (const auto& bar = BottomUi::GetInstance()) {
        bar->GetElement<PageMaps>()->SetSprites(isShown ? eocIconSprites : mapIconSprites);
    }
}

// Chooses a random level from AllLevelsData, and loads it from the data of its city.
void EndOfContentMap::LoadLevel(std::function<void()> onFinished) {
    isLoading = true;
    level = nullptr;
    const auto finish = [self = Engine::Handle(this), onFinished](std::shared_ptr<Zuzivaz::LevelData> newLevel) {
        if (self) self->TakeLevel(std::move(newLevel), onFinished);
    };
    const auto fail = [finish] {
        Engine::Log::Error("Failed to load WorldData");
        finish(nullptr);
    };
    const auto choose = [finish, fail](const std::shared_ptr<const AllLevelsData>& all) {
        const WorldLevelIndex index = all->FetchRandomEOCLevel();
        const RuntimeCityAddressable city(GetConfiguration().GetCityName(index.worldIndex));
        city.GetDataAsync([finish, index](const auto& world) { finish(world->levels.at(index.levelIndex)); }, fail, retries);
    };
    DataFramework::Get<AddressableManager>()->LoadAddressableAsset<AllLevelsData>("fallbacks/alllevels/AllLevelsData.asset",
                                                                                  choose, fail, retries);
}

void EndOfContentMap::TakeLevel(std::shared_ptr<Zuzivaz::LevelData> newLevel, const std::function<void()>& onFinished) {
    isLoading = false;
    level = std::move(newLevel);
    const int index = GetWorld().GetEOCLevelIndex().GetValue();
    const int number = GetConfiguration().GetLastAbsoluteLevelIndex(true) + index + 1;
    if (level) level->Init(level->curveValue, {WorldLevelIndex::endOfContentWorld, index}, number);
    ShowButton();
    if (onFinished) onFinished();
}

void EndOfContentMap::ShowButton() {
    const int index = GetWorld().GetEOCLevelIndex().GetValue();
    eocPlayButton->UpdateButton({
        .isEOC = true,
        .isMarkedHard = level && level->IsMarkedHard(),
        .levelIndex = index,
        .levelNumber = index + 1,
        .isTournamentEnded = GetWorld().GetEOCTournamentId().GetValue() != EOCTournament::Get().GetCurrentId(),
        .eocLevelReady = level != nullptr,
        .isLastWorldCompleted = true,
    });
}

// Leaves the festival if a new city was released. Calls stay() if there is none, or if the game can't load it now.
void EndOfContentMap::LeaveForNextCity(std::function<void()> stay) {
    GetConfiguration().contentContainer->ClearCachedRunningCities();
    const int city = GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    if (city == WorldLevelIndex::endOfContentWorld) return stay();
    Commands::RunOn(Leave(city, std::move(stay)), *this);
}

CommandEnumerator EndOfContentMap::Leave(int cityId, std::function<void()> stay) {
    const auto city = std::make_shared<CityAddressable>(GetConfiguration().GetCityName(cityId));
    const auto isOnDevice = std::make_shared<bool>(false);
    const CommandLibrary::Token hold = leaving.Hold();
    co_yield CheckOnDevice(city, isOnDevice);
    if (!*isOnDevice) {
        co_yield Download(city);
        co_yield CheckOnDevice(city, isOnDevice);
    }
    if (!*isOnDevice) co_return stay();
    const auto* last = GetConfiguration().GetPreviousCity(cityId);
    // Start the world map at the city before the new one, so that it shows how the new city is unlocked.
    if (last) GetPlayer().GetNonPersistent().SetSelectedWorldId(last->cityId);
    nextCityFound();
}

CommandDelegate EndOfContentMap::CheckOnDevice(Addressable city, std::shared_ptr<bool> isOnDevice) {
    return Commands::WaitForCall([=](Commands::Done done) {
        DataFramework::Get<AddressableManager>()->AreAllBundlesCached({city}, [=](std::optional<bool> areCached) {
            *isOnDevice = areCached.value_or(false);
            done();
        });
    });
}

// Asks the player before downloading over mobile data. The player waits for at most 20 seconds, and only once. After that, the
// download continues in the background.
CommandEnumerator EndOfContentMap::Download(Addressable city) {
    const auto network = Engine::Platform::GetNetworkReachability();
    if (network == Engine::NetworkReachability::NotReachable) co_return;
    if (network != Engine::NetworkReachability::ReachableViaLocalAreaNetwork) {
        if (!mayDownload) {
            co_yield Commands::WaitForCall([self = Engine::Handle(this), city](Commands::Done done) {
                Zuzivaz::AskForDownload([=](bool isYes) {
                    if (self) self->mayDownload = isYes;
                    if (isYes) DataFramework::Get<AddressableManager>()->AllowRetry(city->GetAddress());
                    done();
                });
            });
        }
        if (mayDownload != true) co_return;
    }
    const auto download = DataFramework::Get<AddressableManager>()->CacheBundles({city}, 0);
    if (!download || std::exchange(hasWaited, true)) co_return;
    const CommandLibrary::Token spinner = PopupManager::GetInstance().ShowSpinner();
    const double deadline = Engine::Clock::GetRealtime() + maxWaitSeconds;
    const auto& bar = PopupManager::GetInstance().GetDownloadProgressBar();
    co_yield Commands::WaitWhile([=] {
        bar->UpdateHandle(*download);
        return !download->IsDone() && Engine::Clock::GetRealtime() < deadline;
    });
    bar->Hide();
}

void EndOfContentMap::Play() {
    if (isLoading || leaving.IsHeld()) return;
    if (GetWorld().GetEOCTournamentId().GetValue() != EOCTournament::Get().GetCurrentId()) {   // a new tournament has begun
        TournamentHandler& tournament =
            DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserEOC, true, true);
        Follow(tournament);
        tournament.requiresRefresh = true;
        tournament.UpdateStateWithForceRefresh();
        Zuzivaz::MessageData data;
        data.messageType = Zuzivaz::PopupMessageType::Notice;
        data.uniqueMessage = Translate("eoc_tournamentEnded_v2");
        data.afterClose = data.onUnopenable = [self = Engine::Handle(this)] {
            if (self) self->LeaveForNextCity([self] { if (self) self->LoadLevel({}); });
        };
        PopupManager::GetInstance().ShowPU<Zuzivaz::PopupMessage>(Popup::OpenFlags::None, data);
        return;
    }
    LeaveForNextCity([self = Engine::Handle(this)] { if (self) self->PlayLevel(); });
}

void EndOfContentMap::PlayLevel() {
    if (level) {
        const auto context = std::make_shared<Zuzivaz::EOCLevelContext>();
        context->levelNumber = GetWorld().GetEOCLevelIndex().GetValue() + 1;
        context->difficultyFactor = EOCTournament::GetDifficulty();
        context->tournamentId = EOCTournament::Get().GetCurrentId();
        return GetComponent<Zuzivaz::ILevelStartLocation>()->ShowPlayPU(level, context, false);
    }
    const CommandLibrary::UntilAnswered spinner(PopupManager::GetInstance().ShowSpinner());
    LoadLevel(spinner.Then([self = Engine::Handle(this)] {
        if (self && self->level) return self->PlayLevel();
        PopupManager::GetInstance().ShowErrorPU(Zuzivaz::ErrorType::NoInternetConnection);
    }));
}

}  // namespace Corvex
