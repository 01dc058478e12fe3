#pragma once

#include <functional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/widgets/motion/BezierCurve.h"
#include "game/words/MainScreenRewardType.h"

namespace Corvex {

// One kind of reward on the map: a tile with its picture, from which a trail of copies flies to whatever counts it, in a
// bow, one for each piece.
//
// Hundreds may fly at once. So the tile moves all of them itself, along a curve that is worked out once, and makes each
// one when its turn comes.
class MainScreenRewardItem : public Engine::Component {
public:
    using RewardType = MainScreenRewardType;

    struct Reward {
        RewardType type = RewardType::Gold;
        int count = 0;
        Engine::Handle<Engine::Transform> trailEnd;
        std::function<void()> onArrival;        // of each
        std::function<void()> onFirstArrival, onLastArrival;
        std::function<void()> onSkip;           // instead of all these
    };
    void Setup(Reward newReward);
    bool IsMain() const { return reward.type == RewardType::Gold || reward.type == RewardType::Star; }

    void PlayAnimation();        // it arrives, and then sends its trail
    void PlayTrailAnimation();   // called by that animation
    bool TrailAnimationHasStarted() const { return trailStarted; }
    bool IsEmpty() const { return launched >= reward.count; }   // all of it flies, or has arrived
    bool TrailAnimationHasFinished() const { return trailStarted && arrived >= reward.count; }

    std::function<void()> trailBegins;   // to be heard once, however many tiles begin

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    static constexpr double trailDuration = 0.5;

    struct Flier {
        Engine::Handle<Engine::Image> image;
        double launchedAt;
    };

    void DrawCurve();
    float GetTurn(float endX) const;              // on the whole way
    Engine::Vector3 GetPlace(float share) const;
    void Launch();
    void Move(const Flier& flier, float share) const;
    void Arrive();

    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::Image> itemTemplate;   // one of the trail
    Engine::Handle<Engine::Text> quantityText;
    Engine::Handle<Engine::Animator> rewardAnimation;
    Engine::Handle<BezierCurve> curve;
    std::vector<Engine::SpriteRef> spriteIcons;   // by kind

    Reward reward;
    std::vector<Engine::Vector3> path;            // places at equal shares of the way
    float turn = 0;                               // degrees
    std::vector<Flier> fliers;
    double trailTime = 0;
    int launched = 0, arrived = 0;
    bool trailStarted = false;
};

}  // namespace Corvex
