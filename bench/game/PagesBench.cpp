#include <benchmark/benchmark.h>

#include "Tour.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/menu/BottomUi.h"
#include "game/state/events/ClubSettings.h"

using namespace Corvex;
using namespace Corvex::Clubs;

namespace {

// A club with 30 members, 40 messages and 7 requests for hearts.
std::shared_ptr<PrivateClubProfile> MakeClub() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    auto club = std::make_shared<PrivateClubProfile>();
    club->clubId = "club";
    for (int i = 0; i < 30; ++i) {
        auto& member = club->clubMembers.emplace_back();
        member.userId = fmt::format("member {}", i);
        member.profileName = fmt::format("Member%20{}", i);
        member.profilePictureSpriteId = i;
    }
    GetConfiguration().myLinkedCognitoId = club->clubMembers[0].userId;
    for (int i = 0; i < 40; ++i) {
        auto& message = club->chatMessages.emplace_back();
        message.messageId = fmt::format("message {}", i);
        message.ownerId = club->clubMembers[i % 30].userId;
        message.ownerType = ClubChatMessageOwnerType::user;
        message.timestamp = now - (200 - i) * 60'000;
        message.message = "Good morning, everybody! Who has been to the tower already?";
    }
    for (int i = 1; i < 8; ++i) {
        club->donationRequests.push_back(
            {fmt::format("request {}", i), club->clubMembers[i].userId, now - i * 60'000, {}, 5, false});
    }
    return club;
}

// Opens each page of the menu for the first time, and reports the longest frame. It must be below 15 ms.
void OpenPages(benchmark::State& state) {
    Tour::isPaintingSkipped = true;
    for (auto _ : state) {
        Tour tour;
        tour.OpenMap(0);
        GetPlayer().GetSettings().GetClubSettings().HandleNewUsersClub(MakeClub());
        tour.Step(60);
        for (const auto& [name, page] : {std::pair("store_ms", 0), {"events_ms", 1}, {"club_ms", 3}, {"ranking_ms", 4}}) {
            tour.works.clear();
            BottomUi::GetInstance()->SelectElement(page);
            tour.Step(60);
            state.counters[name] = std::ranges::max(tour.works);
        }
    }
    Tour::isPaintingSkipped = false;
}
BENCHMARK(OpenPages)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
