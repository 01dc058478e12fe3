#pragma once

namespace Corvex {

// The player's lives at the top of a screen. While rewards fly there it shows what the player had before.
class IHeartsCounter {
public:
    virtual ~IHeartsCounter() = default;
    virtual void HeartForceShown(int hearts) = 0;
    virtual void UnlimitedForSecondsForceShown(double seconds) = 0;
    virtual void ActivateAddedText(int amount, bool isTime) = 0;   // they have arrived; a time is in seconds
};

}  // namespace Corvex
