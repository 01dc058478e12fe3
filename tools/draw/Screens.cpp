#include "draw/Screens.h"

#include <unistd.h>

#include "game/Player.h"
#include "draw/Samples.h"
#include "engine/core/Strings.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelFile.h"
#include "game/board/content/TileSetData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/BackgroundWork.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapScroll.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/words/BoostTypes.h"
#include "game/words/GoodKind.h"
#include "services/Services.h"

using namespace Engine;

namespace {

constexpr int levelNumber = 60;   // used for single levels. All power-ups are unlocked at this level.

// Adds the main camera. Behind the picture, it draws a plain colour.
void AddCamera() {
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetTag("MainCamera");
    camera.AddComponent<Camera>().background = {0.25f, 0.45f, 0.55f, 1};
    camera.GetComponent<Camera>()->clears = true;
}

void StepUntil(bool (*isReached)()) {
    while (!isReached()) World::Get().Step(1.0 / 60);
}

// Starts a level such as "lisbon/05". The player has `stock` of each power-up. `isStormy` adds the storm booster.
void ShowLevel(const std::string& name, int stock, bool isStormy) {
    using namespace Corvex::Zuzivaz;
    Corvex::UserDataBehaviour& player = LoadPlayer();
    player.GetProgress().SetMaxLevel(levelNumber - 1);   // far enough for all power-ups
    for (const Corvex::GoodKind& kind : Corvex::GoodKind::GetAll()) {
        if (kind.group == Corvex::GoodKind::Group::PowerUp) player.GetConsumables().GetGoodSetting(kind.good)->SetValue(stock);
    }
    player.GetConsumables().SetGold(500);
    for (const auto* city : Corvex::GetConfiguration().GetCities(false)) {   // selects the level's city for its background
        if (!name.starts_with(ToLower(city->cityName) + '/')) continue;
        player.GetProgress().SetMaxWorld(city->cityId);
        player.GetNonPersistent().SetSelectedWorldId(city->cityId);
    }
    World::Get().LoadScene("ZuzivazScene");
    StepUntil([] { return !ZuzivazSceneManager::IsNull(); });

    const auto level = std::make_shared<LevelData>(LoadLevel(name));
    level->Init(/*newCurveValue=*/0.5f, {0, levelNumber - 1}, levelNumber);   // players should win half of their games
    GameController& controller = ZuzivazSceneManager::GetInstance().GetGameController();
    controller.SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
    const auto context = std::make_shared<TestLevelContext>();
    if (isStormy) {
        BeginStorm();
        context->boosts = {BoostTypes::Storm};
    }
    controller.StartLevel(level, context);
}

// Shows anything but the map. Templates without a canvas or a camera get one.
void ShowObject(const std::string& name, int stock) {
    if (Resources::Find("scenes/" + name + ".xml")) {
        World::Get().LoadScene(name);
        return;
    }
    const std::string type = name.substr(0, name.find('.'));   // a name such as "PopupFail.hard" selects one of the popup's samples
    if (Resources::Find("levels/" + type + ".json")) return ShowLevel(type, stock, name == type + ".storm");
    if (const auto open = GetPartnerScreen(name)) {
        LoadPlayer();
        AddCamera();
        return open();
    }
    SceneObject& original = Templates::Get(type);
    if (original.GetComponent<Corvex::Zuzivaz::PopupBase>()) {
        LoadPlayer();
        AddCamera();
        using Corvex::Popup::OpenFlags;
        auto& popups = Corvex::Popup::PopupManager::GetInstance();
        const bool opensByItself = name == type + ".auto";
        popups.ShowPopup(popups.TakePopup(type), opensByItself ? OpenFlags::IsAutoPu : OpenFlags::None, GetSample(name));
        return;
    }
    if (!original.GetComponentInChildren<Camera>(true)) AddCamera();
    SceneObject& canvas = SceneObject::Create("Canvas");
    if (!original.GetComponent<Canvas>()) canvas.AddComponent<Canvas>();
    SceneObject::Instantiate(original, canvas.GetComponent<Canvas>() ? &canvas.GetTransform() : nullptr)
        .SetActive(true);
}

// Lets a simulated player tap through the start of the game, until the map is open and no popup follows. Returns false if that
// takes more than five minutes.
bool OpenMap() {
    constexpr int maxFrames = 5 * 60 * 60;
    constexpr int enough = 10;   // the player looks at the map three times a second, and a popup may follow after two seconds
    Player player([] {});
    player.startsLevels = false;
    int looks = 0;
    player.playsOn = [&] {   // is called when the player could start a level
        ++looks;
        return false;
    };
    for (int frame = 0; looks < enough && frame < maxFrames; ++frame) {
        player.Update();
        World::Get().Step(1.0 / 60);
        if (Corvex::Popup::PopupManager::GetInstance().HasOpenPopup()) looks = 0;
    }
    if (looks < enough) fmt::print(stderr, "The game hasn't reached the map.\n");
    return looks == enough;
}

// The simulated player has claimed some landmarks, and the map has scrolled to them. Scrolls back to the player's next level.
void ScrollToNextLevel() {
    const auto map = World::Get().FindComponent<Corvex::LevelMapBehaviour>();
    if (map && !map->IsLanternFestival()) {
        map->GetComponent<Corvex::MapScroll>()->FocusViewInstantly(Corvex::GetPlayer().GetProgress().GetMaxLevel());
    }
}

}  // namespace

TemporaryPlayer::TemporaryPlayer() : folder(std::filesystem::temp_directory_path() / fmt::format("lantern-harbor-{}", getpid())) {
    std::filesystem::remove_all(folder);   // may be left from a process that had the same ID and was killed
    Files::SetDataFolder(folder);
    Files::Write(Files::GetDataFolder() / "device-id", "c0ffee");   // the title screen shows this ID
    Services::Install();
    Corvex::BackgroundWork::blocksFrames = true;   // so that each run gives the same pictures
}

TemporaryPlayer::~TemporaryPlayer() {
    World::Reset();
    Corvex::EncryptedJsonFileStorage::Wait();   // waits until everything is saved
    Corvex::Extension::PreferenceStoreExtension::WaitForBackup();
    Preferences::Close();
    std::filesystem::remove_all(folder);
}

Corvex::UserDataBehaviour& LoadPlayer() {
    Corvex::DataFramework::GetInstance()->Init();
    StepUntil([] { return Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->IsInitialized(); });
    return *Corvex::DataFramework::Get<Corvex::UserDataBehaviour>();
}

void AcceptTerms() {
    auto& settings = Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetSettings();
    settings.SetLastAcknowledgedToS(1);
    settings.SetLastAcknowledgedPrivacy(1);
    settings.SetLastAcknowledgedSummary(1);
}

void Reach(int levelNumber) {
    auto& progress = LoadPlayer().GetProgress();
    auto& config = *Corvex::DataFramework::Get<Corvex::GameConfigBehaviour>()->GetGameConfiguration();
    const auto level = config.GetWorldLevelIndex(levelNumber - 1);
    progress.SetMaxWorld(level.worldIndex);
    progress.SetMaxLevel(level.levelIndex);
    progress.SetMaxEngagedLevel(levelNumber);
    progress.UnlockProgressUpToMaxLevel();
    auto playedTutorials = progress.GetPlayedFTUEs();
    if (levelNumber > 13) playedTutorials.insert("PiggyBankFTUE");
    if (levelNumber > 40) playedTutorials.insert({"DogBoostFTUE", "BombBoostFTUE", "HighlightPrelevelBoostFTUE"});
    progress.SetPlayedFTUEs(playedTutorials);
    const bool hasWonAllLevels = levelNumber - 1 > config.GetLastAbsoluteLevelIndex(/*releasedContentOnly=*/true);
    if (hasWonAllLevels) {
        progress.GetLevel(level).Won(/*score=*/1000, /*stars=*/1, levelNumber - 1, /*isTileSetMode=*/false);
        return progress.GetWorld(level.worldIndex).GetCollection().SetNextWorldClaimed(true);
    }
    progress.GetLevel(level).SetMaxScore(-1);   // the level isn't won yet, and a gate after it is closed
    if (level.levelIndex == 19) progress.GetWorld(level.worldIndex).GetCollection().SetFirstGateClaimed(false);   // level 20
    if (level.levelIndex == 39) progress.GetWorld(level.worldIndex).GetCollection().SetSecondGateClaimed(false);   // level 40
}

bool Show(const std::string& name, int stock) {
    const bool isMap = name == "MenuScene";   // this scene stays empty unless LoadingScene opens it
    ShowObject(isMap ? "LoadingScene" : name, stock);
    if (!isMap) return true;
    const bool isMapOpen = OpenMap();
    ScrollToNextLevel();
    return isMapOpen;
}
