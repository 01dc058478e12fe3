#pragma once

#include <memory>
#include <string>

#include "game/popups/rewards/GiftData.h"

namespace Corvex::Zuzivaz {

struct WinPuData;

// What the gift boxes after a won level hold: more with each that is opened, and souvenirs of its city.
class WonGifts {
public:
    WonGifts() = default;
    explicit WonGifts(std::shared_ptr<const WinPuData> won) : won(std::move(won)) {}

    GiftData Make(int opened) const;   // for the next one, after so many
    GiftData MakeForVideo(const std::string& bundleId, int opened) const;

    // Whoever looks for souvenirs as a task also finds them where there are none: in a city whose ticket is full, and behind
    // the last one.
    bool CountsAsSouvenir(const GiftData& gift) const;

private:
    bool MayHoldSouvenirs() const;
    bool IsGrinder() const;   // who wins an early level again and again
    GiftData::Collectables GetSouvenirs(int opened) const;

    std::shared_ptr<const WinPuData> won;
};

}  // namespace Corvex::Zuzivaz
