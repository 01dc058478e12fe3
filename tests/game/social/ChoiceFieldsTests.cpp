#include "game/social/form/ChoiceFields.h"

#include "game/widgets/ScreenTest.h"

namespace Corvex::Zuzivaz {

struct ChoiceFields : ScreenTest {
    ChoiceTextFieldBehaviour& view =
        *Show("<object name='Field' extends='ChoiceField'/>").GetComponentInChildren<ChoiceTextFieldBehaviour>();
};

TEST_F(ChoiceFields, NumbersChangeInStepsAndStartAtZero) {
    IntChoiceTextField field(view, 5, {});
    int changes = 0;
    field.selectionChange.Add([&] { ++changes; });
    field.ChangeSelection(-1);
    EXPECT_EQ(field.GetValue(), 0);
    field.SetIndex(7);
    field.ChangeSelection(1);
    EXPECT_EQ(field.GetValue(), 40);
    EXPECT_EQ(view.fieldText->GetText(), "40");
    EXPECT_EQ(changes, 2);
}

TEST_F(ChoiceFields, TextChoicesWrapAround) {
    StringChoiceTextField field(view, {"Asia", "Africa", "Oceania"});
    field.SetIndex(9);
    EXPECT_EQ(view.fieldText->GetText(), "Oceania");
    for (const auto& [direction, next] : {std::pair(1, "Asia"), {-1, "Oceania"}, {-1, "Africa"}, {1, "Oceania"}}) {
        field.ChangeSelection(direction);
        EXPECT_EQ(view.fieldText->GetText(), next);
    }
}

}  // namespace Corvex::Zuzivaz
