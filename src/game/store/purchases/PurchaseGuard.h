#pragma once

namespace Corvex {

// Prevents accidental purchases. A tap only buys something if it began after the player had time to notice the price. Otherwise,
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

    // For screens that don't know when the player has seen the price, and for decisions without a price, such as giving up a level.
    // Returns false if this tap was meant for something else, for example for a popup that was in front. StorePurchase asks this
    // before it sells anything for money.
    static bool IsTapIntended();

    static void Update();   // VirtualGoodsHandler calls this in each frame

private:
    double priceNoticedAt = 0;   // taps that began before this time can't buy anything; see Clock::GetWatchedTime()
};

}  // namespace Corvex
