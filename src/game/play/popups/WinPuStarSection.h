#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/graphics/Image.h"
#include "game/play/hud/ScoreBar.h"

namespace Corvex::Zuzivaz {

struct WinPuData;

// Counts up the score of a won level, and shows its stars one after another. After the last city, flowers replace the stars,
// and players who have never lost the level get twice as many.
class WinPuStarSection : public Engine::Component {
public:
    // The celebration starts when this component becomes active. `newOnBarFilled` is called when the stars are visible.
    void InjectData(std::shared_ptr<const WinPuData> data, std::function<void()> newOnBarFilled);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Look {   // pictures for an empty star, a won star, and its glow
        Engine::SpriteRef grey, colored, glow;

        void Describe(Engine::Fields& fields);
    };
    Engine::Routine Celebrate();
    void ShowLook();
    void CountScore();
    bool EarnsTwoFlowersPerStar() const;
    static void Show(const std::vector<Engine::Handle<Engine::Image>>& images, const Engine::SpriteRef& picture);

    float barFillDuration = 1.5f;
    Engine::Handle<ScoreBar> scoreBar;
    Engine::Handle<Engine::CanvasGroup> scoreBarCanvasGroup;
    std::vector<Engine::Handle<Engine::Image>> greyStarImages, coloredStarImages, glowStarImages;
    Look stars, flowers;
    Engine::Handle<Engine::SceneObject> duplicatedScoreMeterGO;

    std::shared_ptr<const WinPuData> winPUData;
    std::function<void()> onBarFilled;
};

}  // namespace Corvex::Zuzivaz
