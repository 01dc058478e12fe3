#include <algorithm>

#include "engine/core/Clock.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"
#include "services/clubs/ClubOutline.h"
#include "services/people/Nation.h"

// Club profiles, and the search for clubs.
namespace Services {

using namespace Corvex::Clubs;

namespace {

using Corvex::ErrorCodes;
using Engine::Json;
using Engine::ToJson;

// Returns the profiles of the first clubs in a list.
Json GetProfiles(const BackendCall& call, const std::vector<ClubOutline>& clubs, std::size_t maxCount) {
    Json profiles = Json::array();
    for (const ClubOutline& club : clubs) {
        if (profiles.size() == maxCount) break;
        profiles.push_back(ToJson(LiveClub(call.state, club.id).GetBasicProfile()));
    }
    return profiles;
}

const BackendFunction getPrivateClubProfile("ClubsApiGetPrivateClubProfile", [](BackendCall& call) -> Json {
    if (std::exchange(call.account.wasRemoved, false)) Refuse(ErrorCodes::permissionDenied, "The player isn't a member any more");
    return call.account.clubId.empty() ? Json() : GetOwnProfile(call);
});

const BackendFunction getPublicClubProfile("ClubsApiGetPublicClubProfile", [](BackendCall& call) -> Json {
    const std::string id = Engine::ReadText(call.parameters.at("clubId"));
    if (!LiveClub::Exists(call.state, id)) Refuse(ErrorCodes::clubNotFound, "There is no such club");
    return ToJson(LiveClub(call.state, id).GetPublicProfile());
});

const BackendFunction getPublicClubProfiles("ClubsApiGetPublicClubProfiles", [](BackendCall& call) -> Json {
    constexpr std::size_t maxCount = 50;
    const Json& ids = call.parameters.at("clubIds");
    if (!ids.is_array()) Refuse(ErrorCodes::clubIdsNotAnArray, "The club ids aren't an array");
    if (ids.empty()) Refuse(ErrorCodes::clubIdsMustHaveOneClubId, "There are no club ids");
    std::vector<ClubOutline> known;
    for (const Json& id : ids) {
        if (id.is_string() && LiveClub::Exists(call.state, id)) known.push_back({.id = id});
    }
    return GetProfiles(call, known, maxCount);
});

// Returns how many hours the local time in a country differs from the player's. Members who are awake at the same time help each
// other.
int CountHoursApart(const std::string& country) {
    const auto nation = std::ranges::find(Nation::GetAll(), country, &Nation::country);
    if (nation == Nation::GetAll().end()) return 0;
    const auto ownOffset = std::chrono::floor<std::chrono::hours>(Engine::Clock::GetLocalOffset(Engine::Clock::GetUtc())).count();
    const int hours = std::abs(nation->hours - static_cast<int>(ownOffset)) % 24;
    return std::min(hours, 24 - hours);   // 23 hours later is nearly the same time of day
}

// Suggests clubs with free places. The first ones have members at a similar level and in a similar time zone. Clubs from
// the player's country are preferred.
const BackendFunction fetchSuitableClubs("ClubsApiFetchSuitableClubs", [](BackendCall& call) -> Json {
    constexpr std::size_t maxCount = 20;
    constexpr int minMembers = 11;   // because small clubs are too quiet
    const int level = SyncedPlayer(call.account).maxEngagedLevel;
    auto clubs = ClubOutline::GetAll(call.state);
    std::erase_if(clubs, [=](const ClubOutline& club) {
        return club.members < minMembers || club.members >= ClubRoster::maxMembers ||
               club.data->clubMinLevelIndex > level;
    });
    std::ranges::stable_sort(clubs, {}, [=, country = GetCountry()](const ClubOutline& club) {
        constexpr int levelsForCountry = 250, levelsForHour = 20;
        return std::abs(club.level - level) + levelsForHour * CountHoursApart(club.country) +
               (club.country == country ? 0 : levelsForCountry);
    });
    return GetProfiles(call, clubs, maxCount);
});

const BackendFunction searchClubs("ClubsApiSearchClubs", [](BackendCall& call) -> Json {
    using Corvex::Extension::StringComparison, Corvex::Extension::StringExtensions;
    constexpr std::size_t maxCount = 30;
    const auto filter =
        Engine::FromJson<SearchFilter>(Engine::CheckType(call.parameters.at("searchFilter"), Json::value_t::object));
    const std::string name = ReadCleanText(filter.clubName, 100);
    auto clubs = ClubOutline::GetAll(call.state);
    std::erase_if(clubs, [&](const ClubOutline& club) {
        const bool fits = (filter.showFullClubs || club.members < ClubRoster::maxMembers) &&
                          (filter.countryCode.empty() || club.country == filter.countryCode) &&
                          club.data->clubMinLevelIndex + 1 >= filter.levelRequired &&
                          StringExtensions::Contains(club.data->clubName, name, StringComparison::OrdinalIgnoreCase);
        return !fits;
    });
    std::ranges::stable_sort(clubs, std::greater(), &ClubOutline::score);
    return GetProfiles(call, clubs, maxCount);
});

}  // namespace
}  // namespace Services
