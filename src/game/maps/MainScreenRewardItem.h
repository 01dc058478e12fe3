#pragma once

#include <functional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/widgets/motion/BezierCurve.h"
#include "game/words/MainScreenRewardType.h"

namespace Corvex {

// Shows a reward on the map, for example three stars. The reward appears as a tile with an icon. Then three copies of the icon,
// called pieces, fly along a curve to the counter.
//
// Hundreds of pieces can fly at the same time. For speed, this component moves all of them along one precomputed curve,
// and creates each piece only when it takes off.
class MainScreenRewardItem : public Engine::Component {
public:
    using RewardType = MainScreenRewardType;

    struct Reward {
        RewardType type = RewardType::Gold;
        int count = 0;
        Engine::Handle<Engine::Transform> trailEnd;
        std::function<void()> onArrival;        // called for each piece
        std::function<void()> onFirstArrival, onLastArrival;
        std::function<void()> onSkip;           // called instead of the other three callbacks if the player skips the animation
    };
    void Setup(Reward newReward);
    bool IsMain() const { return reward.type == RewardType::Gold || reward.type == RewardType::Star; }

    void PlayAnimation();        // shows the tile, and then calls PlayTrailAnimation()
    void PlayTrailAnimation();   // called by an event of the tile's animation
    bool TrailAnimationHasStarted() const { return trailStarted; }
    bool IsEmpty() const { return launched >= reward.count; }   // all pieces have taken off
    bool TrailAnimationHasFinished() const { return trailStarted && arrived >= reward.count; }

    std::function<void()> trailBegins;   // called when the pieces start to fly

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    static constexpr double takeOffDuration = 0.5;   // seconds in which all pieces take off
    static constexpr double flightDuration = 0.5;    // seconds that each piece flies

    struct Piece {
        Engine::Handle<Engine::Image> image;
        double launchedAt;
    };

    void PrepareFlight();
    float GetBend(float counterX) const;
    void BendCurve(Engine::Vector3 end, Engine::Vector3 straightWay, float degrees);
    float GetRotationInFlight(float counterX) const;
    Engine::Vector3 GetPositionOnPath(float share) const;
    void LaunchNextPiece();
    void MoveFlyingPieces();
    void Move(const Piece& piece, float share) const;
    void Arrive();

    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::Image> itemTemplate;   // template of the pieces
    Engine::Handle<Engine::Text> quantityText;
    Engine::Handle<Engine::Animator> rewardAnimation;
    Engine::Handle<BezierCurve> curve;
    std::vector<Engine::SpriteRef> spriteIcons;   // indexed by RewardType

    Reward reward;
    std::vector<Engine::Vector3> path;            // points on the curve, at equal intervals
    float rotationInFlight = 0;                   // degrees
    std::vector<Piece> flyingPieces;
    double secondsSinceStart = 0;
    int launched = 0, arrived = 0;
    bool trailStarted = false;
};

}  // namespace Corvex
