#pragma once

#include <functional>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/play/hud/StarMeter.h"

namespace Corvex::Zuzivaz {

// Shows a score as a number, as a bar, and as the stars that it is worth. During a level, it follows the score step by
// step. After a win, it fills up from 0 to the final score.
class ScoreBar : public Engine::Component {
public:
    void Reset();
    void AdjustStarPositions(const StarScores& starScores, const LevelData& levelData);

    // --- During a level
    void AddProgress(float deltaScore, const StarScores& starScores);
    void ReduceStarsIfNeeded(float score, const StarScores& starScores);
    bool IsNextstarReached(float score, const StarScores& starScores) const;

    // --- After a win. If the tournament for blue stars is running, the bar is replaced by blue stars. Stars that
    // the player already had appear at once, and new stars one after another.
    struct Result {
        float score = 0;
        StarScores starScores = {};
        int starCount = 0;
        int blueStarCount = 0, oldBlueStarCount = 0;
        bool allowblueStars = false;
        bool duplicateStars = false;   // the level counts each star twice
    };
    void SetProgress(const Result& result, float fillDuration, std::function<void()> showNextPart);

    void ShowOneStar(int index);
    void ShowDuplicatedStar(int index);
    void SetText(const std::string& text) { scoreText->SetText(text); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    using CommandDelegate = CommandLibrary::CommandDelegate;

    void MoveBarToScore(const StarScores& starScores);
    CommandDelegate UpdateBar(float score, const StarScores& starScores, double duration) const;
    CommandDelegate UpdateText(float target, double duration);
    void ShowCount(float value, float target);
    void ShrinkText();
    CommandDelegate ShowReachedStars(const StarScores& starScores);
    bool CanShowBlueStars() const;
    CommandLibrary::CommandEnumerator ShowBlueStars(Result result);

    Engine::Handle<StarMeter> starMeter;
    Engine::Handle<StarMeter> duplicatedStarMeter, blueStarMeter;   // may be null
    Engine::Handle<Engine::Image> scoreBar;
    Engine::Handle<Engine::Text> scoreText;
    Engine::Handle<Engine::CanvasGroup> scoreBarGroup;   // fades out when the blue stars appear
    float starTimeStartOffset = 0, starTimeOffset = 0;   // seconds until the first star, and between two stars

    float shownScore = 0;   // the score to display; the text may be updated a little later
    float barScore = 0;     // the score that the bar has reached
    int starsReached = 0;
    CommandLibrary::CommandQueue progressAddQueue;
};

}  // namespace Corvex::Zuzivaz
