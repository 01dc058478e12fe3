#pragma once

#include <vector>

#include "engine/animation/Curve.h"
#include "engine/graphics/Sprite.h"
#include "game/events/wheel/SpinDraw.h"
#include "game/events/wheel/SpinWheelLamps.h"
#include "game/events/wheel/SpinWheelPointer.h"
#include "game/events/wheel/SpinWheelWedge.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

// A wheel that the player starts and stops. The SpinDraw already decides which wedge wins. When the player stops the wheel, it
// keeps turning until it can brake in time to stop at that wedge. Just before the wheel rests, it almost passes the next peg, and
// rolls back a little.
class SpinWheelView : public Engine::Component {
public:
    void Prepare(SpinDraw newDraw);   // creates the wedges
    void PrepareRespin();             // takes the first prize away, so that the player can spin for the second one
    void ShowIdle();                  // shows that the player can start the wheel

    void StartSpin();
    void StopSpin() { mustStop = true; }   // the wheel always reaches full speed before it brakes
    bool IsTurning() const { return phase != Phase::Resting; }
    void Celebrate();   // highlights the wedge that has won

    const SpinDraw& GetDraw() const { return draw; }
    const SpinDraw::Reward& GetWinReward() const { return draw.GetWinReward(); }
    SpinWheelWedgeBG& GetWinWedge() const { return *wedges[draw.winIndex]; }
    const Engine::Handle<SpinWheelWedgeBG>& GetHighlight() const { return highlight; }   // null before Celebrate()

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    enum class Phase { Resting, Turning, Braking, Settling };

    SpinWheelWedgeBG& CreateWedge(int index);
    // A whole number. With seven wedges, for example, it is 51, and the wheel has a narrow gap.
    float GetDegreesPerWedge() const { return static_cast<float>(360 / static_cast<int>(draw.wedges.size())); }
    float GetFinalAngle() const;   // the wheel's angle at which the pointer is at the winning wedge
    void LightLampsNearJackpot(float angleBefore);
    void Accelerate(float seconds);
    void Brake();
    void Settle();
    void TurnTo(float newAngle);
    void BendPointerAtPegs();
    void RemoveHighlight();

    Engine::Handle<Engine::Transform> wheelTransform, rewardHolder;
    Engine::Handle<SpinWheelWedgeBG> wedgeTemplate;
    Engine::Handle<SpinWheelLampsControl> lampController;   // may be null
    Engine::Handle<SpinWheelPointer> pointer;               // may be null
    Engine::SpriteRef wedgeBright, wedgeDark, wedgeJackpot, wedgeGray;
    Engine::Curve stopSpinCurve;                            // while the wheel settles: distance from its final angle, in wedges
    Engine::Curve stopPointerCurve;                         // while the wheel settles: how far the pointer is bent
    std::vector<SoundEffectType> stopSounds;                // while the wheel settles: the clicks of the last pegs
    SoundEffectType soundPrizeShown{}, soundPrizeRises{}, soundJackpot{};
    bool showsMultipliers = false;
    bool turnsLeft = false;

    SpinDraw draw;
    std::vector<Engine::Handle<SpinWheelWedgeBG>> wedges;
    Engine::Handle<SpinWheelWedgeBG> highlight;

    Phase phase = Phase::Resting;
    bool mustStop = false;   // true if the player has stopped the wheel
    float angle = 0;         // in degrees
    float wheelSpeed = 0;    // in degrees per second
    double phaseTime = 0;
    float brakingStart = 0;
    int lastPeg = 0;
};

}  // namespace Corvex
