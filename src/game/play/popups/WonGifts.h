#pragma once

#include <memory>
#include <string>

#include "game/popups/rewards/GiftData.h"

namespace Corvex::Zuzivaz {

struct WinPuData;

// The content of the gift boxes after a won level. It gets better with each box that the player opens, and may include
// souvenirs of the level's city.
class WonGifts {
public:
    WonGifts() = default;
    explicit WonGifts(std::shared_ptr<const WinPuData> won) : won(std::move(won)) {}

    GiftData Make(int openedCount) const;   // openedCount is the number of boxes that are already open
    GiftData MakeForVideo(const std::string& bundleId, int openedCount) const;

    // Returns true if `gift` contains no souvenir, but must count as one in micro events. This is for players who already have all
    // souvenirs of this city, or have passed the last city.
    bool CountsAsSouvenir(const GiftData& gift) const;

private:
    bool MayHoldSouvenirs() const;
    bool IsGrinder() const;
    GiftData::Collectables ChooseSouvenirs(int openedCount) const;

    std::shared_ptr<const WinPuData> won;
};

}  // namespace Corvex::Zuzivaz
