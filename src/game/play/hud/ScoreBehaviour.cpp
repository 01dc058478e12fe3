#include "game/play/hud/ScoreBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "game/play/hud/ScoreBar.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ScoreBehaviour)

void ScoreBehaviour::OnCreate() {
    progress = GetComponent<ScoreBar>();
    animator = GetComponent<Engine::Animator>();
}

// Called at the start of a level. Moves each star to the score that it needs, and empties the bar.
void ScoreBehaviour::ResetStars(const StarScores& scores, const LevelData& levelData) {
    starScores = scores;
    progress->AdjustStarPositions(scores, levelData);
    progress->Reset();
    animator->SetBool("starred", false);   // ends the glow of a full bar, which nothing starts at the moment
}

void ScoreBehaviour::SetScore(std::uint32_t newScore) {
    if (newScore > score) ScoreAdded(newScore - score);
    score = newScore;
}

void ScoreBehaviour::ScoreAdded(std::uint32_t delta) {
    animator->SetTrigger("add");
    progress->AddProgress(static_cast<float>(delta), starScores);
}

// Called when the player undoes a match. They can also lose stars.
void ScoreBehaviour::ReduceScore(std::uint32_t amount) {
    score -= amount;
    animator->SetTrigger("add");   // the same animation as for a higher score
    progress->AddProgress(-static_cast<float>(amount), starScores);
    progress->ReduceStarsIfNeeded(static_cast<float>(score), starScores);
}

}  // namespace Corvex::Zuzivaz
