#include "BoardTest.h"

#include "engine/scene/Templates.h"
#include "game/play/views/MatchEffect.h"

using namespace Corvex::Zuzivaz;
using Engine::SceneObject;
using Engine::Vector3;

namespace {

class MatchEffectTest : public BoardTest {
protected:
    MatchEffectTest() { ShowAndLand({{"aabb..aabb", "aabb..aabb"}}); }

    MatchEffect& Play(bool isUndoing, bool canBeUndone, std::optional<Vector3> undoButtonPosition) {
        MatchEffect& effect = *SceneObject::Instantiate("MatchEffect").GetComponent<MatchEffect>();
        effect.ShowMatch(
            {
                .gameController = controller,
                .tileA = At(0, 0),
                .tileB = At(6, 0),
                .score = 10,
                .undoButtonPosition = undoButtonPosition,
                .isUndoing = isUndoing,
                .onNextMatchAllowed = {[this] { story += "match "; }},
                .onUndoButtonChange = {[this] { story += "button "; }},
                .onTilesAreBack = {[this] { story += "home "; }},
            },
            canBeUndone);
        return effect;
    }

    std::string story;
};

}  // namespace

TEST_F(MatchEffectTest, TilesMeetAndVanish) {
    const Vector3 middle = (At(0, 0).GetTransform().GetPosition() + At(6, 0).GetTransform().GetPosition()) * 0.5f;
    const Engine::Handle effect = Play(false, true, {});
    Step(effect->GetMatchEffectDuration());
    EXPECT_NEAR(At(0, 0).GetTransform().GetPosition().x, middle.x - 0.365f, 0.01);
    Step(0.2);
    EXPECT_EQ(story, "match ");
    EXPECT_EQ(At(0, 0).GetTransform().GetLocalScale().x, 0);
    Step(2);
    EXPECT_EQ(story, "match button ");
    EXPECT_FALSE(effect);
}

TEST_F(MatchEffectTest, TilesFlyToTheUndoButtonAndBack) {
    const Vector3 home = At(0, 0).GetTransform().GetPosition(), button = {1, -5, 0};
    Play(false, true, button);
    Step(2);
    EXPECT_LT(glm::distance(At(0, 0).GetTransform().GetPosition(), button), 0.2f);
    EXPECT_EQ(At(0, 0).GetSortingLayer(), "Top");

    story.clear();
    for (const int x : {0, 6}) At(x, 0).ReturnToPlace();
    Play(true, true, button);
    Step(2);
    EXPECT_EQ(story, "home ");
    EXPECT_LT(glm::distance(At(0, 0).GetTransform().GetPosition(), home), 1e-4f);
    EXPECT_EQ(At(0, 0).GetTransform().GetLocalScale().x, 1);
    EXPECT_NEAR(At(0, 0).GetTransform().GetLocalRotation().w, 1, 1e-5);
}

TEST_F(MatchEffectTest, ClearingTheBoardEndsTheMatchEffect) {
    const Engine::Handle effect = Play(false, true, {});
    Step(0.1);
    view->ClearView(false);
    Step(1);
    EXPECT_FALSE(effect);
    EXPECT_EQ(story, "");
}

TEST_F(MatchEffectTest, MatchesGetFasterDuringAStorm) {
    const MatchEffect& effect = *Engine::Templates::Get("MatchEffect").GetComponent<MatchEffect>();
    EXPECT_NEAR(effect.GetDuration(1), 0.39, 1e-4);
    EXPECT_NEAR(effect.GetDuration(0), 0.12, 1e-4);
    EXPECT_LT(effect.GetDuration(0.3f), effect.GetDuration(0.6f));
}
