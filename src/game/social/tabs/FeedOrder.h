#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/social/feed/Fetchable.h"

namespace Corvex::Zuzivaz {

// Returns the entries that the club's feed shows. Leaves out everything that is over, blocked or disabled.
std::vector<Fetchable> GatherFeed(const std::shared_ptr<Clubs::PrivateClubProfile>& club);

// Sorts the feed by time. Open requests that the player hasn't helped with, and gift boxes that they can claim, come last.
// After the first Sort(), all entries keep their positions, and new entries are added at the end.
class FeedOrder {
public:
    void Sort(std::vector<Fetchable>& entries);
    void Clear() { positions.clear(); }

private:
    std::map<std::string, std::int64_t> positions;   // after the first Sort(), by the IDs of the entries
};

}  // namespace Corvex::Zuzivaz
