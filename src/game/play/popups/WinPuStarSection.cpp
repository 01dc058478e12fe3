#include "game/play/popups/WinPuStarSection.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/popups/WinPuData.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(WinPuStarSection)

void WinPuStarSection::Look::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, grey, colored, glow);
}

void WinPuStarSection::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, barFillDuration, scoreBar, scoreBarCanvasGroup, greyStarImages, coloredStarImages, glowStarImages, stars,
                flowers, duplicatedScoreMeterGO);
}

void WinPuStarSection::OnCreate() {
    ASSERT_PRESENT(scoreBar, scoreBarCanvasGroup, duplicatedScoreMeterGO);
    Assert::IsFalse(greyStarImages.empty() || coloredStarImages.empty() || glowStarImages.empty());
}

void WinPuStarSection::InjectData(std::shared_ptr<const WinPuData> data, std::function<void()> newOnBarFilled) {
    winPUData = std::move(data);
    onBarFilled = std::move(newOnBarFilled);
}

void WinPuStarSection::Show(const std::vector<Engine::Handle<Engine::Image>>& images,
                            const Engine::SpriteRef& picture) {
    for (const auto& image : images) image->SetSprite(picture);
}

void WinPuStarSection::OnEnable() {
    if (winPUData) StartRoutine(Celebrate());
}

// Runs when the popup after a won level opens. Lets the player see how their score rises, and how the stars light up one after
// another.
Engine::Routine WinPuStarSection::Celebrate() {
    ShowLook();                       // in some levels, there are flowers instead of stars
    scoreBarCanvasGroup->alpha = 0;   // in the first frame, the bar still shows the score of the previous level
    co_await Engine::NextFrame{};     // the animation needs the child objects, which become active after this one
    CountScore();
}

// During the Lantern Festival, flowers replace the stars. Players can get two for each star. Then a second row of them appears.
void WinPuStarSection::ShowLook() {
    const bool isFestivalLevel = winPUData->IsEOC();   // "end of content": the festival comes after the last city
    const Look& look = isFestivalLevel ? flowers : stars;
    Show(greyStarImages, look.grey);
    Show(coloredStarImages, look.colored);
    Show(glowStarImages, look.glow);
    duplicatedScoreMeterGO->SetActive(EarnsTwoFlowersPerStar());
}

// During the Lantern Festival, flowers replace the stars. Players get twice as many for levels that they have never lost.
bool WinPuStarSection::EarnsTwoFlowersPerStar() const {
    const WorldLevelIndex level = winPUData->level->worldLevelIndex;
    return winPUData->IsEOC() && GetPlayer().GetProgress().GetLevel(level).GetLoses() == 0;
}

// Fills the bar up to the player's score. Then the popup shows the gift boxes. In all levels after minLevel, players can also win
// blue stars, which count in tournaments.
void WinPuStarSection::CountScore() {
    AudioController::GetInstance().PlayAudio(SoundEffectType::LevelWonScoring);
    const LevelResultData& result = winPUData->levelResult;
    const int minLevel = DataFramework::Get<GameConfigBehaviour>()->GetUI().blueStarTournaments.minLevel;
    scoreBarCanvasGroup->alpha = 1;
    scoreBar->Reset();
    scoreBar->SetProgress({.score = static_cast<float>(result.score),
                           .starScores = result.starScores,
                           .starCount = result.starCount,
                           .blueStarCount = result.newBlueStarCount,
                           .oldBlueStarCount = result.oldBlueStarCount,
                           .allowblueStars = !winPUData->IsOfTileSet() && winPUData->level->absoluteLevelNumber > minLevel,
                           .duplicateStars = EarnsTwoFlowersPerStar()},
                          barFillDuration, onBarFilled);
}

void WinPuStarSection::OnDisable() {
    winPUData = nullptr;
    onBarFilled = nullptr;
}

}  // namespace Corvex::Zuzivaz
