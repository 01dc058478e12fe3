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
constexpr float rankingY = -84, rankingBelowLosses = -390, rankingHeight = 116;

int GetHearts() { return GetPlayer().GetConsumables().GetHearts(); }

}  // namespace

void PopupFail::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, heartsText, heart, againButton, exitButton, contentWarningText, losingContentArea, look, ranking);
}

void PopupFail::OnCreate() {
    PopupBase::OnCreate();
    againButton->clicked.Add(this, &PopupFail::OnRestart);
    exitButton->clicked.Add(this, &PopupFail::ClosePU);
}

void PopupFail::UpdatePopup(const PopupData& newData) {
    failPUData = Expect<FailPUData>(newData);
    if (!failPUData) throw std::invalid_argument("PopupFail needs FailPUData");
    isClosing = false;
    heartsText->SetText(fmt::to_string(GetHearts()));
    heart->costsLife = failPUData->costsLife;
    againButton->GetObject().SetActive(!failPUData->isTileSetMode);
    exitButton->GetObject().SetActive(failPUData->isTileSetMode);
    losingContentArea->Prepare(*failPUData, true);
    contentWarningText->GetObject().SetActive(losingContentArea->IsEmpty());
    contentWarningText->SetText(Translate(failPUData->isTileSetMode ? "pu_fail_tileSet" : "pu_fail_text"));
    look->Show(failPUData->level.get(), failPUData->levelContext.get());
    const float y = losingContentArea->IsEmpty() ? rankingY : rankingBelowLosses;
    ranking->SetAnchoredPosition({0, y});
    LiftIntoView(GetTransform(), look->GetTransform(), rankingHeight / 2 - y);
    PopupManager::GetInstance().GetFBFriendsRanking()->ShowAt(*ranking, failPUData->level, failPUData->levelContext.get(),
                                                              failPUData->levelResult.score);
    Commands::RunOn(Commands::Delayed(animationStartDelay, Commands::PlayAudio(SoundEffectType::LevelLost)),
                    PopupManager::GetInstance());
}

// If the lost level ends the player's mini tournament, shows the next tournament first. Then calls `andThen`.
void PopupFail::LoseRace(std::function<void()> andThen) {
    Commands::RunOn(
        Commands::Sequence(DataFramework::Get<MiniTournamentManager>()->LoseInLevel(), Commands::Do(std::move(andThen))),
        PopupManager::GetInstance());
}

void PopupFail::OnRestart() {
    if (std::exchange(isClosing, true)) return;
    LoseRace([lost = failPUData] {
        if (GetHearts() < 1) return Retry(lost);
        ShowLevelEndAd("LevelLost", [lost] { Retry(lost); });
    });
}

void PopupFail::Retry(std::shared_ptr<FailPUData> lost) {
    if (GetHearts() < 1) {
        HeartsPuData hearts;
        hearts.play = [lost] { Retry(lost); };
        hearts.leave = [lost] { Leave(*lost, LeaveLevelType::AbortNoMoves); };
        PopupManager::GetInstance().ShowPU<PopUpNewHearts>(OpenFlags::ClearStack, hearts);
        return;
    }
    PlayPUData data;
    data.level = lost->level;
    data.levelNumber = fmt::to_string(lost->level->absoluteLevelNumber);
    data.isRestarting = true;
    data.levelContext = lost->levelContext;
    data.onPlay = [controller = lost->gameController](auto level, auto context, const Attention&) {
        const auto start = [&] { controller->StartLevel(level, context); };
        if (!Engine::Guard(start, "while restarting a level")) LevelStart::GiveUp(*level, *context);
    };
    data.onClose = [lost] { Leave(*lost, LeaveLevelType::Lose); };
    PopupManager::GetInstance().ShowPU<PopupPlay>(OpenFlags::ClearStack, data);
}

void PopupFail::Leave(const FailPUData& lost, LeaveLevelType type) {
    ProgressStruct progress;
    progress.playedTileSetEventLevel = lost.isTileSetMode;
    progress.isEOCLevel = dynamic_cast<const EOCLevelContext*>(lost.levelContext.get()) != nullptr;
    if (lost.levelStarter) lost.levelStarter->LeaveLevel(type, progress);
}

void PopupFail::ClosePU() {
    if (std::exchange(isClosing, true)) return;
    const auto leave = [self = Engine::Handle(this), lost = failPUData] {
        if (self) self->Close([lost] { Leave(*lost, LeaveLevelType::Lose); });
    };
    LoseRace([leave] { ShowLevelEndAd("LevelLost", leave); });
}

}  // namespace Corvex::Zuzivaz
