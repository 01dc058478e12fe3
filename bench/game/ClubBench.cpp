#include <benchmark/benchmark.h>

#include "NewPlayer.h"
#include "engine/graphics/Canvas.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/social/tabs/ChatTab.h"
#include "game/state/events/ClubSettings.h"

using namespace Corvex;
using namespace Corvex::Clubs;

namespace {

// A club with 30 members, 135 messages and 15 requests for hearts.
PrivateClubProfile MakeClub() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    PrivateClubProfile club;
    club.clubId = "club";
    for (int i = 0; i < 30; ++i) {
        auto& member = club.clubMembers.emplace_back();
        member.userId = fmt::format("member {}", i);
        member.profileName = fmt::format("Member%20{}", i);
        member.profilePictureSpriteId = i;
    }
    GetConfiguration().myLinkedCognitoId = club.clubMembers[0].userId;
    for (int i = 0; i < 135; ++i) {
        auto& message = club.chatMessages.emplace_back();
        message.messageId = fmt::format("message {}", i);
        message.ownerId = club.clubMembers[i % 30].userId;
        message.ownerType = ClubChatMessageOwnerType::user;
        message.timestamp = now - (200 - i) * 60'000;
        message.message = "Good morning, everybody! Who has been to the tower already?";
    }
    for (int i = 1; i < 16; ++i) {
        club.donationRequests.push_back({fmt::format("request {}", i), club.clubMembers[i].userId, now - i * 60'000, {}, 5, false});
    }
    return club;
}

// The chat is rebuilt after each answer of the backend, while the player is reading. That must take less than 8 ms.
void RebuildFeed(benchmark::State& state) {
    const NewPlayer player;
    const PrivateClubProfile club = MakeClub();
    ClubSettings& clubs = GetPlayer().GetSettings().GetClubSettings();
    clubs.HandleNewUsersClub(std::make_shared<PrivateClubProfile>(club));
    Engine::SceneObject& canvas = Engine::SceneObject::Create("Canvas");
    canvas.AddComponent<Engine::Canvas>();
    auto& screen = Engine::SceneObject::Instantiate("ClubScreen", &canvas.GetTransform());
    screen.GetTransform().SetSizeDelta({740, 1166});
    const auto chat = screen.GetComponentInChildren<Zuzivaz::ChatTab>(true);
    chat->GetObject().SetActive(true);
    chat->Show();
    for (auto _ : state) clubs.HandleNewUsersClub(std::make_shared<PrivateClubProfile>(club));
}
BENCHMARK(RebuildFeed)->Unit(benchmark::kMillisecond);

}  // namespace
