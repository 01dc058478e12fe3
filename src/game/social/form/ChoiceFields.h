#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// The arrow buttons of a ChoiceInputField.
class ChoiceInputFieldBehaviour : public Engine::Component {
public:
    Engine::Handle<Engine::Button> fieldLeftButton, fieldRightButton;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
};

class ChoiceTextFieldBehaviour : public ChoiceInputFieldBehaviour {
public:
    Engine::Handle<Engine::Text> fieldText;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
};

// Lets the player select a value with two arrow buttons. The buttons work until this object is destroyed.
class ChoiceInputField {
public:
    explicit ChoiceInputField(ChoiceInputFieldBehaviour& view);
    virtual ~ChoiceInputField();
    ChoiceInputField(const ChoiceInputField&) = delete;
    ChoiceInputField& operator=(const ChoiceInputField&) = delete;

    int GetCurrentIndex() const { return currentIndex; }
    virtual void SetIndex(int index);
    virtual void ChangeSelection(int direction);   // wraps around if there is an upper limit
    Engine::Event<> selectionChange;               // only called for changes by the player

protected:
    virtual void UpdateValue() {}

    std::optional<int> maxIndex;   // empty if there is no upper limit

private:
    Engine::Handle<Engine::Button> fieldLeftButton, fieldRightButton;
    Engine::Event<>::Token leftListener, rightListener;
    int currentIndex = 0;
};

class ChoiceTextField : public ChoiceInputField {
public:
    explicit ChoiceTextField(ChoiceTextFieldBehaviour& view) : ChoiceInputField(view), fieldText(view.fieldText) {}

protected:
    Engine::Handle<Engine::Text> fieldText;
};

class IntChoiceTextField : public ChoiceTextField {
public:
    IntChoiceTextField(ChoiceTextFieldBehaviour& view, int stepSize, std::optional<int> maxIndex);

    int GetValue() const { return stepSize * GetCurrentIndex(); }

protected:
    void UpdateValue() override { fieldText->SetText(std::to_string(GetValue())); }

private:
    int stepSize;
};

class StringChoiceTextField : public ChoiceTextField {
public:
    StringChoiceTextField(ChoiceTextFieldBehaviour& view, std::vector<std::string> options);

protected:
    void UpdateValue() override { fieldText->SetText(availableOptions.at(GetCurrentIndex())); }

private:
    std::vector<std::string> availableOptions;
};

class BoolChoiceTextField : public StringChoiceTextField {
public:
    BoolChoiceTextField(ChoiceTextFieldBehaviour& view, const std::string& no, const std::string& yes)
        : StringChoiceTextField(view, {no, yes}) {}

    bool GetValue() const { return GetCurrentIndex() == 1; }
};

}  // namespace Corvex::Zuzivaz
