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

// A wheel that the player turns and stops. Where it comes to rest was drawn before: it turns until the way to there is just as long
// as it takes to brake, and then falls back from the next peg onto its wedge.
class SpinWheelView : public Engine::Component {
public:
    void Prepare(SpinDraw newDraw);   // lays out its wedges
    void PrepareRespin();             // for the other prize; the first one is lost
    void ShowIdle();                  // the player may turn it now

    void StartSpin();
    void StopSpin() { isBraking = true; }   // as soon as it has its speed
    bool IsTurning() const { return phase != Phase::Resting; }
    void Celebrate();                 // what it stands at

    const SpinDraw& GetDraw() const { return draw; }
    const SpinDraw::Reward& GetWinReward() const { return draw.GetWinReward(); }
    SpinWheelWedgeBG& GetWinWedge() const { return *wedges[draw.winIndex]; }
    const Engine::Handle<SpinWheelWedgeBG>& GetHighlight() const { return highlight; }   // after Celebrate

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    enum class Phase { Resting, Turning, Braking, Settling };

    SpinWheelWedgeBG& CreateWedge(int index);
    float GetStep() const { return static_cast<float>(360 / static_cast<int>(wedges.size())); }   // degrees
    float GetRest() const;            // the angle at which it stands at its prize
    void Accelerate(float seconds);
    void Brake();
    void Settle();
    void TurnTo(float newAngle);
    void CheckPegs();
    void RemoveHighlight();

    Engine::Handle<Engine::Transform> wheelTransform, rewardHolder;
    Engine::Handle<SpinWheelWedgeBG> wedgeTemplate;
    Engine::Handle<SpinWheelLampsControl> lampController;   // may be missing
    Engine::Handle<SpinWheelPointer> pointer;               // so may this
    Engine::SpriteRef wedgeBright, wedgeDark, wedgeJackpot, wedgeGray;
    Engine::Curve stopSpinCurve;                            // how far it stands beyond its prize, in wedges, until it rests
    Engine::Curve stopPointerCurve;                         // how far that bends the pointer
    std::vector<SoundEffectType> stopSounds;                // of the last pegs
    SoundEffectType soundPriceShow{}, soundPriceLift{}, soundJackpot{};
    bool showsMultipliers = false;
    bool turnsLeft = false;

    SpinDraw draw;
    std::vector<Engine::Handle<SpinWheelWedgeBG>> wedges;
    Engine::Handle<SpinWheelWedgeBG> highlight;

    Phase phase = Phase::Resting;
    bool isBraking = false;
    float angle = 0;                                        // degrees that it has turned
    float wheelSpeed = 0;                                   // degrees a second
    double phaseTime = 0;
    float brakeFrom = 0;
    int lastPeg = 0;
};

}  // namespace Corvex
