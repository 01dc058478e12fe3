#pragma once

#include <vector>

#include "game/foundation/commands/CommandDelegate.h"

namespace CommandLibrary {

// Easing functions for tweens. They turn the elapsed time into the progress of the animation. Both range from 0 to 1,
// but the progress may overshoot. Easing functions have no state, so tweens can share them.
//
// In functions start slowly. Out functions end slowly.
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

    static CommandEase InExpo();      // starts at 1/1024 instead of 0, so OutExpo() and InOutExpo() don't end exactly at 1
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

    // The tangents are the slopes at the start and at the end.
    static CommandEase InHermite(double startTangent = 0, double endTangent = 1);
    static CommandEase OutHermite(double startTangent = 0, double endTangent = 1);
    static CommandEase InOutHermite(double startTangent = 0, double endTangent = 0);

    static CommandEase RoundStep(int numSteps = 1);
    static CommandEase CeilStep(int numSteps = 1);
    static CommandEase FloorStep(int numSteps = 1);

    // Combinations of easing functions
    static CommandEase OutEase(CommandEase inEase);                            // mirrored: turns In functions into Out functions
    static CommandEase InOutEase(CommandEase inEase, CommandEase outEase);     // one function for each half
    static CommandEase AverageComposite(std::vector<CommandEase> eases);
    static CommandEase SequentialComposite(std::vector<CommandEase> eases);    // one after another, for equal times
    static CommandEase ChainComposite(std::vector<CommandEase> eases);         // each one gets the result of the previous one
    // Runs the functions one after another. The weights determine how the time is divided among them.
    static CommandEase WeightedComposite(double weightOne, CommandEase easeOne, double weightTwo, CommandEase easeTwo,
                                         double weightThree, CommandEase easeThree);
};

}  // namespace CommandLibrary
