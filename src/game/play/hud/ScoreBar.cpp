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
constexpr float TextFillAnimationPopScale = 0.8f;       // size of the number while it counts up
constexpr float TextFillAnimationRecoverSpeed = 2.5f;   // per second

}  // namespace

void ScoreBar::Describe(Engine::Fields& fields) {
    AUTHORED(fields, starMeter, duplicatedStarMeter, blueStarMeter, scoreBar, scoreText, scoreBarGroup,
             starTimeStartOffset, starTimeOffset);
}

void ScoreBar::OnCreate() {
    ASSERT_PRESENT(starMeter, scoreBar, scoreText);
    Assert::IsTrue(starTimeOffset > 0, "starTimeOffset > 0");
    Assert::IsTrue(starTimeStartOffset > 0, "starTimeStartOffset > 0");
}

void ScoreBar::OnUpdate() { progressAddQueue.Update(Engine::Clock::GetDelta()); }

void ScoreBar::Reset() {
    StopAllRoutines();
    current = last = 0;
    starsReached = 0;
    SetText("0");
    scoreBar->SetFillAmount(0);
    if (blueStarMeter) {
        scoreBarGroup->alpha = 1;
        blueStarMeter->GetObject().SetActive(false);
    }
    for (int i = 0; i < starMeter->GetStarCount(); ++i) starMeter->DisableStar(i);
}

void ScoreBar::AdjustStarPositions(const StarScores& starScores, const LevelData& levelData) {
    starMeter->SetPositionsForScores(starScores, levelData);
}

void ScoreBar::ShowOneStar(int index) { starMeter->EnableStar(index, true); }

void ScoreBar::ShowDuplicatedStar(int index) {
    if (duplicatedStarMeter) duplicatedStarMeter->EnableStar(index, true);
}

bool ScoreBar::IsNextstarReached(float score, const StarScores& starScores) const {
    return starsReached < std::ssize(starScores) && score >= starScores[starsReached];
}

// --- During a level

// If the bar is still moving, the new animation replaces the old one, and starts where the bar is now.
void ScoreBar::AddProgress(float deltaScore, const StarScores& starScores) {
    const bool hasAllStars = starsReached >= starMeter->GetStarCount();
    if (!Engine::IsNearly(current, last) && !hasAllStars) progressAddQueue = {};
    current += deltaScore;
    progressAddQueue.Enqueue(Commands::Do([this] { SetText(fmt::to_string(static_cast<std::int64_t>(current))); }));
    if (deltaScore >= 0 && hasAllStars) return;

    progressAddQueue.Enqueue(
        Commands::Defer([this, starScores] { return UpdateBar(current, starScores, AddDuration); }),
        Commands::Do([this] { last = current; }));
    if (IsNextstarReached(current, starScores)) {
        progressAddQueue.Enqueue(Commands::Defer([this, starScores] { return ShowReachedStars(starScores); }));
    }
}

CommandDelegate ScoreBar::ShowReachedStars(const StarScores& starScores) {
    CommandList shown;
    while (IsNextstarReached(current, starScores)) {
        shown.push_back(Commands::Do([this, star = starsReached++] {
            ShowOneStar(star);
            ShowDuplicatedStar(star);
            AudioController::GetInstance().PlayAudio(SoundEffectType::GetStar, 1, star, 0.35f);
        }));
    }
    return Commands::Parallel(std::move(shown));
}

void ScoreBar::ReduceStarsIfNeeded(float score, const StarScores& starScores) {
    while (starsReached > 0 && score < starScores[starsReached - 1]) {
        --starsReached;
        starMeter->DisableStar(starsReached);
        if (duplicatedStarMeter) duplicatedStarMeter->DisableStar(starsReached);
    }
}

CommandDelegate ScoreBar::UpdateBar(float score, const StarScores& starScores, double duration) const {
    constexpr float full = StarMeter::MaxFillForLastStar;
    const float fill = std::clamp(score / starScores.back() * full, 0.0f, 1.0f);
    return Commands::ChangeTo(Ref(scoreBar, &Image::GetFillAmount, &Image::SetFillAmount), fill < full ? fill : 1,
                              duration);
}

// --- After a win

void ScoreBar::SetProgress(const Result& result, float fillDuration, std::function<void()> endAction) {
    CommandList filling = {UpdateBar(result.score, result.starScores, fillDuration),
                           UpdateText(result.score, fillDuration)};
    const auto showStar = [this, duplicate = result.duplicateStars](int star) {
        ShowOneStar(star);
        if (duplicate) ShowDuplicatedStar(star);
        AudioController::GetInstance().PlayAudio(SoundEffectType::GetStar, 1, star);
    };
    for (int i = 0; i < result.starCount; ++i) {
        filling.push_back(Commands::Delayed(starTimeStartOffset + starTimeOffset * i, [showStar, i] { showStar(i); }));
    }
    if (endAction) filling.push_back(Commands::Delayed(starTimeStartOffset + starTimeOffset, endAction));

    const auto canShowBlueStars = [this, isAllowed = result.allowblueStars] { return isAllowed && CanShowBlueStars(); };
    Commands::RunOn(Commands::Sequence(Commands::Parallel(std::move(filling)),
                                       Commands::ScaleTo(scoreText, 1, 0.3, Ease::OutBack(1.3)),
                                       Commands::Condition(canShowBlueStars, ShowBlueStars(result))),
                    *this);
}

// Counts up to `target`. The number gets larger with each new value, and then shrinks again.
CommandDelegate ScoreBar::UpdateText(float target, double duration) {
    const Ref<float> count([this] { return current; }, [this, target](float value) { ShowCount(value, target); });
    return Commands::Parallel(Commands::ChangeTo(count, target, duration),
                              Commands::Duration([this](double) { ScaleTextToNormal(); }, duration));
}

void ScoreBar::ShowCount(float value, float target) {
    const auto points = static_cast<std::int64_t>(value);
    if (points == static_cast<std::int64_t>(current)) return;
    current = value;
    SetText(fmt::to_string(points));
    scoreText->GetTransform().SetLocalScale(Vector3(Engine::IsNearly(value, target) ? TextFillAnimationPopScale : 1));
}

void ScoreBar::ScaleTextToNormal() {
    const float share =
        std::clamp(static_cast<float>(Engine::Clock::GetDelta()) * TextFillAnimationRecoverSpeed, 0.0f, 1.0f);
    Engine::Transform& text = scoreText->GetTransform();
    text.SetLocalScale(glm::mix(text.GetLocalScale(), Vector3(TextFillAnimationPopScale), share));
}

bool ScoreBar::CanShowBlueStars() const {
    return blueStarMeter &&
           DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).IsRunning();
}

CommandEnumerator ScoreBar::ShowBlueStars(Result result) {
    co_yield Commands::AlphaTo(scoreBarGroup, 0, 0.3, Ease::OutSin());
    blueStarMeter->GetObject().SetActive(true);
    co_yield Commands::WaitForFrames(1);
    for (int i = 0; i < blueStarMeter->GetStarCount(); ++i) {
        if (i < result.oldBlueStarCount) {
            blueStarMeter->EnableStar(i, false);
        } else if (i < result.blueStarCount) {
            co_yield Commands::WaitForSeconds(starTimeOffset / 2);
            blueStarMeter->EnableStar(i, true);
            co_yield Commands::PlayAudio(SoundEffectType::StarHitBlue, 1, i);
        } else {
            blueStarMeter->DisableStar(i);
        }
    }
}

}  // namespace Corvex::Zuzivaz
