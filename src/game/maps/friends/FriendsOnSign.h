#pragma once

#include <vector>

#include "game/logins/FBHandler.h"
#include "game/logins/FBTag.h"

namespace Corvex {

// The friends who play in a city, on its sign. Touches go through them, to the city.
class FriendsOnSign : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    void Show(const std::vector<FBHandler::Friend>& friends);

    Engine::Handle<Engine::SceneObject> tagTemplate;
    std::vector<Engine::Handle<FBTag>> tags;
};

}  // namespace Corvex
