#pragma once

#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/Holders.h"

namespace Services {

// What another program shows on the same phone. It lies above all that the game draws and takes all input, also the back
// key, which otherwise does nothing here.
class PartnerScreen : public Engine::Component, public Engine::ITypingHandler {
public:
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
