#include "game/events/offers/BundleGroup.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex::Offers {
namespace {

class BundleGroupTest : public ScreenTest {
protected:
    // Returns the names of all shown pictures in order, with their amounts.
    std::string Describe(const char* bundle) {
        const auto look = Engine::Templates::Get("BundleCustomSkinComposition").GetComponent<BundleCustomSkinComposition>();
        const auto& view = look->Show(Engine::FromJson<Bundle>(Engine::Json::parse(bundle)), canvas->GetTransform());
        std::string text;
        for (const auto& item : view.GetGeneratedBundleItems()) {
            const std::string& picture = item->GetIconImage()->GetSprite()->name;
            text += picture.substr(picture.find('/') + 1) + '=' + item->GetComponentInChildren<Engine::Text>()->GetText() + ' ';
        }
        return text;
    }
};

struct Shown {
    const char *bundle, *text;
};
const Shown views[] = {
    {R"({"goods": {"Gold": 900}})", "gold_pile_3=900 "},
    {R"({"goods": {"Gold": 12000, "PowerUpShuffle": 3, "PowerUpBomb": 1}})", "gold_pile_6=12000 shuffle=3 bomb=1 "},
    {R"({"goods": {"PowerUpHint": 3}})", "hint=3 "},
    {R"({"goods": {"UnlimitedHeart": 90, "PowerUpHint": 0}})", "unlimited_hearts=90m "},
    {R"({"goods": {"UnlimitedHeart": 180}})", "unlimited_hearts=3h "},
    {R"({"goods": {"BattlePassTicket": 1}})", "battle_pass_ticket=1 "},
    {R"({"goods": {"Gold": 900, "BattlePassTicket": 1, "PowerUpHint": 1}})", "gold_pile_3=900 hint=1 battle_pass_ticket=1 "},
    {"{}", ""},
};

TEST_F(BundleGroupTest, BundleShowsItsGoodsInOrder) {
    Engine::Log::SetPrinting(false);
    for (const auto& [bundle, text] : views) EXPECT_EQ(Describe(bundle), text) << bundle;
}

TEST_F(BundleGroupTest, EveryLookHasALayoutForEveryBundle) {
    for (const char* name : {"BundleCustomSkinComposition", "ImmediateOfferLook"}) {
        const auto look = Engine::Templates::Get(name).GetComponent<BundleCustomSkinComposition>();
        for (const int contents : {1, 2, 3, 4, 5, 6, 7}) {
            Bundle bundle;
            if (contents & 1) bundle.Set(GoodType::Gold, 900);
            if (contents & 2) bundle.Set(GoodType::BattlePassTicket, 1);
            bundle.grantGateCollectables = contents & 4;
            const auto fits = [&](const auto& layout) { return layout->IsValid(bundle, /*extraItems=*/0); };
            EXPECT_TRUE(std::ranges::any_of(look->GetLayouts(), fits)) << name << ' ' << contents;
        }
    }
}

TEST_F(BundleGroupTest, ManyGoodsFitInTheBundleView) {
    const auto look = Engine::Templates::Get("BundleCustomSkinComposition").GetComponent<BundleCustomSkinComposition>();
    Engine::Transform& anchor = Engine::SceneObject::Create("Anchor", canvas).GetTransform();
    anchor.SetSize({500, 160});
    const auto& view = look->Show(Engine::FromJson<Bundle>(Engine::Json::parse(R"({"goods": {"Gold": 100, "PowerUpHint": 1, "PowerUpShuffle": 2,
        "PowerUpUndo": 3, "PowerUpBomb": 4, "PowerUpDart": 5, "BoostBombs": 6, "BoostScore": 7, "BoostBunny": 8, "BoostHighlight": 9,
        "UnlimitedHeart": 60}})")), anchor);
    EXPECT_EQ(view.GetGeneratedBundleItems().size(), 11u);
    for (const auto& item : view.GetGeneratedBundleItems()) {
        const Engine::Transform& place = item->GetTransform();
        const Engine::Vector2 half = place.GetSize() * place.GetLocalScale().x / 2.0f;
        const Engine::Vector2 middle(anchor.InverseTransformPoint(place.GetPosition()));
        EXPECT_LE(std::abs(middle.x) + half.x, 251);
        EXPECT_LE(std::abs(middle.y) + half.y, 81);
    }
}

}  // namespace
}  // namespace Corvex::Offers
