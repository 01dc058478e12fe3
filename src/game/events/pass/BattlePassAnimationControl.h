#pragma once

#include <vector>

#include "engine/graphics/Image.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

namespace Zuzivaz {
class PopupBattlePassPage;
}
class BPProgressBarUI;
class BPStageUI;
class BattlePassFlyToken;

// Shows the points that the player has won since they last opened the page of the city pass. First a token for each point flies
// to the progress bar, which counts them. Then the light on the path moves on, and unlocks each stage that it reaches.
class BattlePassAnimationControl : public Engine::Component {
public:
    using Stages = std::vector<Engine::Handle<BPStageUI>>;

    void OnPageOpen();
    void AddNewUnlockedStage(BPStageUI& stage);
    void SetRewardsList(Stages stages) { rewardsList = std::move(stages); }
    void PlayAllShine() const;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnDisable() override;

private:
    using CommandDelegate = CommandLibrary::CommandDelegate;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    CommandEnumerator ShowNewProgress(int points);
    CommandDelegate FadeCover(float from, float to) const;
    CommandEnumerator FlyTokens(int count);
    static std::vector<Engine::Vector2> ChooseTokenPlaces(int count);
    CommandEnumerator LightUpPath();
    CommandEnumerator UnlockStage(int level);

    Engine::Handle<Zuzivaz::PopupBattlePassPage> page;
    Engine::Handle<BattlePassFlyToken> flyToken;
    Engine::Handle<Engine::Transform> flyTokenRoot, flyTarget;
    Engine::Handle<Engine::Image> blackCover;
    float darkTime = 0.5f, darkAlpha = 0.5f;
    Engine::Handle<BPProgressBarUI> progressBarUI;
    Engine::Handle<Engine::SceneObject> topAnimationRoot;

    Stages rewardsList;         // all stages
    Stages newUnlockedStages;   // stages that still have to be unlocked with an animation
};

}  // namespace Corvex
