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
    LIST_FIELDS(fields, heartsText, heart, againButton, exitButton, losingContentArea, look, ranking);
    fields("contentWarningText", nothingLostText);
}

void PopupFail::OnCreate() {
    PopupBase::OnCreate();
    againButton->clicked.Add(this, &PopupFail::OnRestart);
    exitButton->clicked.Add(this, &PopupFail::ClosePopup);
    // The player gets lost lives back one by one, also while the popup is open.
    GetPlayer().GetConsumables().HeartsChanged().Add(*this, [this](auto&) { ShowLives(); });
}

void PopupFail::ShowLives() { heartsText->SetText(fmt::to_string(GetHearts())); }

// Called after a lost level. The popup shows what the player has lost: a life, and perhaps progress in events. They can try the
// level again, unless it belongs to the tile set event.
void PopupFail::UpdatePopup(const PopupData& newData) {
    failPUData = Expect<FailPUData>(newData);
    if (!failPUData) throw std::invalid_argument("PopupFail needs FailPUData");
    isClosing = false;
    ShowLives();
    heart->costsLife = failPUData->costsLife;   // false if the player's lives were unlimited
    const bool canTryAgain = !failPUData->isTileSetMode;
    againButton->GetObject().SetActive(canTryAgain);
    exitButton->GetObject().SetActive(!canTryAgain);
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

// Shows how the player's friends have done in this level, in a row of cards below the popup's panel. If the player has lost more
// than a life, the list of these losses is between the panel and the cards.
void PopupFail::ShowRanking() {
    // Positions are relative to the panel's lower edge. What is below the edge has a negative position.
    const float middleOfCards = losingContentArea->IsEmpty() ? rankingY : rankingYBelowLosses;
    ranking->SetAnchoredPosition({0, middleOfCards});
    const float lowerEdgeOfCards = middleOfCards - rankingHeight / 2;
    const Engine::Transform& panel = look->GetTransform();
    LiftIntoView(GetTransform(), panel, /*below=*/-lowerEdgeOfCards);   // so that the cards are also visible on short screens
    PopupManager::GetInstance().GetFBFriendsRanking()->ShowAt(*ranking, failPUData->level, failPUData->levelContext.get(),
                                                              failPUData->levelResult.score);
}

// A lost level can end the player's race in the regatta, an event. If so, shows that and the next race. Then calls `andThen`.
void PopupFail::ShowLostRegatta(std::function<void()> andThen) {
    comesBack = false;   // the player has finished with this popup, which closes after those of the regatta
    Commands::RunOn(
        Commands::Sequence(DataFramework::Get<MiniTournamentManager>()->LoseInLevel(), Commands::Do(std::move(andThen))),
        PopupManager::GetInstance());
}

// The player wants to try the lost level again. If it has ended their race in the regatta, an event, they see that first. Then an
// ad may follow.
void PopupFail::OnRestart() {
    if (isClosing) return;
    isClosing = true;
    ShowLostRegatta([lostLevel = failPUData] {
        const bool hasLives = GetHearts() > 0;
        if (!hasLives) return Retry(lostLevel);   // shows no ad, but offers the player new lives
        ShowLevelEndAd("LevelLost", [lostLevel] { Retry(lostLevel); });
    });
}

// Opens the popup in which players get new lives: they have lost their last one, and want to try the level again.
void PopupFail::OfferLives(std::shared_ptr<FailPUData> lostLevel) {
    HeartsPuData data;   // "heart" is the code's name for a life
    data.play = [lostLevel] { Retry(lostLevel); };
    // Players who leave because they have no lives see no offers on the map. AbortNoMoves prevents these offers.
    data.leave = [lostLevel] { Leave(*lostLevel, LeaveLevelType::AbortNoMoves); };
    PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(OpenFlags::ClearStack, data);
}

// Called when the player wants to try the lost level again. Opens the same popup as before the first try, in which they choose
// boosters. They can also close it, and leave the level.
void PopupFail::Retry(std::shared_ptr<FailPUData> lostLevel) {
    if (GetHearts() < 1) return OfferLives(lostLevel);   // continues with Retry() when the player has a life
    PlayPUData data;
    data.level = lostLevel->level;
    data.levelNumber = fmt::to_string(lostLevel->level->absoluteLevelNumber);
    data.isRestarting = true;
    data.levelContext = lostLevel->levelContext;
    // The ignored parameter only matters on the map, where other popups could open before the level.
    data.onPlay = [controller = lostLevel->gameController](auto level, auto context, const Attention&) {
        const auto start = [&] { controller->StartLevel(level, context); };
        const bool hasStarted = Engine::Guard(start, "while restarting a level");
        if (!hasStarted) LevelStart::GiveUp(*level, *context);   // returns to the map
    };
    data.onClose = [lostLevel] { Leave(*lostLevel, LeaveLevelType::Lose); };
    PopupManager::GetInstance().ShowPopup<PopupPlay>(OpenFlags::ClearStack, data);
}

// Called when the player leaves a lost level. Returns to the place where they have started it, such as the map.
void PopupFail::Leave(const FailPUData& lostLevel, LeaveLevelType type) {
    // After a won level, this record tells the map what to show, for example new stars. Here it only contains the kind of level.
    ProgressStruct progress;
    progress.playedTileSetEventLevel = lostLevel.isTileSetMode;
    // "EOC" means "end of content": the Lantern Festival, which has levels for players who have finished all cities.
    progress.isEOCLevel = dynamic_cast<const EOCLevelContext*>(lostLevel.levelContext.get()) != nullptr;
    if (lostLevel.levelStarter) lostLevel.levelStarter->LeaveLevel(type, progress);
}

// The player doesn't want to try the lost level again. They return to the map, or to the event where they have started the level.
void PopupFail::ClosePopup() {
    if (isClosing) return;
    isClosing = true;
    const auto leave = [self = Engine::Handle(this), lostLevel = failPUData] {
        if (self) self->Close([lostLevel] { Leave(*lostLevel, LeaveLevelType::Lose); });
    };
    // Before that, the player may see that the level has ended their race in the regatta, an event. Then an ad may follow.
    ShowLostRegatta([leave] { ShowLevelEndAd("LevelLost", leave); });
}

}  // namespace Corvex::Zuzivaz
