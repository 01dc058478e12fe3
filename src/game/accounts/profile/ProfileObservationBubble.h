#pragma once

#include <string>

#include "engine/text/Text.h"
#include "game/config/records/SmallSections.h"

namespace Corvex {

// Shows on a button how many new pictures or frames there are. Hidden if there are none.
class ProfileObservationBubble : public Engine::Component {
public:
    void Refresh();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { Refresh(); }

private:
    void OnSceneChanged(const std::string&, const std::string&) { Refresh(); }

    ProfileSelectionContentType type = ProfileSelectionContentType::All;
    Engine::Handle<Engine::SceneObject> bubble;
    Engine::Handle<Engine::Text> bubbleText;
};

}  // namespace Corvex
