#pragma once

#include "engine/graphics/Image.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex {

namespace Zuzivaz {
class GameController;
}

enum class OptionType { Music, Sound, Info, Quit, SettingsClose };

// One of the buttons that a settings button lets pop out.
class InterfaceOptionButton : public Engine::Component {
public:
    virtual void OnPressed();
    virtual bool IsOffered() const { return true; }   // asked each time they pop out
    void Inject(Engine::Handle<Zuzivaz::GameController> controller) { gameController = controller; }   // of the level to leave

    OptionType GetType() const { return type; }
    const Engine::Handle<UI::Button>& GetButton() const { return button; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    OptionType type = OptionType::Music;
    Engine::Handle<UI::Button> button;
    Engine::Handle<Zuzivaz::GameController> gameController;
};

// One for the map, while that is in view.
class InterfaceMapOption : public InterfaceOptionButton {
public:
    bool IsOffered() const override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> map;
};

// One that shows whether its option is on.
class InterfaceOptionToggle : public InterfaceOptionButton {
public:
    void OnPressed() override;
    bool IsToggleOn() const { return isToggleOn; }
    void SetToggleOn(bool isOn);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { Refresh(); }

private:
    void Refresh();

    Engine::Handle<Engine::Image> onIcon, offIcon;
    bool isToggleOn = false;
};

}  // namespace Corvex
