#include "services/people/Nation.h"

#include <numeric>

#include "services/backend/BackendContent.h"

namespace Services {

const std::vector<Nation>& Nation::GetAll() { return BackendContent::Get().nations; }
const std::vector<std::string>& Nation::GetNicknames() { return BackendContent::Get().nicknames; }

const Nation& Nation::Draw(const Dice& dice) {
    const auto& all = GetAll();
    static const int sum =
        std::accumulate(all.begin(), all.end(), 0, [](int before, const Nation& each) { return before + each.share; });
    int place = dice.Below(sum);
    return *std::ranges::find_if(all, [&](const Nation& nation) { return (place -= nation.share) < 0; });
}

}  // namespace Services
