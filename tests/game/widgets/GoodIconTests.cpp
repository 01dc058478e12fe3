#include "engine/scene/ComponentTypes.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/items/BaseGoodIcon.h"

namespace Corvex::Zuzivaz {
namespace {

class TGoodIcon : public BaseGoodIcon {
public:
    bool isEnabled = true;

protected:
    bool GetIconEnabled() const override { return isEnabled; }
    void SetIconEnabled(bool enabled) override { isEnabled = enabled; }
    void SetSprite(Engine::SpriteRef) override {}
};
REGISTER_COMPONENT(TGoodIcon)

TEST_F(ScreenTest, GoodsShowTheirAmountOrTheirTime) {
    auto& shown = Show("<Text/><TGoodIcon amountText='.'/>");
    const auto icon = shown.GetComponent<TGoodIcon>();
    constexpr struct {
        int amount;
        bool isDuration;
        const char* text;
    } goods[] = {{5, false, "x5"}, {30, true, "30m"},  {60, true, "1h"},     {61, true, "1h"},
                 {90, true, "90m"}, {120, true, "2h"}, {1530, true, "1530m"}, {2880, true, "2d"}};
    for (auto& good : goods) {
        icon->Init(good.amount, nullptr, good.isDuration);
        EXPECT_EQ(shown.GetComponent<Engine::Text>()->GetText(), good.text);
    }
    icon->Init(0, nullptr, false);
    EXPECT_FALSE(icon->GetEnabled());
    EXPECT_TRUE(GoodAssets::IsDurationItem(GoodType::UnlimitedHeart));
    EXPECT_FALSE(GoodAssets::IsDurationItem(IconType::Gold));
}

TEST(GoodAssets, AllGoodsThatPlayersGetHaveAnIcon) {
    Engine::Log::SetPrinting(false);
    for (auto& [good, name] : Engine::GetEnumNames<GoodType>()) {
        const bool isShown = good != GoodType::PowerUpTime;
        EXPECT_EQ(GoodAssets::GetIcon(good) != nullptr, isShown) << name;
    }
    EXPECT_TRUE(GoodAssets::GetIcon(IconType::GoldPile6));
}

}  // namespace
}  // namespace Corvex::Zuzivaz
