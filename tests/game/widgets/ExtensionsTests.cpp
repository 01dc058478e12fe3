#include "game/widgets/extensions/Extensions.h"

#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "game/foundation/extensions/Percentages.h"
#include "game/widgets/extensions/WeightDictionary.h"
#include "game/widgets/motion/BezierCurve.h"
#include "game/widgets/text/SpriteAssetExtensions.h"

namespace Corvex {
namespace {

TEST(Extensions, HighlightTagsBecomeBoldText) {
    Engine::Log::SetPrinting(false);
    constexpr std::pair<const char*, const char*> texts[] = {
        {"no marks", "no marks"},
        {"<h>One</h>, <h>two</h>!", R"(<b><material="M">One</material></b>, <b><material="M">two</material></b>!)"},
        {"<h><h>a</h></h>", R"(<b><material="M"><b><material="M">a</material></b></material></b>)"},
        {"<h>open", "open"},
        {"</h>reversed<h>", "reversed"},
        {"</h><h>late</h><h>", "late"},
    };
    for (auto& [text, expected] : texts) EXPECT_EQ(Extensions::AsTextWithHighlights(text, "M"), expected);
}

TEST(Extensions, NumbersAreRoundedForPlayers) {
    constexpr std::pair<double, int> percentages[] = {{97, 95},   {98.5, 100}, {99.9, 100}, {100, 100}, {103, 100},
                                                      {107, 110}, {196, 190},  {197, 200},  {199, 200}, {216, 200},
                                                      {217, 225}, {0, 0},      {-7, -5}};
    for (auto [from, to] : percentages) EXPECT_EQ(Extension::RoundPercentage(from), to) << from;
    constexpr std::pair<int, int> gold[] = {{1, 1000}, {20000, 20000}, {20001, 25000}, {100001, 110000}, {-1500, -1000}};
    for (auto [from, to] : gold) EXPECT_EQ(Extensions::RoundToFinalAmount(from), to) << from;
    EXPECT_EQ(Extensions::RoundToFinalAmount(101, 50), 150);
}

TEST(Extensions, AmountsContainTheirIcon) {
    EXPECT_EQ(SpriteAssetExtensions::AsAssetString("5", SpriteAsset::Timer, true), "<sprite=\"Timer\" index=0> 5");
    EXPECT_EQ(SpriteAssetExtensions::AsShopCoinString(999, false), "999 <sprite=\"ShopCoin\" index=0>");
}

TEST(Extensions, ColorsAreConvertedToHsv) {
    constexpr std::pair<Engine::Color, Engine::Vector4> colors[] = {
        {{1, 0, 0, 1}, {0, 1, 1, 1}},           {{0, 0, 1, 1}, {2 / 3.0f, 1, 1, 1}},
        {{0, 1, 0, 0.5f}, {1 / 3.0f, 1, 1, 0.5f}}, {{0.3f, 0.3f, 0.3f, 1}, {0, 0, 0.3f, 1}},
    };
    for (auto& [color, expected] : colors) {
        EXPECT_LT(glm::distance(Extensions::ToHSV(color), expected), 1e-5f);
    }
}

TEST(Extensions, PointsRotateAndListsKeepTheNewestEntries) {
    const auto turn = [](RotationDirection to) { return Extensions::RotateAroundPivot({2, 1, 0}, {1, 1, 0}, 90, to); };
    EXPECT_LT(glm::distance(turn(RotationDirection::Right), {1, 2, 0}), 1e-5f);
    EXPECT_LT(glm::distance(turn(RotationDirection::Left), {1, 0, 0}), 1e-5f);

    std::vector list = {1, 2, 3, 4};
    Extensions::LimitedFifoPush(list, 5, {5, 6, 7});
    EXPECT_EQ(list, (std::vector{3, 4, 5, 6, 7}));
    Extensions::LimitedFifoPush(list, 5, 8);
    EXPECT_EQ(Extensions::TakeAndRemove(list, 1), 5);
    EXPECT_EQ(list, (std::vector{4, 6, 7, 8}));
}

TEST(WeightDictionary, RandomDrawsFollowTheWeights) {
    Engine::Log::SetPrinting(false);
    enum class Fruit { Apple, Pear, Plum };
    WeightDictionary<Fruit> fruits;
    EXPECT_EQ(fruits.GetExclusiveType(), Fruit::Apple);
    fruits.weights[Fruit::Plum] = 3;
    constexpr std::pair<float, Fruit> draws[] = {
        {0, Fruit::Apple}, {0.24f, Fruit::Apple}, {0.25f, Fruit::Plum}, {0.99f, Fruit::Plum}, {1, Fruit::Apple}};
    for (auto& [chance, fruit] : draws) EXPECT_EQ(fruits.GetRandomizedType(chance), fruit) << chance;
    EXPECT_FLOAT_EQ(fruits.GetProbabilities()[Fruit::Plum], 0.75f);
    EXPECT_THROW(fruits.weights.Set({Fruit::Apple, Fruit::Pear}, {1}), std::invalid_argument);
}

TEST(BezierCurve, CurvePassesThroughItsPointsAtAnEvenSpeed) {
    auto& curve = Engine::SceneObject::Create("Curve").AddComponent<BezierCurve>();
    curve.GetTransform().SetPosition({0, 0, 5});
    EXPECT_EQ(curve.GetPointAt(0.5f), Engine::Vector3(0, 0, 5));
    curve.points = {{{0, 0, 0}, {}, {3, 0, 0}}, {{9, 0, 0}, {-3, 0, 0}, {}}, {{9, 1, 0}}};
    constexpr std::pair<float, Engine::Vector3> places[] = {
        {-1, {0, 0, 5}}, {0, {0, 0, 5}}, {0.45f, {4.5f, 0, 5}}, {0.9f, {9, 0, 5}}, {0.95f, {9, 0.5f, 5}}, {1, {9, 1, 5}}};
    for (auto& [share, place] : places) EXPECT_LT(glm::distance(curve.GetPointAt(share), place), 1e-4f) << share;
}

}  // namespace
}  // namespace Corvex
