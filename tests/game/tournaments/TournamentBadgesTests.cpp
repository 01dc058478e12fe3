#include "game/tournaments/views/TournamentBadges.h"

#include "game/widgets/ScreenTest.h"

namespace Corvex::Zuzivaz {

class TournamentBadgesTest : public ScreenTest {
protected:
    // Returns the pictures from left to right.
    std::string GetRow() const {
        std::map<float, std::string> row;
        for (const auto& picture : badges->GetComponentsInChildren<Engine::Image>()) {
            if (picture->GetObject().GetName() != "Picture") continue;
            row[picture->GetTransform().GetParent()->GetAnchoredPosition().x] = picture->GetSprite()->name.substr(8);
        }
        std::string text;
        for (const auto& [x, name] : row) text += (x == 0 ? "[" + name + "]" : name) + " ";
        return text;
    }

    Engine::Handle<TournamentBadges> badges =
        Show("<object name='Badges' extends='TournamentBadges'/>").GetComponentInChildren<TournamentBadges>();
};

TEST_F(TournamentBadgesTest, LeaguesAreInOrderBeforeAndAfterAChange) {
    const std::string rows[] = {
        "bronze silver [wood] gold diamond ", "wood silver [bronze] gold diamond ", "wood bronze [silver] gold diamond ",
        "wood bronze [gold] silver diamond ", "wood bronze [diamond] silver gold ",
    };
    for (const auto& [from, to] : {std::pair(0, 1), {1, 2}, {2, 3}, {3, 4}, {4, 3}, {3, 2}, {2, 1}, {1, 0}}) {
        badges->Init(to, true, from, 0);
        Frames();
        EXPECT_EQ(GetRow(), rows[from]);
        Frames(40);
        EXPECT_EQ(GetRow(), rows[to]) << "after " << rows[from];
    }
}

}  // namespace Corvex::Zuzivaz
