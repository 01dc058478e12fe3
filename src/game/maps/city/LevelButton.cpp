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
#include "game/widgets/input/DragDetector.h"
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

// Shows how many stars the player has in the level. If that hasn't changed since the last call, leaves the images alone, because
// StarLanding may have hidden new stars, and shows them when they arrive.
void ShowStars(const std::vector<Handle<Engine::SceneObject>>& images, int count, int& shownCount) {
    if (count == shownCount) return;
    shownCount = count;
    for (int i = 0; i < std::ssize(images); ++i) images[i]->SetActive(i < count);
}

// Returns a reference to the opacity of an object and all its children, so that an animation can fade them together.
CommandLibrary::Ref<float> GetOpacity(const Handle<Engine::SceneObject>& object) {
    const auto graphics = object->GetComponentsInChildren<Engine::Graphic>(/*withInactive=*/true);   // pictures and texts
    const auto get = [graphics] {
        const bool hasGraphic = !graphics.empty() && graphics.front();   // null if the object was destroyed during the animation
        return hasGraphic ? graphics.front()->GetAlpha() : 0.0f;         // all of them have the same opacity
    };
    const auto set = [graphics](float opacity) {
        for (const auto& graphic : graphics) {
            if (graphic) graphic->SetAlpha(opacity);
        }
    };
    return {get, set};
}

// Returns true if the player can take part in this tournament now, and the level counts for it. Early levels don't count: they have
// a number up to `minLevel`.
bool CountsFor(TournamentTypes tournament, const Zuzivaz::LevelData& level, int minLevel) {
    const bool canParticipate = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(tournament).CanParticipate();
    return canParticipate && level.absoluteLevelNumber > minLevel;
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
    LIST_FIELDS(fields, lockedGo, activeGo, lockedLevelNumberText, levelNumberText, hardButton, normalButton, starImages,
                blueStarBar, blueStarImages, button, avatarAnchor, avatarTouch, goal, goalSprites, highlight, globeGO);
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
    ShowStars(starImages, GetLevelSetting().GetStarCount(), starCount);
    isUnlocked = GetLevelSetting().GetUnlocked();
    ShowLook();
    ShowTournaments();
    RefreshInteractable();
    avatarTouch->SetActive(IsNextLevel());   // the player's avatar stands here, and a tap on it also opens the level
}

bool LevelButton::IsNextLevel() const {
    const bool wasWon = GetLevelSetting().GetMaxScore() >= 1;
    return isUnlocked && !wasWon && GetPlayer().GetProgress().GetMax() == level->worldLevelIndex;
}

void LevelButton::ShowLook() {
    if (animationMode) return;
    lockedGo->SetActive(!isUnlocked);
    activeGo->SetActive(isUnlocked);
}

// Shows on the button whether this level counts for a tournament. There are two kinds. In one of them, players collect blue stars,
// and the button has a bar for these. In the other one, only levels count that the player has never won before. So only their next
// level counts, and a globe marks it.
void LevelButton::ShowTournaments() {
    // Players begin each tournament without blue stars.
    ShowStars(blueStarImages, GetScoreInCurrentTournament(GetLevelSetting(), TournamentTypes::UserBlueStar), blueStarCount);
    const UserInterface& ui = DataFramework::Get<GameConfigBehaviour>()->GetUI();
    blueStarBar->SetActive(isUnlocked && CountsFor(TournamentTypes::UserBlueStar, *level, ui.blueStarTournaments.minLevel));
    globeGO->SetActive(IsNextLevel() && CountsFor(TournamentTypes::UserFirstWins, *level, ui.firstWinsTournaments.minLevel));
}

// Some levels have special goals, for example to clear tiles with a teddy, or to win in time. Shows a picture of them on the
// button. Each combination of goals has its own picture. These two goals together have one whose name ends with "_teddy_time".
void LevelButton::ShowGoals() {
    const Zuzivaz::GoalDefinition goals = level->GetGoalDefinition();
    const bool hasTeddy = goals.teddyTilesToClear >= 1, hasGold = goals.goldenTilesToClear >= 1;
    const bool hasTrunk = goals.trunksToPack >= 1, isTimed = goals.timedSecondsToClear > 0;
    std::string name = goalSprites;
    if (hasTeddy) name += "_teddy";
    if (hasGold) name += "_gold";
    if (hasTrunk) name += "_trunk";
    const bool isTimeMissingInPicture = hasTeddy && hasTrunk && !hasGold;   // there is no "_teddy_trunk_time"
    if (isTimed && !isTimeMissingInPicture) name += "_time";
    const bool hasSpecialGoal = name != goalSprites;
    if (hasSpecialGoal) goal->SetSprite(Engine::Sprite::Find(name));   // other levels have no picture
}

void LevelButton::SetActivated(bool activated) {
    isActivated = activated;
    RefreshInteractable();
}

void LevelButton::RefreshInteractable() { button->SetInteractable(isActivated && isUnlocked && !isDisabled); }

// The map can highlight levels that help the player, for example all levels in which they can win stars. A highlighted level has a
// ring, and stays bright while the map around it is dark. Turns this on or off for this level.
void LevelButton::SetActiveHighlight(bool active) {
    const bool wasHighlighted = isHighlighted;
    isHighlighted = active;
    isDisabled = false;   // SetActiveHighlightForCollectibles() may have disabled the level, so that the player can't open it
    RefreshInteractable();
    if (active) {
        ShowHighlight(true);
    } else if (wasHighlighted) {
        // Runs on PopupManager, which is always active. On this button, the fade would stop halfway if the map is hidden.
        Commands::RunOn(FadeHighlight(), Popup::PopupManager::GetInstance());
    }
}

void LevelButton::ShowHighlight(bool isShown) {
    highlight->SetActive(isShown);
    // Draw the highlighted level above the dark layer.
    if (const auto group = GetComponent<Engine::SortingGroup>()) group->SetEnabled(isShown);
}

// While a level is highlighted, it has a ring, and a dark layer covers the map around it. At the end, the ring and the layer fade
// out together. Until both are gone, the level stays above the layer, so that it never turns dark.
CommandLibrary::CommandEnumerator LevelButton::FadeHighlight() {
    co_yield Commands::ChangeTo(GetOpacity(highlight), 0, HighlightLayer::fadeDuration);
    if (IsDestroyed()) co_return;        // the city was closed meanwhile
    GetOpacity(highlight).SetValue(1);   // for the next highlight; ShowHighlight() hides the ring now
    ShowHighlight(isHighlighted);        // true if the level was highlighted again during the fade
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

// With `mustLookLocked`, the level looks locked, even if it isn't any more. PlayUnlockAnimation() can then show how it is unlocked.
void LevelButton::SetMustLookLocked(bool mustLookLocked) {
    animationMode = mustLookLocked;
    if (!mustLookLocked) return ShowLook();   // as the level really is
    lockedGo->SetActive(true);
    activeGo->SetActive(false);   // the version of the button for an unlocked level
}

// Returns an animation that shows how the level is unlocked. The button has two versions at the same place: `lockedGo` with a lock,
// and `activeGo` for an unlocked level. Both grow while one fades into the other, and bounce back to their normal size.
CommandDelegate LevelButton::PlayUnlockAnimation() {
    lockedGo->SetActive(true);
    activeGo->SetActive(true);
    animationMode = true;   // keeps ShowLook() from hiding one of them before the end
    const auto lockedOpacity = GetOpacity(lockedGo), unlockedOpacity = GetOpacity(activeGo);
    lockedOpacity.SetValue(1);
    unlockedOpacity.SetValue(0);

    const auto scaleBoth = [this](float size, double seconds, const CommandLibrary::CommandEase& ease) {
        return Commands::Parallel(Commands::ScaleTo(activeGo, size, seconds, ease),
                                  Commands::ScaleTo(lockedGo, size, seconds, ease));
    };
    constexpr double growDuration = 0.13, bounceDuration = 0.4;   // seconds
    auto grow = Commands::Parallel(scaleBoth(1.2f, growDuration, Ease::OutSin()),
                                   Commands::ChangeTo(unlockedOpacity, 1, growDuration, Ease::OutSin()),
                                   Commands::ChangeTo(lockedOpacity, 0, growDuration, Ease::OutSin()));
    auto bounceBack = scaleBoth(1, bounceDuration, Ease::OutBounce());
    const auto finish = [self = Handle(this), lockedOpacity] {
        if (!self) return;
        lockedOpacity.SetValue(1);   // the button can look locked again, for example before another animation
        self->animationMode = false;
        self->ShowLook();   // hides the version with the lock
    };
    return Commands::Sequence(std::move(grow), std::move(bounceBack), Commands::Do(finish));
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
    // Until the popup opens, `block` acts as if it were already open. Otherwise, gifts that have waited for the end of a tutorial
    // would open first, and the popup would close them at once.
    const auto openPopup = [this, block = Zuzivaz::DragDetector::SetActiveBlock(Popup::UiBlocker::Popup)] {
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
        const int wonStars = GetLevelSetting().GetStarCount();   // one challenge is to win new stars, and a level has only three
        return isOpen && level->HasGoal(wonStars, task->GetType());
    });
}

// Called when the player taps the level. Opens the popup that starts it. If the player has nothing to gain from playing it again,
// first asks whether they really want to.
void LevelButton::CheckPlayPopup() {
    const bool needsSouvenirsFromElsewhere = IsStoppedByGate() && !CanGiveSouvenir();
    if (needsSouvenirsFromElsewhere) return SuggestGate();
    if (!IsWorthPlaying()) return AskPlayPopup();
    ShowPlayPopup();
}

// Gates close the road on the map, and open when the player has collected certain souvenirs. Returns true if the player has won
// this level, but can't go on because the gate behind it is closed.
bool LevelButton::IsStoppedByGate() const {
    const bool wasWon = GetLevelSetting().GetMaxScore() > 0;
    const bool isBeforeGate = (level->worldLevelIndex.levelIndex + 1) % StandardCity::levelsPerGate == 0;
    const bool isNextLevelLocked = GetPlayer().GetProgress().GetMax() <= level->worldLevelIndex;
    return wasWon && isBeforeGate && isNextLevelLocked;
}

void LevelButton::AskPlayPopup() {
    Zuzivaz::Ask(MakeQuestion("pu_levelUseless_complete"), [self = Handle(this)](bool isYes) {
        if (isYes && self) self->ShowPlayPopup();
    });
}

// Called when the player taps the last level before a closed gate, and has already won it. To open the gate, they need a ticket
// with certain souvenirs. Asks whether they want to use the ticket, or to look for the missing souvenirs. If they answer no, opens
// the popup that starts the level.
void LevelButton::SuggestGate() {
    const bool isTicketComplete = InterfaceTicketUi::GetInstance()->IsTicketOpenable();
    const auto question = MakeQuestion(isTicketComplete ? "pu_levelUseless_souvenirs" : "pu_levelUseless_missing");
    Zuzivaz::AskWithDismissal(question, [self = Handle(this)](std::optional<bool> answer) {
        const bool wasClosedWithoutAnswer = !answer.has_value();
        if (wasClosedWithoutAnswer || !self) return;
        if (*answer) {
            ticketWanted();   // the map then shows how to use the ticket, or highlights levels with missing souvenirs
        } else {
            self->ShowPlayPopup();
        }
    });
}

void LevelButton::ShowPlayPopup() { start->ShowPlayPopup(level, /*context=*/nullptr, /*force=*/false); }

}  // namespace Corvex
