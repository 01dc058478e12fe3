#pragma once

#include "engine/graphics/Image.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex {

namespace Zuzivaz {
class GameController;
}

enum class OptionType { Music, Sound, Info, Quit, SettingsClose };

// A button for one option. InterfaceSettingsButton shows a row of them.
class InterfaceOptionButton : public Engine::Component {
public:
    virtual void OnPressed();
    virtual bool IsOffered() const { return true; }   // if this becomes false, the open row closes
    // Sets the level that the player leaves with OptionType::Quit.
    void Inject(Engine::Handle<Zuzivaz::GameController> controller) { gameController = controller; }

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

// An option that is only offered while the map is in view.
class InterfaceMapOption : public InterfaceOptionButton {
public:
    bool IsOffered() const override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> map;
};

// An option that can be on or off, and shows that.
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
