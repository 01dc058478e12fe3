#include "game/social/form/ChoiceFields.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(ChoiceInputFieldBehaviour)
REGISTER_COMPONENT(ChoiceTextFieldBehaviour)

void ChoiceInputFieldBehaviour::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, fieldLeftButton, fieldRightButton); }

void ChoiceInputFieldBehaviour::OnCreate() { ASSERT_PRESENT(fieldLeftButton, fieldRightButton); }

void ChoiceTextFieldBehaviour::Describe(Engine::Fields& fields) {
    ChoiceInputFieldBehaviour::Describe(fields);
    LIST_FIELDS(fields, fieldText);
}

void ChoiceTextFieldBehaviour::OnCreate() {
    ChoiceInputFieldBehaviour::OnCreate();
    ASSERT_PRESENT(fieldText);
}

ChoiceInputField::ChoiceInputField(ChoiceInputFieldBehaviour& view)
    : fieldLeftButton(view.fieldLeftButton),
      fieldRightButton(view.fieldRightButton),
      leftListener(fieldLeftButton->clicked.Add([this] { ChangeSelection(-1); })),
      rightListener(fieldRightButton->clicked.Add([this] { ChangeSelection(1); })) {}

ChoiceInputField::~ChoiceInputField() {
    if (fieldLeftButton) fieldLeftButton->clicked.Remove(leftListener);
    if (fieldRightButton) fieldRightButton->clicked.Remove(rightListener);
}

void ChoiceInputField::SetIndex(int index) {
    Assert::IsTrue(index >= 0, "index >= 0");
    currentIndex = std::max(0, maxIndex ? std::min(index, *maxIndex) : index);
    UpdateValue();
}

// Called when the player taps an arrow. `direction` is 1 for the next value, and -1 for the previous one. Without `maxIndex`,
// there is no last value.
void ChoiceInputField::ChangeSelection(int direction) {
    const int next = currentIndex + direction;
    if (!maxIndex) {
        currentIndex = std::max(0, next);
    } else {
        currentIndex = next < 0 ? *maxIndex : next > *maxIndex ? 0 : next;   // the first value follows the last one
    }
    UpdateValue();
    selectionChange();
}

IntChoiceTextField::IntChoiceTextField(ChoiceTextFieldBehaviour& view, int stepSize, std::optional<int> newMaxIndex)
    : ChoiceTextField(view), stepSize(stepSize) {
    Assert::IsTrue(stepSize > 0, "stepSize > 0");
    maxIndex = newMaxIndex;
}

StringChoiceTextField::StringChoiceTextField(ChoiceTextFieldBehaviour& view, std::vector<std::string> options)
    : ChoiceTextField(view), availableOptions(std::move(options)) {
    maxIndex = static_cast<int>(availableOptions.size()) - 1;
}

}  // namespace Corvex::Zuzivaz
