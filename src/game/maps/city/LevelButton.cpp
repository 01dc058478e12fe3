#include "game/maps/city/LevelButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/Challenges.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/references/TransformExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/maps/hud/HighlightLayer.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/RunningScore.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using Assertions::Assert;
using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;

REGISTER_COMPONENT(LevelButton)

namespace {

constexpr float maxQuestionFontSize = 45;
constexpr int maxStars = 3;

void ShowStars(const std::vector<Handle<Engine::SceneObject>>& images, int count) {
    for (int i = 0; i < std::ssize(images); ++i) images[i]->SetActive(i < count);
}

// Lets an animation fade an object together with all its children. The result consists of a getter and a setter for their opacity.
CommandLibrary::Ref<float> GetOpacity(const Handle<Engine::SceneObject>& object) {
    const auto graphics = object->GetComponentsInChildren<Engine::Graphic>(/*withInactive=*/true);
    const auto get = [graphics] {
        const bool hasGraphic = !graphics.empty() && graphics.front();   // a graphic is null after it was destroyed
        return hasGraphic ? graphics.front()->GetAlpha() : 0.0f;         // the others have the same opacity
    };
    const auto set = [graphics](float opacity) {
        for (const auto& graphic : graphics) {
            if (graphic) graphic->SetAlpha(opacity);
        }
    };
    return {get, set};
}

// Returns a question for players who tap a level in which they have nothing left to win.
Zuzivaz::YesNoData MakeQuestion(const char* textKey) {
    Zuzivaz::YesNoData question;
    question.locaIdHeader = "pu_levelUseless_header";
    question.locaIdText = textKey;
    question.maxFontSize = maxQuestionFontSize;
    return question;
}

}  // namespace

void LevelButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, lockedGo, activeGo, lockedLevelNumberText, levelNumberText, hardButton, normalButton, starImages,
             blueStarBar, blueStarImages, button, avatarAnchor, goal, goalSprites, highlight, globeGO);
}

// A tap on the button starts the level. The button also shows whether the level counts for a tournament, and that
// can change at any time.
void LevelButton::OnCreate() {
    Assert::IsTrue(std::ssize(starImages) == maxStars, "a level button needs 3 images of stars");
    Assert::IsTrue(std::ssize(blueStarImages) == maxStars, "a level button needs 3 images of blue stars");
    button->clicked.Add(this, &LevelButton::OnSelectionPressed);
    TournamentHandler::stateChanged.Add(*this, [this](auto&) {
        if (level) ShowTournaments();
    });
}

void LevelButton::OnDestroy() {
    if (level && DataFramework::IsNotNull()) {
        GetPlayer().ProgressChanged().Remove(this, &LevelButton::OnSettingsChanged);
    }
}

// Tells the button which level it belongs to. `newStart` opens the popup that starts the level.
void LevelButton::InjectReference(Handle<Zuzivaz::ILevelStartLocation> newStart, LevelRef newLevel) {
    start = newStart;
    level = std::move(newLevel);
    highlight->SetActive(false);
    const std::string number = std::to_string(level->absoluteLevelNumber);
    lockedLevelNumberText->SetText(number);
    levelNumberText->SetText(number);
    hardButton->SetActive(level->IsMarkedHard());
    normalButton->SetActive(!level->IsMarkedHard());
    ShowGoals();

    auto& progressChanged = GetPlayer().ProgressChanged();
    progressChanged.Remove(this, &LevelButton::OnSettingsChanged);
    progressChanged.Add(this, &LevelButton::OnSettingsChanged);
    OnSettingsChanged({});
}

LevelSetting& LevelButton::GetLevelSetting() const { return GetPlayer().GetProgress().GetLevel(level->worldLevelIndex); }

// Players collect souvenirs in levels to open gates. Returns true if this level has a souvenir that the player still needs.
bool LevelButton::CanGiveSouvenir() const {
    WorldSetting& world = GetPlayer().GetProgress().GetWorld(level->worldLevelIndex.worldIndex);
    const auto* city = world.GetCity();
    if (!city) return false;
    return std::ranges::any_of(
        city->GetAcquirableCollectablesForLevel(level->worldLevelIndex.levelIndex),
        [&](int souvenir) { return !world.GetCollection().GetCollectables()[souvenir].GetClaimed(); });
}

bool LevelButton::CanGiveBlueStars() const {
    return blueStarBar->IsActiveSelf() &&
           GetScoreInCurrentTournament(GetLevelSetting(), TournamentTypes::UserBlueStar) < maxStars;
}

// Called when the player's progress has changed, in this level or anywhere else. Updates everything on the
// button that depends on it.
void LevelButton::OnSettingsChanged(const SettingTexts&) {
    ShowStars(starImages, GetLevelSetting().GetStarCount());
    ShowBlueStars();
    isUnlocked = GetLevelSetting().GetUnlocked();
    ShowLook();
    ShowTournaments();
    RefreshInteractable();
}

void LevelButton::ShowLook() {
    if (animationMode) return;
    lockedGo->SetActive(!isUnlocked);
    activeGo->SetActive(isUnlocked);
}

void LevelButton::ShowBlueStars() {
    blueStarTournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).GetConfiguredId();
    ShowStars(blueStarImages, GetScoreInCurrentTournament(GetLevelSetting(), TournamentTypes::UserBlueStar));
}

// Shows on the button for which tournaments the level counts. There are two kinds: in one, players collect blue stars, and in the
// other, only the first win of a level counts. A bar for blue stars and a globe stand for them.
void LevelButton::ShowTournaments() {
    auto& leaderboard = *DataFramework::Get<LeaderboardBehaviour>();
    // A new tournament begins without blue stars. Don't update them otherwise, because StarLanding may be animating them.
    const bool hasNewTournament = leaderboard.GetTournament(TournamentTypes::UserBlueStar).GetConfiguredId() != blueStarTournament;
    if (hasNewTournament) ShowBlueStars();   // also updates `blueStarTournament`
    const UserInterface& ui = DataFramework::Get<GameConfigBehaviour>()->GetUI();
    const auto counts = [&](TournamentTypes type, int minLevel) {   // only levels after `minLevel` count
        return isUnlocked && leaderboard.GetTournament(type).CanParticipate() && level->absoluteLevelNumber > minLevel;
    };
    blueStarBar->SetActive(counts(TournamentTypes::UserBlueStar, ui.blueStarTournaments.minLevel));
    const bool wasWon = GetLevelSetting().GetMaxScore() >= 1;
    const bool isNextLevel = !wasWon && GetPlayer().GetProgress().GetMax() == level->worldLevelIndex;
    globeGO->SetActive(isNextLevel && counts(TournamentTypes::UserFirstWins, ui.firstWinsTournaments.minLevel));
}

// Some levels have special goals, for example to clear golden tiles or to win in time. The button shows a picture for them. There
// is a picture for each combination of goals, with one exception.
void LevelButton::ShowGoals() {
    const Zuzivaz::GoalDefinition goals = level->GetGoalDefinition();
    const bool hasTeddy = goals.teddyTilesToClear >= 1, hasGold = goals.goldenTilesToClear >= 1;
    const bool hasTrunk = goals.trunksToPack >= 1, isTimed = goals.timedSecondsToClear > 0;
    std::string name = goalSprites;
    if (hasTeddy) name += "_teddy";
    if (hasGold) name += "_gold";
    if (hasTrunk) name += "_trunk";
    if (isTimed && !(hasTeddy && hasTrunk && !hasGold)) name += "_time";   // there is no sprite for teddy, trunk and time together
    if (name != goalSprites) goal->SetSprite(Engine::Sprite::Find(name));
}

void LevelButton::SetActivated(bool activated) {
    isActivated = activated;
    RefreshInteractable();
}

void LevelButton::RefreshInteractable() { button->SetInteractable(isActivated && isUnlocked && !isDisabled); }

// Levels are highlighted when they help the player with something. A highlighted level has a ring, and stays bright while the
// map around it is dark.
void LevelButton::SetActiveHighlight(bool active) {
    const bool wasHighlighted = isHighlighted;
    isHighlighted = active;
    isDisabled = false;   // the player can open the level, unless SetActiveHighlightForCollectibles() disables it
    RefreshInteractable();
    if (active) return ShowHighlight(true);
    // Runs on PopupManager. On this button, the fade would stop halfway if the map is hidden meanwhile.
    if (wasHighlighted) Commands::RunOn(FadeHighlight(), Popup::PopupManager::GetInstance());
}

void LevelButton::ShowHighlight(bool isShown) {
    highlight->SetActive(isShown);
    // Draw the highlighted level above the dark layer.
    if (const auto group = GetComponent<Engine::SortingGroup>()) group->SetEnabled(isShown);
}

// Fades out the ring together with the dark layer. Until both are gone, the level stays above the layer, so it never turns dark.
CommandLibrary::CommandEnumerator LevelButton::FadeHighlight() {
    co_yield Commands::ChangeTo(GetOpacity(highlight), 0, HighlightLayer::fadeDuration);
    if (IsDestroyed()) co_return;
    GetOpacity(highlight).SetValue(1);   // for the next highlight
    ShowHighlight(isHighlighted);        // hides the ring, unless the level was highlighted again during the fade
}

// Highlights the level if the player still needs a souvenir from it. Otherwise they can't open the level for now.
void LevelButton::SetActiveHighlightForCollectibles() {
    if (!isHighlighted) SetActiveHighlight(level && isUnlocked && CanGiveSouvenir());
    isDisabled = !isHighlighted;
    RefreshInteractable();
}

std::vector<Handle<Engine::SceneObject>> LevelButton::GetBlueStarImages() const {
    return blueStarBar->IsActiveSelf() ? blueStarImages : std::vector<Handle<Engine::SceneObject>>();
}

// While `active` is true, the level looks locked, even if it isn't any more. PlayUnlockAnimation() can then
// show how it is unlocked.
void LevelButton::SetActiveAnimationMode(bool active) {
    animationMode = active;
    if (!active) return ShowLook();
    lockedGo->SetActive(true);
    activeGo->SetActive(false);
}

// Shows how the level is unlocked. `lockedGo` is how the button looks while the level is locked, and `activeGo`
// how it looks after that.
CommandDelegate LevelButton::PlayUnlockAnimation() {
    lockedGo->SetActive(true);
    activeGo->SetActive(true);
    animationMode = true;
    const auto opened = GetOpacity(activeGo), locked = GetOpacity(lockedGo);
    opened.SetValue(0);
    locked.SetValue(1);
    const auto fade = [](const CommandLibrary::Ref<float>& alpha, float end) {
        return Commands::ChangeTo(alpha, end, 0.13, Ease::OutSin());
    };
    const auto scale = [this](float size, double seconds, const CommandLibrary::CommandEase& ease) {
        return Commands::Parallel(Commands::ScaleTo(activeGo, size, seconds, ease),
                                  Commands::ScaleTo(lockedGo, size, seconds, ease));
    };
    return Commands::Sequence(Commands::Parallel(scale(1.2f, 0.13, Ease::OutSin()), fade(opened, 1), fade(locked, 0)),
                              scale(1, 0.4, Ease::OutBounce()), Commands::Do([self = Handle(this), locked] {
                                  if (!self) return;
                                  locked.SetValue(1);   // in case the button has to look locked again
                                  self->animationMode = false;
                                  self->ShowLook();   // hides the locked look
                              }));
}

// --- Starting the level

// Only plays the sound of a tap, or lets a locked level wobble. OnSelectionPressed() opens the level. `isActivated` is false while
// the map ignores touches.
void LevelButton::OnPointerClick(const Engine::PointerEvent&) {
    if (button->IsInteractable()) {
        AudioController::GetInstance().PlayButtonSound(SoundEffectType::UIButton);
    } else if (!isUnlocked && isActivated && !wobble.IsRunning()) {
        AudioController::GetInstance().PlayAudio(SoundEffectType::BlockedTileTouched);
        const auto x = CommandLibrary::TransformExtensions::ToPositionXRef(lockedGo->GetTransform(), /*isLocalSpace=*/true);
        wobble = Commands::RunOn(Commands::Wobble(x, /*amount=*/20, /*duration=*/0.5), *this);
    }
}

// Called when the player taps an unlocked level. Opens the popup for it in the next frame, after everything else that reacts to
// this tap. Further taps are ignored until then.
void LevelButton::OnSelectionPressed() {
    if (buttonPressed || !level) return;
    buttonPressed = true;
    const auto openPopup = [this] {
        buttonPressed = false;
        CheckPlayPopup();
    };
    Commands::RunOn(Commands::Sequence(Commands::WaitForFrames(1), Commands::Do(openPopup)), *this);
}

// Returns false if the player has nothing left to win in this level: no stars, no souvenirs, and no progress in a daily challenge.
bool LevelButton::IsWorthPlaying() const {
    LevelSetting& setting = GetLevelSetting();
    const bool wasWon = setting.GetMaxScore() > 0;
    if (!wasWon || setting.GetStarCount() < maxStars || CanGiveSouvenir()) return true;
    const bool countsBlueStars =
        DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).IsRunning();
    if (countsBlueStars && GetScoreInCurrentTournament(setting, TournamentTypes::UserBlueStar) < maxStars) return true;
    return HelpsWithTask();
}

// Returns true if the level counts for a daily challenge that the player hasn't completed yet.
bool LevelButton::HelpsWithTask() const {
    const auto& tasks = DataFramework::Get<Zuzivaz::Challenges>()->dailyChallenges;
    return std::ranges::any_of(tasks, [this](const auto& task) {
        const bool isDayOver = task->IsDayOver();
        const bool isOpen = !task->GetClaimed() && !isDayOver && !task->IsReached();
        return isOpen && level->HasGoal(GetLevelSetting().GetStarCount(), task->GetType());
    });
}

// Opens the popup that starts the level. Players who wait at the closed gate behind this level need souvenirs. If the level has
// none for them, suggests the gate instead. In other levels in which nothing is left to win, asks whether they want to play anyway.
void LevelButton::CheckPlayPopup() {
    const bool wasWon = GetLevelSetting().GetMaxScore() > 0;
    const bool isBeforeGate = (level->worldLevelIndex.levelIndex + 1) % StandardCity::levelsPerGate == 0;
    const bool isNextLevelLocked = GetPlayer().GetProgress().GetMax() <= level->worldLevelIndex;
    const bool isStoppedByGate = wasWon && isBeforeGate && isNextLevelLocked;
    if (isStoppedByGate && !CanGiveSouvenir()) return SuggestGate();
    if (!IsWorthPlaying()) return AskPlayPopup();
    ShowPlayPopup();
}

void LevelButton::AskPlayPopup() {
    Zuzivaz::Ask(MakeQuestion("pu_levelUseless_complete"), [self = Handle(this)](bool isYes) {
        if (isYes && self) self->ShowPlayPopup();
    });
}

// A ticket opens the gate after this level as soon as the player has collected all souvenirs on it. Asks whether the player wants
// to use the ticket, or to look for the missing souvenirs. If they answer no, starts the level.
void LevelButton::SuggestGate() {
    const bool isTicketComplete = InterfaceTicketUi::GetInstance()->IsTicketOpenable();
    const auto question = MakeQuestion(isTicketComplete ? "pu_levelUseless_souvenirs" : "pu_levelUseless_missing");
    Zuzivaz::AskWithDismissal(question, [self = Handle(this)](std::optional<bool> answer) {
        const bool wasDismissed = !answer.has_value();
        if (wasDismissed || !self) return;
        if (*answer) {
            ticketWanted();   // MapHighlights then explains the ticket, or shows levels with missing souvenirs
        } else {
            self->ShowPlayPopup();
        }
    });
}

void LevelButton::ShowPlayPopup() { start->ShowPlayPopup(level, /*context=*/nullptr, /*force=*/false); }

}  // namespace Corvex
