#include "services/people/Nation.h"

#include <numeric>

#include "services/backend/BackendContent.h"

namespace Services {

const std::vector<Nation>& Nation::GetAll() { return BackendContent::Get().nations; }
const std::vector<std::string>& Nation::GetNicknames() { return BackendContent::Get().nicknames; }

// Chooses a random country. Countries with a larger `share` are chosen more often.
const Nation& Nation::Draw(const Dice& dice) {
    const auto& all = GetAll();
    static const int allShares =
        std::accumulate(all.begin(), all.end(), 0, [](int sum, const Nation& nation) { return sum + nation.share; });
    int place = dice.Below(allShares);
    auto drawn = all.begin();
    while (place >= drawn->share) {
        place -= drawn->share;
        ++drawn;
    }
    return *drawn;
}

}  // namespace Services
