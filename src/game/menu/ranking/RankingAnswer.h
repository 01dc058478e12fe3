#pragma once

#include <stdexcept>
#include <vector>

#include "engine/core/JsonRecord.h"
#include "game/backend/LambdaCallbacks.h"

namespace Corvex::Zuzivaz {

// The best of a ranking, and the player's place among all.
template <class Profile>
struct RankingAnswer {
    int ownRank = -1;   // from 0; below without one
    std::vector<Profile> items;

    static RankingAnswer Read(const Engine::Json& result) {
        try {
            return Engine::FromJson<RankingAnswer>(result);
        } catch (const std::exception& error) {
            throw LambdaResultError(error.what());
        }
    }

    // Who isn't listed has his own place, which the list can't tell.
    int GetRank(const Profile& profile, int index) const { return profile.IsMine() && ownRank >= 0 ? ownRank : index; }
};

}  // namespace Corvex::Zuzivaz
