#pragma once

#include <stdexcept>
#include <vector>

#include "engine/core/JsonRecord.h"
#include "game/backend/LambdaCallbacks.h"

namespace Corvex::Zuzivaz {

// The first places of a ranking, and the player's own rank.
template <class Profile>
struct RankingAnswer {
    int ownRank = -1;   // starts at 0; -1 without a rank
    std::vector<Profile> items;

    // Reads the backend's response. If that fails, the error makes the backend call count as failed.
    static RankingAnswer Read(const Engine::Json& result) {
        try {
            return Engine::FromJson<RankingAnswer>(result);
        } catch (const std::exception& error) {
            throw LambdaResultError(error.what());
        }
    }

    // The player's own profile may be added to the end of the list. So its index isn't the player's rank.
    int GetRank(const Profile& profile, int index) const { return profile.IsMine() && ownRank >= 0 ? ownRank : index; }
};

}  // namespace Corvex::Zuzivaz
