#pragma once

#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/Holders.h"

namespace Services {

// Base class of screens that aren't part of the game itself, such as ads and web pages. They cover the game and take all input.
// The back key does nothing unless OnBack() is overridden.
class PartnerScreen : public Engine::Component, public Engine::ITypingHandler {
public:
    // Shows a screen above the game. It stays there when the game changes its scene, until Close() is called.
    template <class T>
    static T& Open(std::string_view templateName) {
        Engine::SceneObject& screen = Engine::SceneObject::Instantiate(templateName);
        screen.KeepAcrossScenes();
        return *screen.GetComponent<T>();
    }
    void Close() { GetObject().Destroy(); }

    void OnSelect() override {}
    void OnType(std::string_view) override {}
    void OnDeselect() override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

    virtual void OnBack() {}

private:
    CommandLibrary::Token screen;
};

}  // namespace Services
