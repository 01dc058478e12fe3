#include "game/backend/BackendTroubles.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/maps/MapTest.h"
#include "game/social/feed/DonationRequestItem.h"
#include "game/social/rows/ClubItems.h"

namespace Corvex {

// Somebody who has reached level 31 visits the page of clubs, and plays there by taps.
class ClubPlay : public MapTest {
protected:
    ClubPlay() {
        Reach({0, 30});
        GetProgress().SetMaxEngagedLevel(31);
        OpenMap();
    }
    ~ClubPlay() override { BackendTroubles::Get() = {}; }

    void OpenPage() {
        Play::Tap("Bar/Elements/Club");
        Play::For(2);
    }
    void JoinOpenClub() {
        OpenPage();
        Play::Tap("Invitation/Go");
        const auto find = [] { return FindButton<Zuzivaz::JoinClubItem>("Join"); };
        Play::Until([&] { return static_cast<bool>(find()); });
        for (int i = 0; i < 5 && !GetClubs().IsInClub(); ++i) {
            Play::Tap(find()->GetTransform());
            Play::For(2);
        }
        ASSERT_TRUE(GetClubs().IsInClub());
    }

    // The first of a kind's rows whose button can be pressed.
    template <class Row>
    static Engine::Handle<Engine::Button> FindButton(const char* path) {
        for (const auto& row : Engine::World::Get().FindComponents<Row>()) {
            const auto object = row->GetObject().Find(path);
            const auto button = object && object->IsActive() ? object->template GetComponent<Engine::Button>() : nullptr;
            if (button && button->IsInteractable()) return button;
        }
        return nullptr;
    }
    static ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }
};

TEST_F(ClubPlay, JoinsReadsAndAsksForLives) {
    JoinOpenClub();
    EXPECT_TRUE(Play::IsShown("Info/Name"));
    Play::Tap("Chat/Ask");
    Play::For(2);
    EXPECT_GT(GetClubs().GetHelpRequestCooldownEndTimestamp().GetValue(), Engine::Clock::GetUnixMilliseconds());
    EXPECT_EQ(GetClubs().GetClubProfile()->donationRequests.back().cognitoId, GetConfiguration().myLinkedCognitoId);
}

TEST_F(ClubPlay, HelpIsPaidOnceThoughItsAnswerWasLost) {
    JoinOpenClub();
    const auto find = [] { return FindButton<Zuzivaz::DonationRequestItem>("Help"); };
    for (int hours = 0; hours < 48 && !find(); ++hours) {
        Engine::Clock::Advance(3600);
        GetClubs().RefreshNow();
        Play::For(1);
    }
    ASSERT_TRUE(find());
    const int gold = GetPlayer().GetConsumables().GetGold();
    const auto help = find();

    BackendTroubles::Get().lost = 1;
    Play::Tap(help->GetTransform());
    Play::Until([&] { return !help->IsInteractable(); });
    Play::Until([&] { return help->IsInteractable(); }, 40);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold);
    BackendTroubles::Get() = {};
    Popup::PopupManager::GetInstance().ClearAllStack();
    GetClubs().RefreshNow();   // the club counts it as done
    Play::For(3);
    ASSERT_TRUE(help && help->IsInteractable());
    Play::Tap(help->GetTransform());
    Play::For(3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + GetConfiguration().ui.club.requestHeartHelpGold);
    EXPECT_FALSE(help->IsInteractable());
}

}  // namespace Corvex
