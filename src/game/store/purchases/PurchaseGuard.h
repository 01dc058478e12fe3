#pragma once

namespace Corvex {

// Prevents accidental purchases. A touch only buys something if it began after the player had time to notice the price. Otherwise,
// players could buy with the second tap of a double tap, or by lifting a finger that was already on the screen.
//
// Each GoldOffer contains a guard, which VirtualGoodsHandler asks before it sells anything. Only code that sells in another way
// needs a guard of its own:
//
//     guard.OnPriceShown();                     // when a price appears or changes
//     if (guard.HasPlayerSeenPrice()) Buy();    // when the player taps the button
class PurchaseGuard {
public:
    PurchaseGuard() { OnPriceShown(); }

    void OnPriceShown(double fadeDuration = 0);   // `fadeDuration` is the time in seconds until the price can be read
    bool HasPlayerSeenPrice() const;

    static double GetSecondsSinceLastTouch();
    static void Update();   // VirtualGoodsHandler calls this in each frame

private:
    double priceNoticedAt = 0;   // touches that began before this time can't buy anything; see Update()
};

}  // namespace Corvex
