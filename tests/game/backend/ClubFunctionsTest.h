#pragma once

#include "game/backend/BuiltInBackendTest.h"
#include "services/people/Crowd.h"

namespace Corvex {

// Tests clubs with requests of several devices. The clock starts at noon in Europe.
class ClubFunctionsTest : public BuiltInBackendTest {
protected:
    static constexpr double minute = 60, hour = 60 * minute, day = 24 * hour;

    ClubFunctionsTest() { Engine::Clock::Stop(Engine::UtcTime(std::chrono::hours(24 * 20'600 + 11))); }

    void Play(const std::string& identity, int level, const char* name = "Kim") {
        Sync(identity, level,
             {{"userData", {{"maxEngagedLevel", level}, {"profile", {{"userName", name}}}}}, {"forceOverride", true}});
    }
    Json Call(const std::string& identity, std::string Lambdas::*function, const Json& parameters = Json::object()) {
        return Get(Ask(identity, function, parameters));
    }
    Json Look(const std::string& identity) { return Call(identity, &Lambdas::ClubsApiGetPrivateClubProfile); }
    Json Found(const std::string& identity, const Json& more = Json::object()) {
        Json data = {{"clubName", "The Harbour"}, {"clubIsPublic", true}};
        data.update(more);
        return Call(identity, &Lambdas::ClubsApiCreateClub, {{"clubData", data}});
    }
    std::vector<Json> GetLetters(const std::string& identity, const char* type) {
        std::vector<Json> letters;
        const Json inbox = Call(identity, &Lambdas::GetInbox, {{"excludedCodes", Json::array()}});
        for (const Json& letter : inbox["unclaimedRequests"]) {
            if (letter["type"] == type) letters.push_back(letter);
        }
        return letters;
    }

    static Json FindMember(const Json& club, const char* key, const Json& value) {   // returns null if no member matches
        for (const Json& member : club["clubMembers"]) {
            if (member[key] == value) return member;
        }
        return nullptr;
    }

    // Returns the ID of a built-in club for which `fits` returns true.
    template <class Fits>
    static std::string FindClub(const Fits& fits) {
        return std::ranges::find_if(Services::Crowd::Get().GetClubs(), fits)->id;
    }
    static std::string FindOpenClub() {
        return FindClub([](const auto& club) {
            return club.data.clubIsPublic && club.data.clubMinLevelIndex == 23 && club.kindness > 0.5 &&
                   club.seatCount > 18 && club.seatCount < 26;
        });
    }
    static std::string FindClosedClub() {
        return FindClub([](const auto& club) {
            return !club.data.clubIsPublic && club.data.clubMinLevelIndex == 23 && club.seatCount > 12;
        });
    }
};

}  // namespace Corvex
