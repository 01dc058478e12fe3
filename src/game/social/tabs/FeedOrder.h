#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/social/feed/Fetchable.h"

namespace Corvex::Zuzivaz {

// What of a club's profile its feed shows, without what is over, blocked or switched off.
std::vector<Fetchable> GatherFeed(const std::shared_ptr<Clubs::PrivateClubProfile>& club);

// Where the entries of the feed stand: by time, those that wait for the player at the end. After that each keeps its place,
// whatever becomes of it, and new ones follow.
class FeedOrder {
public:
    void Sort(std::vector<Fetchable>& records);
    void Clear() { sortedItems.clear(); }

private:
    std::map<std::string, std::int64_t> sortedItems;   // places in the first order
};

}  // namespace Corvex::Zuzivaz
