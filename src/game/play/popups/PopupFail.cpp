#include "game/play/popups/PopupFail.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelData.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/controller/LevelStart.h"
#include "game/play/popups/HardLook.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/play/popups/LevelEndAd.h"
#include "game/play/popups/LiftIntoView.h"
#include "game/play/popups/LosingContentArea.h"
#include "game/play/popups/LostHeart.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FBFriendsRanking.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/lives/PopUpNewHearts.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupFail)

namespace {

constexpr double animationStartDelay = 0.4;   // seconds
constexpr float rankingY = -84, rankingYBelowLosses = -390;   // middle of the ranking, relative to the panel's lower edge
constexpr float rankingHeight = 116;

int GetHearts() { return GetPlayer().GetConsumables().GetHearts(); }   // the player's lives

}  // namespace

void PopupFail::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, heartsText, heart, againButton, exitButton, losingContentArea, look, ranking);
    fields("contentWarningText", nothingLostText);
}

void PopupFail::OnCreate() {
    PopupBase::OnCreate();
    againButton->clicked.Add(this, &PopupFail::OnRestart);
    exitButton->clicked.Add(this, &PopupFail::ClosePopup);
}

// Shows what the player has lost with the level, and how they and their friends did on it. Levels of the tile set event can't be
// repeated, so the player can only leave them.
void PopupFail::UpdatePopup(const PopupData& newData) {
    failPUData = Expect<FailPUData>(newData);
    if (!failPUData) throw std::invalid_argument("PopupFail needs FailPUData");
    isClosing = false;
    heartsText->SetText(fmt::to_string(GetHearts()));
    heart->costsLife = failPUData->costsLife;
    againButton->GetObject().SetActive(!failPUData->isTileSetMode);
    exitButton->GetObject().SetActive(failPUData->isTileSetMode);
    losingContentArea->Prepare(*failPUData, /*isLevelLost=*/true);
    // Prepare() has added a lost super booster to the list. The player only sees this loss once.
    GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>().ClearLosingBooster();
    nothingLostText->GetObject().SetActive(losingContentArea->IsEmpty());
    nothingLostText->SetText(Translate(failPUData->isTileSetMode ? "pu_fail_tileSet" : "pu_fail_text"));
    look->AdaptTo(failPUData->level.get(), failPUData->levelContext.get());   // hard levels have other pictures
    ShowRanking();
    Commands::RunOn(Commands::Delayed(animationStartDelay, Commands::PlayAudio(SoundEffectType::LevelLost)),
                    PopupManager::GetInstance());
}

// Shows the friends' results in this level below the popup's panel, and below the list of losses if there is one.
void PopupFail::ShowRanking() {
    const float y = losingContentArea->IsEmpty() ? rankingY : rankingYBelowLosses;
    ranking->SetAnchoredPosition({0, y});
    const float heightBelowPanel = rankingHeight / 2 - y;   // y is negative
    LiftIntoView(GetTransform(), look->GetTransform(), heightBelowPanel);
    PopupManager::GetInstance().GetFBFriendsRanking()->ShowAt(*ranking, failPUData->level, failPUData->levelContext.get(),
                                                              failPUData->levelResult.score);
}

// A lost level can end the player's race in the regatta, an event. If so, shows that and the next race. Then calls `andThen`.
void PopupFail::ShowLostRegatta(std::function<void()> andThen) {
    Commands::RunOn(
        Commands::Sequence(DataFramework::Get<MiniTournamentManager>()->LoseInLevel(), Commands::Do(std::move(andThen))),
        PopupManager::GetInstance());
}

// The player wants to try the level again. If the lost level ends their race in the regatta (an event), they see that first. Then
// an ad may follow, but not if the player has no lives left: Retry() then offers them lives.
void PopupFail::OnRestart() {
    if (isClosing) return;
    isClosing = true;
    ShowLostRegatta([lostLevel = failPUData] {
        if (GetHearts() < 1) return Retry(lostLevel);
        ShowLevelEndAd("LevelLost", [lostLevel] { Retry(lostLevel); });
    });
}

// Opens the popup that starts the level. If the player has no lives left, they first have to get one. In both popups, they can also
// leave the level.
void PopupFail::Retry(std::shared_ptr<FailPUData> lostLevel) {
    if (GetHearts() < 1) {
        HeartsPuData hearts;
        hearts.play = [lostLevel] { Retry(lostLevel); };
        // By design, players who leave because they have no lives see no offers on the map. AbortNoMoves prevents these offers.
        hearts.leave = [lostLevel] { Leave(*lostLevel, LeaveLevelType::AbortNoMoves); };
        PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(OpenFlags::ClearStack, hearts);
        return;
    }
    PlayPUData data;
    data.level = lostLevel->level;
    data.levelNumber = fmt::to_string(lostLevel->level->absoluteLevelNumber);
    data.isRestarting = true;
    data.levelContext = lostLevel->levelContext;
    data.onPlay = [controller = lostLevel->gameController](auto level, auto context, const Attention&) {
        const auto start = [&] { controller->StartLevel(level, context); };
        const bool hasStarted = Engine::Guard(start, "while restarting a level");
        if (!hasStarted) LevelStart::GiveUp(*level, *context);   // returns to the map
    };
    data.onClose = [lostLevel] { Leave(*lostLevel, LeaveLevelType::Lose); };
    PopupManager::GetInstance().ShowPopup<PopupPlay>(OpenFlags::ClearStack, data);
}

// Returns to the place where the player has started the level, such as the map.
void PopupFail::Leave(const FailPUData& lostLevel, LeaveLevelType type) {
    ProgressStruct progress;
    progress.playedTileSetEventLevel = lostLevel.isTileSetMode;
    // "EOC" means "end of content": the Lantern Festival, which has levels for players who have finished all cities.
    progress.isEOCLevel = dynamic_cast<const EOCLevelContext*>(lostLevel.levelContext.get()) != nullptr;
    if (lostLevel.levelStarter) lostLevel.levelStarter->LeaveLevel(type, progress);
}

// The player doesn't want to try the level again. If the lost level ends their race in the regatta (an event), they see that first.
// Then an ad may follow, and then the map or the event where the player has started the level.
void PopupFail::ClosePopup() {
    if (isClosing) return;
    isClosing = true;
    const auto leave = [self = Engine::Handle(this), lostLevel = failPUData] {
        if (self) self->Close([lostLevel] { Leave(*lostLevel, LeaveLevelType::Lose); });
    };
    ShowLostRegatta([leave] { ShowLevelEndAd("LevelLost", leave); });
}

}  // namespace Corvex::Zuzivaz
