#pragma once

#include <vector>

#include "game/foundation/commands/CommandDelegate.h"

namespace CommandLibrary {

// Curves that give tweens their feel: from the share of time that has passed to the share of the way that is done,
// which may overshoot. A curve keeps no state, so that any number of tweens can use it.
//
// In curves begin slowly and Out curves, their mirror, end slowly.
class Ease {
public:
    static CommandEase Linear();
    static CommandEase Smooth();

    static CommandEase InPolynomial(double power);
    static CommandEase OutPolynomial(double power);
    static CommandEase InOutPolynomial(double power);
    static CommandEase InQuad();
    static CommandEase OutQuad();
    static CommandEase InOutQuad();
    static CommandEase InCubic();
    static CommandEase OutCubic();
    static CommandEase InOutCubic();
    static CommandEase InQuart();
    static CommandEase OutQuart();
    static CommandEase InOutQuart();
    static CommandEase InQuint();
    static CommandEase OutQuint();
    static CommandEase InOutQuint();
    static CommandEase InSin();
    static CommandEase OutSin();
    static CommandEase InOutSin();
    static CommandEase InCirc();
    static CommandEase OutCirc();
    static CommandEase InOutCirc();

    static CommandEase InExpo();      // begins at 1/1024, so the others end as much short of 1
    static CommandEase OutExpo();
    static CommandEase InOutExpo();

    static CommandEase InBack(double amplitude = 0.2);
    static CommandEase OutBack(double amplitude = 0.2);
    static CommandEase InOutBack(double amplitude = 0.2);
    static CommandEase Elastic(double amplitude = 1, double period = 0.3);
    static CommandEase InElastic();
    static CommandEase OutElastic();
    static CommandEase InOutElastic();
    static CommandEase InBounce();
    static CommandEase OutBounce();
    static CommandEase InOutBounce();

    // With the slopes at its ends.
    static CommandEase InHermite(double startTangent = 0, double endTangent = 1);
    static CommandEase OutHermite(double startTangent = 0, double endTangent = 1);
    static CommandEase InOutHermite(double startTangent = 0, double endTangent = 0);

    static CommandEase RoundStep(int numSteps = 1);
    static CommandEase CeilStep(int numSteps = 1);
    static CommandEase FloorStep(int numSteps = 1);

    // Curves made of others.
    static CommandEase OutEase(CommandEase inEase);                            // mirrored
    static CommandEase InOutEase(CommandEase inEase, CommandEase outEase);     // each for one half
    static CommandEase AverageComposite(std::vector<CommandEase> eases);
    static CommandEase SequentialComposite(std::vector<CommandEase> eases);    // one after another, with equal shares
    static CommandEase ChainComposite(std::vector<CommandEase> eases);         // each of the result of the one before
    static CommandEase WeightedComposite(double weightOne, CommandEase easeOne, double weightTwo, CommandEase easeTwo,
                                         double weightThree, CommandEase easeThree);   // shares by weight
};

}  // namespace CommandLibrary
