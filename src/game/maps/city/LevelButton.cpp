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
constexpr std::size_t starCount = 3;

void ShowStars(const std::vector<Handle<Engine::SceneObject>>& images, int count) {
    for (int i = 0; i < std::ssize(images); ++i) images[i]->SetActive(i < count);
}

// Returns the opacity of `look` and all its children.
CommandLibrary::Ref<float> GetAlphaOf(const Handle<Engine::SceneObject>& look) {
    const auto graphics = look->GetComponentsInChildren<Engine::Graphic>(true);
    const auto set = [graphics](float alpha) {
        for (const auto& graphic : graphics) {
            if (graphic) graphic->SetAlpha(alpha);
        }
    };
    return {[graphics] { return graphics.empty() || !graphics.front() ? 0 : graphics.front()->GetAlpha(); }, set};
}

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

void LevelButton::OnCreate() {
    Assert::IsTrue(starImages.size() == starCount, "starImages.Length == 3");
    Assert::IsTrue(blueStarImages.size() == starCount, "blueStarImages.Length == 3");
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
           GetRunningScore(GetLevelSetting(), TournamentTypes::UserBlueStar) < static_cast<int>(starCount);
}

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
    blueStarTournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).GetEventId();
    ShowStars(blueStarImages, GetRunningScore(GetLevelSetting(), TournamentTypes::UserBlueStar));
}

// Shows whether the level counts for a tournament. Doesn't update the blue stars unless a new tournament has begun,
// because StarLanding may be animating them.
void LevelButton::ShowTournaments() {
    auto& leaderboard = *DataFramework::Get<LeaderboardBehaviour>();
    if (leaderboard.GetTournament(TournamentTypes::UserBlueStar).GetEventId() != blueStarTournament) ShowBlueStars();
    const UserInterface& ui = DataFramework::Get<GameConfigBehaviour>()->GetUI();
    const auto counts = [&](TournamentTypes type, int minLevel) {
        return isUnlocked && leaderboard.GetTournament(type).CanParticipate() && minLevel < level->absoluteLevelNumber;
    };
    blueStarBar->SetActive(counts(TournamentTypes::UserBlueStar, ui.blueStarTournaments.minLevel));
    globeGO->SetActive(counts(TournamentTypes::UserFirstWins, ui.firstWinsTournaments.minLevel) &&
                       GetLevelSetting().GetMaxScore() < 1 && GetPlayer().GetProgress().GetMax() == level->worldLevelIndex);
}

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

void LevelButton::SetActiveHighlight(bool active) {
    const bool wasHighlighted = std::exchange(isHighlighted, active);
    isDisabled = false;
    RefreshInteractable();
    if (active) return ShowHighlight(true);
    if (wasHighlighted) Commands::RunOn(FadeHighlight(), Popup::PopupManager::GetInstance());
}

void LevelButton::ShowHighlight(bool isShown) {
    highlight->SetActive(isShown);
    // Draw the highlighted level above the dark layer.
    if (const auto group = GetComponent<Engine::SortingGroup>()) group->SetEnabled(isShown);
}

// Fades out the ring together with the dark layer. Until both are gone, the level stays above the layer, so it never turns dark.
CommandLibrary::CommandEnumerator LevelButton::FadeHighlight() {
    co_yield Commands::ChangeTo(GetAlphaOf(highlight), 0, HighlightLayer::fadeDuration);
    if (IsDestroyed()) co_return;
    GetAlphaOf(highlight).SetValue(1);
    ShowHighlight(isHighlighted);
}

void LevelButton::SetActiveHighlightForCollectibles() {
    if (!isHighlighted) SetActiveHighlight(level && isUnlocked && CanGiveSouvenir());
    isDisabled = !isHighlighted;
    RefreshInteractable();
}

std::vector<Handle<Engine::SceneObject>> LevelButton::GetBlueStarImages() const {
    return blueStarBar->IsActiveSelf() ? blueStarImages : std::vector<Handle<Engine::SceneObject>>();
}

void LevelButton::SetActiveAnimationMode(bool active) {
    animationMode = active;
    if (!active) return ShowLook();
    lockedGo->SetActive(true);
    activeGo->SetActive(false);
}

CommandDelegate LevelButton::GetUnlockAnimationCommand() {
    lockedGo->SetActive(true);
    activeGo->SetActive(true);
    animationMode = true;
    const auto opened = GetAlphaOf(activeGo), locked = GetAlphaOf(lockedGo);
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
                                  locked.SetValue(1);
                                  self->animationMode = false;
                                  self->ShowLook();
                              }));
}

// --- Starting the level

void LevelButton::OnPointerClick(const Engine::PointerEvent&) {
    if (button->IsInteractable()) {
        AudioController::GetInstance().PlayButtonSound(SoundEffectType::UIButton);
    } else if (!isUnlocked && isActivated && !wobble.IsRunning()) {
        AudioController::GetInstance().PlayAudio(SoundEffectType::BlockedTileTouched);
        const auto place = CommandLibrary::TransformExtensions::ToPositionXRef(lockedGo->GetTransform(), true);
        wobble = Commands::RunOn(Commands::Wobble(place, 20, 0.5), *this);
    }
}

void LevelButton::OnSelectionPressed() {
    if (buttonPressed || !level) return;
    buttonPressed = true;
    const auto check = [this] {
        buttonPressed = false;
        CheckPlayPu();
    };
    Commands::RunOn(Commands::Sequence(Commands::WaitForFrames(1), Commands::Do(check)), *this);
}

bool LevelButton::IsWorthPlaying() const {
    LevelSetting& setting = GetLevelSetting();
    const bool givesBlueStars =
        DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).IsRunning();
    const int blueStars = GetRunningScore(setting, TournamentTypes::UserBlueStar);
    return CanGiveSouvenir() || setting.GetMaxScore() <= 0 || setting.GetStarCount() < 3 ||
           (givesBlueStars && blueStars < 3) || HelpsWithTask();
}

bool LevelButton::HelpsWithTask() const {
    const auto& tasks = DataFramework::Get<Zuzivaz::Challenges>()->dailyChallenges;
    return std::ranges::any_of(tasks, [this](const auto& task) {
        const bool isOpen = !task->GetClaimed() && !task->GetDepleted() && !task->IsReached();
        return isOpen && level->HasGoal(GetLevelSetting().GetStarCount(), task->GetType());
    });
}

// If the player has already won this level and its souvenir, but hasn't opened the gate after it, first asks about the gate. If
// the player has nothing left to win in this level, first asks whether to play it anyway.
void LevelButton::CheckPlayPu() {
    const bool isBeforeGate = (level->worldLevelIndex.levelIndex + 1) % StandardCity::levelsPerGate == 0;
    const bool isHeldByGate = isBeforeGate && GetPlayer().GetProgress().GetMax() <= level->worldLevelIndex && !CanGiveSouvenir();
    if (isHeldByGate && GetLevelSetting().GetMaxScore() > 0) return SuggestGate();
    if (!isHeldByGate && !IsWorthPlaying()) return AskPlayPu();
    ShowPlayPu();
}

void LevelButton::AskPlayPu() {
    Zuzivaz::Ask(MakeQuestion("pu_levelUseless_complete"), [self = Handle(this)](bool isYes) {
        if (isYes && self) self->ShowPlayPu();
    });
}

// Asks whether the player wants to open the gate, or to look for the missing souvenirs. If they answer no, starts the level.
void LevelButton::SuggestGate() {
    const bool isOpenable = InterfaceTicketUi::GetInstance()->IsTicketOpenable();
    const auto question = MakeQuestion(isOpenable ? "pu_levelUseless_souvenirs" : "pu_levelUseless_missing");
    Zuzivaz::AskWithDismissal(question, [self = Handle(this)](std::optional<bool> isYes) {
        if (isYes && self) *isYes ? ticketWanted() : self->ShowPlayPu();
    });
}

void LevelButton::ShowPlayPu() { start->ShowPlayPU(level, nullptr, false); }

}  // namespace Corvex
