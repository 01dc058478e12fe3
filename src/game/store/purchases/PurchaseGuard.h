#pragma once

#include <limits>
#include <map>

namespace Corvex {

// Prevents accidental purchases. A touch only buys something if it began after the player had time to notice the price. Otherwise,
// players could buy with the second tap of a double tap, or by lifting a finger that was already on the screen. While a gift covers
// the price, it counts as hidden.
//
//     guard.Update();                                // in each frame
//     guard.OnPriceShown();                                  // when a price appears or changes
//     if (guard.HasPlayerSeenPrice()) shop->BuyBundle(…);    // when the player taps the button
class PurchaseGuard {
public:
    static constexpr double openingDuration = 0.2;   // seconds until the player can read a price in a popup that opens

    void Update();

    void OnPriceShown(double fadeDuration = 0);   // `fadeDuration` is the time in seconds until the price can be read
    void HidePrice() { priceNoticedAt = never; }
    bool HasPlayerSeenPrice() const;              // only call this while a click is handled

    double GetSecondsSinceLastTouch() const { return now - lastTouchAt; }

private:
    static constexpr double never = std::numeric_limits<double>::infinity();

    double now = 0;                      // in seconds; see Update()
    double priceNoticedAt = never;       // touches that began before this time can't buy anything
    double lastTouchAt = -never;
    std::map<int, double> touchStarts;   // when each finger touched the screen, by the ID of the touch
};

}  // namespace Corvex
