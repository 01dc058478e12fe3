#include "game/play/hud/ScoreBar.h"

#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Engine::Image;
using Engine::Vector3;

REGISTER_COMPONENT(ScoreBar)

namespace {

constexpr double AddDuration = 1.0 / 12;
// While the score counts up, each new number appears large, and then shrinks.
constexpr float newNumberScale = 1, shrunkNumberScale = 0.8f;
constexpr float textShrinkSpeed = 2.5f;          // per second

}  // namespace

void ScoreBar::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, starMeter, duplicatedStarMeter, blueStarMeter, scoreBar, scoreText, scoreBarGroup, starTimeStartOffset,
                starTimeOffset);
}

void ScoreBar::OnCreate() {
    ASSERT_PRESENT(starMeter, scoreBar, scoreText);
    Assert::IsTrue(starTimeOffset > 0, "starTimeOffset > 0");
    Assert::IsTrue(starTimeStartOffset > 0, "starTimeStartOffset > 0");
}

void ScoreBar::OnUpdate() { progressAddQueue.Update(Engine::Clock::GetDelta()); }

// Shows a score of 0, without stars.
void ScoreBar::Reset() {
    StopAllRoutines();
    shownScore = barScore = 0;
    starsReached = 0;
    SetText("0");
    scoreBar->SetFillAmount(0);
    if (blueStarMeter) {   // after the last win, ShowBlueStars() may have replaced the bar with blue stars
        scoreBarGroup->alpha = 1;
        blueStarMeter->GetObject().SetActive(false);
    }
    for (int i = 0; i < starMeter->GetStarCount(); ++i) starMeter->DisableStar(i);
}

void ScoreBar::AdjustStarPositions(const StarScores& starScores, const LevelData& levelData) {
    starMeter->SetPositionsForScores(starScores, levelData);
}

void ScoreBar::ShowOneStar(int index) { starMeter->EnableStar(index, /*isNew=*/true); }

void ScoreBar::ShowDuplicatedStar(int index) {
    if (duplicatedStarMeter) duplicatedStarMeter->EnableStar(index, /*isNew=*/true);
}

bool ScoreBar::IsNextstarReached(float score, const StarScores& starScores) const {
    return starsReached < std::ssize(starScores) && score >= starScores[starsReached];
}

// --- During a level

// Shows the player's score during a level: as a number, as a bar that fills up, and as stars. Called when the score has changed by
// `deltaScore`, which is negative after an undo.
void ScoreBar::AddProgress(float deltaScore, const StarScores& starScores) {
    const bool isBarFull = starsReached >= starMeter->GetStarCount();   // the player has all stars
    const bool isBarMoving = !isBarFull && !Engine::IsNearly(shownScore, barScore);
    // The bar may still be moving to the last score. It needn't finish that, and can go to the new score at once. If the last score
    // was enough for a star that isn't shown yet, MoveBarToScore() shows that star, too.
    if (isBarMoving) progressAddQueue = {};
    shownScore += deltaScore;
    progressAddQueue.Enqueue(Commands::Do([this] { SetText(fmt::to_string(static_cast<std::int64_t>(shownScore))); }));
    const bool staysFull = isBarFull && deltaScore >= 0;
    if (!staysFull) MoveBarToScore(starScores);   // also shows the stars
}

// Moves the bar to the current score, and then shows the stars that the player has reached.
void ScoreBar::MoveBarToScore(const StarScores& starScores) {
    progressAddQueue.Enqueue(   // Defer() calls the function later, when it is the turn of this animation
        Commands::Defer([this, starScores] { return UpdateBar(shownScore, starScores, AddDuration); }),
        Commands::Do([this] { barScore = shownScore; }));
    if (IsNextstarReached(shownScore, starScores)) {
        progressAddQueue.Enqueue(Commands::Defer([this, starScores] { return ShowReachedStars(starScores); }));
    }
}

// Shows the stars that the player has reached with the latest match. Some levels count each star twice, and have a second row of
// stars for that.
CommandDelegate ScoreBar::ShowReachedStars(const StarScores& starScores) {
    CommandList shown;
    while (IsNextstarReached(shownScore, starScores)) {
        const int star = starsReached;
        ++starsReached;
        shown.push_back(Commands::Do([this, star] {
            ShowOneStar(star);
            ShowDuplicatedStar(star);   // in the second row, if there is one
            AudioController::GetInstance().PlayAudio(SoundEffectType::GetStar, /*pitch=*/1, /*index=*/star, /*volume=*/0.35f);
        }));
    }
    return Commands::Parallel(std::move(shown));
}

// Players win stars when their score is high enough. If they undo a match, they lose its points. Removes the stars for which the
// score is too low now. `starScores` says how many points each star needs.
void ScoreBar::ReduceStarsIfNeeded(float score, const StarScores& starScores) {
    while (starsReached > 0 && score < starScores[starsReached - 1]) {
        --starsReached;
        const int lostStar = starsReached;   // stars are counted from 0
        starMeter->DisableStar(lostStar);
        if (duplicatedStarMeter) duplicatedStarMeter->DisableStar(lostStar);   // some screens have a second row of stars
    }
}

// The last star is placed shortly before the end of the bar. When it is reached, the bar fills up completely.
CommandDelegate ScoreBar::UpdateBar(float score, const StarScores& starScores, double duration) const {
    constexpr float fillAtLastStar = StarMeter::MaxFillForLastStar;
    const float fill = std::clamp(score / starScores.back() * fillAtLastStar, 0.0f, 1.0f);
    const bool isBelowLastStar = fill < fillAtLastStar;
    return Commands::ChangeTo(Ref(scoreBar, &Image::GetFillAmount, &Image::SetFillAmount), isBelowLastStar ? fill : 1, duration);
}

// --- After a win

// Shows the player's score in the popup after a win. The bar and the number rise to the final score, and the stars that the player
// has won appear one after another. `showNextPart` shows the next part of the popup, the gift boxes. It is called before the bar is
// full, so that the player needn't wait.
void ScoreBar::SetProgress(const Result& result, float fillDuration, std::function<void()> showNextPart) {
    const auto showStar = [this, countsTwice = result.duplicateStars](int star) {
        ShowOneStar(star);
        if (countsTwice) ShowDuplicatedStar(star);   // in a second row of stars
        AudioController::GetInstance().PlayAudio(SoundEffectType::GetStar, /*pitch=*/1, /*index=*/star);
    };
    const auto getStarTime = [this](int star) { return starTimeStartOffset + starTimeOffset * star; };

    CommandList rising = {UpdateBar(result.score, result.starScores, fillDuration), UpdateText(result.score, fillDuration)};
    for (int star = 0; star < result.starCount; ++star) {
        rising.push_back(Commands::Delayed(getStarTime(star), [showStar, star] { showStar(star); }));
    }
    const double timeOfSecondStar = getStarTime(1);   // the next part appears then, even if the player has won only one star
    if (showNextPart) rising.push_back(Commands::Delayed(timeOfSecondStar, showNextPart));

    const auto enlargeNumber = Commands::ScaleTo(scoreText, 1, 0.3, Ease::OutBack(1.3));   // UpdateText() leaves it small
    // Blue stars count in a tournament. While it is running, they replace the bar at the end.
    const auto canShowBlueStars = [this, isAllowed = result.allowblueStars] { return isAllowed && CanShowBlueStars(); };
    const auto showBlueStars = Commands::Condition(canShowBlueStars, ShowBlueStars(result));
    Commands::RunOn(Commands::Sequence(Commands::Parallel(std::move(rising)), enlargeNumber, showBlueStars), *this);
}

// Counts up to `target`. Each new number is a bit larger at first, and then shrinks.
CommandDelegate ScoreBar::UpdateText(float target, double duration) {
    const Ref<float> count([this] { return shownScore; }, [this, target](float value) { ShowCount(value, target); });
    return Commands::Parallel(Commands::ChangeTo(count, target, duration),
                              Commands::Duration([this](double) { ShrinkText(); }, duration));
}

// After a win, the player's score counts up to the final score (`target`). Called in each frame with the score to show now.
void ScoreBar::ShowCount(float value, float target) {
    const auto points = static_cast<std::int64_t>(value);
    const auto shownPoints = static_cast<std::int64_t>(shownScore);
    if (points == shownPoints) return;
    shownScore = value;
    SetText(fmt::to_string(points));
    // Each new number appears large, and ShrinkText() makes it smaller until the next one replaces it. Only the final number
    // appears small, because SetProgress() enlarges it slowly afterwards.
    const bool isFinal = Engine::IsNearly(value, target);
    scoreText->GetTransform().SetLocalScale(Vector3(isFinal ? shrunkNumberScale : newNumberScale));
}

// Called in each frame while the score counts up. Each new number appears large, and shrinks until the next number replaces it.
void ScoreBar::ShrinkText() {
    const float step = std::clamp(static_cast<float>(Engine::Clock::GetDelta()) * textShrinkSpeed, 0.0f, 1.0f);
    Engine::Transform& text = scoreText->GetTransform();
    text.SetLocalScale(glm::mix(text.GetLocalScale(), Vector3(shrunkNumberScale), step));
}

bool ScoreBar::CanShowBlueStars() const {
    return blueStarMeter &&
           DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).IsRunning();
}

// In a tournament, players collect blue stars. After a win, they replace the score bar. Stars that the player already had in this
// level appear at once, and new stars one after another.
CommandEnumerator ScoreBar::ShowBlueStars(Result result) {
    co_yield Commands::AlphaTo(scoreBarGroup, 0, 0.3, Ease::OutSin());
    blueStarMeter->GetObject().SetActive(true);
    co_yield Commands::WaitForFrames(1);   // the stars become active first
    for (int i = 0; i < blueStarMeter->GetStarCount(); ++i) {
        if (i < result.oldBlueStarCount) {
            blueStarMeter->EnableStar(i, /*isNew=*/false);
        } else if (i < result.blueStarCount) {
            co_yield Commands::WaitForSeconds(starTimeOffset / 2);
            blueStarMeter->EnableStar(i, /*isNew=*/true);
            co_yield Commands::PlayAudio(SoundEffectType::StarHitBlue, /*pitch=*/1, /*index=*/i);
        } else {
            blueStarMeter->DisableStar(i);
        }
    }
}

}  // namespace Corvex::Zuzivaz
